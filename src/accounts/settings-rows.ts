/** What accounts add to the settings: signing in, other devices, and deleting the account */
import { reportCaughtError } from "../core/error-reports/index.ts";
import { showHardMessage } from "../core/notices/index.ts";
import { lang } from "../core/texts/index.ts";
import { addButtonRow, addSwitchRow, type SettingsRow } from "../core/ui/index.ts";
import { account, bindSwitch, isPublicPage } from "../server/state/index.ts";
import { askToDeleteAccount } from "./logout/index.ts";

declare global {
  /** Set by hosts in which no other device can be signed in. */
  var dovenixShareExtension: boolean | undefined;
}

const isOwn = () => !isPublicPage();

const codeRow: SettingsRow = {
  page: "security",
  group: "login",
  place: 10,
  isShown: isOwn,
  mount(holder, signal) {
    const text = {
      name: "[[Ask for a code =st2fac]]",
      hint: "[[Logging in with a password also requires a code from your e-mail. =st2fah]]",
    };
    bindSwitch(addSwitchRow(holder, "twoFactorSlider", text), "twoFactor", {}, signal);
  },
};

const deviceRow: SettingsRow = {
  page: "security",
  group: "login",
  place: 30,
  // Only an explicit `true` hides the row. Hosts that don't set the variable show it.
  isShown: () => isOwn() && globalThis.dovenixShareExtension !== true,
  mount(holder, signal) {
    let isBusy = false;
    // Closes the panel opened last. Both buttons share it, so opening one way closes the other.
    let close: (() => void) | undefined;
    signal.addEventListener("abort", () => close?.());

    // `currentTarget` is taken from the event right away, because the browser resets it to null
    // once the click has been dispatched, which is before the import below is done.
    const show = async (way: "showQrLogin" | "showLoginLink", { currentTarget }: MouseEvent) => {
      if (isBusy) return;
      isBusy = true;
      const button = currentTarget as HTMLElement;
      const { hash } = account;
      // Checked after each wait: the settings may have been closed, the row rebuilt or another
      // account opened in the meantime.
      const isCurrent = () => !signal.aborted && button.isConnected && account.hash === hash;
      try {
        const panels = await import("./devices/device-sign-in.ts");
        if (!isCurrent()) return;
        close?.();
        close = await panels[way](hash, button);
        // If the settings were closed while the panel was opening, the abort listener ran too
        // early to know about it, so it is closed here.
        if (!isCurrent()) close();
      } catch (error) {
        reportCaughtError(error);
        showHardMessage(lang("[[This could not be opened. Please try again. =stdvfa]]"));
      } finally {
        // Released after a failure and an early return too, or both buttons would stay dead.
        isBusy = false;
      }
    };
    addButtonRow(
      holder,
      {
        name: "[[Another device =stdevi]]",
        hint: "[[Opens this account there without a password. =stdevh]]",
      },
      { id: "showQrLogin", label: "[[QR code =stdvqr]]", press: (event) => show("showQrLogin", event) },
      { id: "showLoginLink", label: "[[Link =stdvli]]", press: (event) => show("showLoginLink", event) },
    );
  },
};

const deletionRow: SettingsRow = {
  page: "account",
  group: "leave",
  place: 20,
  isShown: isOwn,
  // Needs no signal, since the row keeps nothing open. The arrow function keeps the click event
  // from being passed on as an argument.
  mount(holder) {
    addButtonRow(
      holder,
      {
        name: "[[Delete account =d6a2a7]]",
        hint: "[[Everything in it will be deleted, on every device. =acdlhi]]",
      },
      { id: "deleteAccount", label: "[[Delete … =stdelb]]", look: "loss", press: () => askToDeleteAccount() },
    );
  },
};

export const accountRows: readonly SettingsRow[] = [codeRow, deviceRow, deletionRow];
