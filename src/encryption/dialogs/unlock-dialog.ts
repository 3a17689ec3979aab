/**
 * `EncryptionUnlockDialog`, for entering the key of an account that is already encrypted. Before the account opens, it
 * is a sheet of the entrance pages that names the account; while it is open, it is a dialog above it. The key is
 * checked on this device before it is stored in the vault.
 */
import "./unlock-dialog.css";
import { WEBSITE_ADDRESS } from "../../../shared/protocol/index.ts";
import { loadAvatarPreview } from "../../core/images/index.ts";
import { makeEntranceDialog } from "../../core/public-entrance-header/index.ts";
import { q } from "../../core/q/index.ts";
import { lang, translateHtml } from "../../core/texts/index.ts";
import { Dialog, type DialogOptions, Menu } from "../../core/ui/index.ts";
import { AppState, isEncryptionProcessing, type LockedAccount } from "../../server/state/index.ts";
import { encryptionHooks } from "../encryption-hooks.ts";
import { hasRememberedKey, rememberKey } from "../keys/account-keys.ts";
import { keyMatchingCheck } from "../keys/key-check.ts";
import { Vault } from "../keys/key-vault.ts";
import { bindPasscodeAreas, passcodeArea } from "./passcode-area.ts";

export interface UnlockOptions {
  /** "account-unlock" is for an account that isn't open yet. */
  mode?: "account-unlock" | "passphrase";
  /** The account of the key; by default, the open one */
  account?: LockedAccount | null;
  /** "previous" asks for the previous key, which some items still need. */
  keyType?: "current" | "previous";
}

/** Receives whether the device has stored the key, once it has tried to. */
type SuccessAction = (isRemembered: Promise<boolean>) => unknown;
/** Receives the route to open; null if the page already navigates elsewhere, undefined if the user has canceled. */
type FailureAction = (route?: string | null) => unknown;

/** The minimum delay after a wrong key, in milliseconds */
const WRONG_KEY_TIME = 3000;
const ACCOUNTS = "/accounts";
const LEARN_MORE = `${WEBSITE_ADDRESS}/features/end-to-end-encryption`;

const REMEMBER = `
  <label class="keyCheck rememberPasswordArea askForNewPassword">
    <input id="savePasscodeFromLogin" class="captureFocus" type="checkbox" />[[Remember my key on this device for 60 days. =be706f]]
  </label>`;

const ICONS = {
  accounts:
    "M16 21v-2a4 4 0 0 0-4-4H6a4 4 0 0 0-4 4v2M16 3.128a4 4 0 0 1 0 7.744M22 21v-2a4 4 0 0 0-3-3.87M13 7a4 4 0 1 1-8 0 4 4 0 0 1 8 0",
  logout: "M9 21H5a2 2 0 0 1-2-2V5a2 2 0 0 1 2-2h4M16 17l5-5-5-5M21 12H9",
  trash: "M10 11v6M14 11v6M19 6v14a2 2 0 0 1-2 2H7a2 2 0 0 1-2-2V6M3 6h18M8 6V4a2 2 0 0 1 2-2h4a2 2 0 0 1 2 2v2",
};

const menuItem = (className: string, icon: string, label: string) =>
  `<button type="button" class="${className}" role="menuitem" tabindex="-1"><svg class="glyph" viewBox="0 0 24 24" aria-hidden="true"><path d="${icon}" /></svg>${label}</button>`;

const ACCOUNT_UNLOCK = `
  <p class="sheetEyebrow">[[End-to-end encrypted account =ua4k2p]]</p>
  <h1 id="endToEndLoginTitle" class="entranceTitle">[[Unlock your bookmarks =encunl]]</h1>
  <p class="entranceText"></p>
  <div class="accountUnlockIdentity" role="group" aria-label="[[Account =d6a10c]]">
    <span class="avatar"></span>
    <div><strong translate="no"></strong><small translate="no"></small></div>
    <button type="button" class="iconButton small captureFocus accountUnlockToggle" aria-label="[[Manage Account =5eavrh]]">
      <svg class="glyph" viewBox="0 0 24 24" aria-hidden="true"><path d="m6 9 6 6 6-6" /></svg>
    </button>
    <div class="accountUnlockMenu floating menu" role="menu" aria-label="[[Manage Account =5eavrh]]">
      ${menuItem("accountUnlockSwitch", ICONS.accounts, "[[Switch Account =1884k2]]")}
      ${menuItem("accountUnlockLogout", ICONS.logout, "[[Logout =06ciek]]")}
      ${menuItem("accountUnlockDelete loss", ICONS.trash, "[[Delete account =d6a2a7]]")}
    </div>
  </div>
  ${passcodeArea({ id: "passcode", className: "passcode1", label: "", placeholder: "[[Encryption Key =b286a9]]" })}
  <p id="endToEndKeyError" class="fieldError" role="alert" hidden></p>
  ${REMEMBER}
  <button type="submit" class="button primary submit captureFocus"></button>
  <button type="button" class="button cancelUnlock captureFocus" hidden></button>
  <div class="unlockLinks">
    <button type="button" class="button plain accountUnlockBack captureFocus">[[Back to accounts =p6h4ws]]</button>
    <a class="button plain captureFocus" href="${LEARN_MORE}" target="_blank" rel="noopener">[[Learn more =b63d76]]</a>
  </div>`;

const PASSPHRASE = `
  <h2 id="endToEndLoginTitle"></h2>
  <p class="unlockReason"></p>
  ${passcodeArea({ id: "passcode", className: "passcode1", label: "" })}
  ${REMEMBER}
  <div class="promptButtons">
    <a class="button plain aside captureFocus" href="${LEARN_MORE}" target="_blank" rel="noopener">[[Learn more =b63d76]]</a>
    <button type="button" class="button cancelUnlock captureFocus" hidden></button>
    <button type="submit" class="button primary submit captureFocus"></button>
  </div>`;

class UnlockDialog {
  /** The dialog's outermost element while it is open */
  template: HTMLElement | undefined;
  previousKeyMode = false;
  /** Whether the account is being encrypted or decrypted */
  conversionUnlockMode = false;
  #dialog: Dialog | undefined;
  #form = document.createElement("form");
  #isAccountUnlock = false;
  #account: LockedAccount | null = null;
  #isBusy = false;
  /** A key that was submitted while another one was being checked */
  #next = "";
  /** Whether Escape acts like the cancel button */
  #canCancel = false;
  #succeed: SuccessAction | null = null;
  #fail: FailureAction | null = null;

  /** Shows the dialog. Set its actions afterwards. */
  async open({ account = null, keyType, mode }: UnlockOptions = {}): Promise<void> {
    this.#leave(null);
    this.#isAccountUnlock = mode === "account-unlock";
    this.#account = account;
    this.#isBusy = false;
    this.#canCancel = false;
    this.conversionUnlockMode = isEncryptionProcessing(account ?? AppState.bookmarks);
    this.#form = document.createElement("form");
    this.#form.className = "endtoEndModel";
    this.#form.noValidate = true;
    this.#form.innerHTML = translateHtml(this.#isAccountUnlock ? ACCOUNT_UNLOCK : PASSPHRASE);
    this.#bind();
    if (keyType === "previous") this.ask_for_old_password();
    else this.ask_for_new_password();

    const options: DialogOptions = {
      cross: false,
      mayDismiss: () => {
        if (this.#canCancel) this.#leave();
        return false;
      },
      onClose: () => dialog === this.#dialog && this.#leave(null),
    };
    const dialog = this.#isAccountUnlock ? makeEntranceDialog(this.#form, options) : new Dialog(this.#form, options);
    dialog.backdrop.id = "endtoEnd";
    dialog.backdrop.classList.add("open");
    dialog.firstFocus = this.#field;
    this.#dialog = dialog;
    this.template = dialog.backdrop;
    dialog.open();
    if (this.#isAccountUnlock) this.#showAccount();
  }

  /** Called when the right key was entered. */
  set_next_success_action(action: SuccessAction | null): void {
    this.#succeed = action;
  }

  /** Called when the dialog is closed without a key. */
  set_next_failure_action(action: FailureAction | null): void {
    this.#fail = action;
  }

  /**
   * For a key that is about to be replaced. A stored copy on this device stays, because it is needed until all items
   * have the next key.
   */
  dont_show_remember_password(): void {
    this.#part(".rememberPasswordArea").hidden = true;
    this.#remember.checked = false;
  }

  /** Preselects the checkbox, because the user has asked to remember the key. */
  expect_remember_password(): void {
    this.#remember.checked = true;
  }

  /** Sets the label of the button, a translated text. */
  set_custom_submit_button_text(text: string): void {
    this.#part(".submit").textContent = text;
  }

  /** Shows a cancel button, with a translated label if it leads elsewhere. In that case, Escape doesn't press it. */
  show_cancel_button(label = ""): void {
    const button = this.#part(".cancelUnlock");
    button.textContent = label || lang("[[Cancel =b4995d]]");
    this.#canCancel = !label;
    button.hidden = false;
  }

  ask_for_old_password(): void {
    this.previousKeyMode = true;
    this.#showStep(
      this.#isAccountUnlock
        ? {
            reason: "[[Enter your previous encryption key to continue updating this account. =w8f3la]]",
            label: "[[Previous end-to-end encryption key =v5q2nd]]",
            submit: "[[Continue =d6a302]]",
          }
        : {
            title: "[[Old E2EE passphrase required =b94e8b]]",
            reason:
              "[[You currently have E2EE processing in progress, requiring your previous passphrase to continue. =b573f1]]",
            label: "[[Enter your old passphrase: =b2d3c9]]",
            submit: "[[Decrypt Data =b506cd]]",
          },
    );
  }

  ask_for_new_password(): void {
    this.previousKeyMode = false;
    this.#showStep(
      this.#isAccountUnlock
        ? {
            reason: this.conversionUnlockMode
              ? "[[Your encryption is being changed. Enter the new key to continue. If you don’t have it, you can undo the change. =encuch]]"
              : "[[Only your key opens them. We don’t have it. =encunt]]",
            label: "[[Your encryption key =encuky]]",
            submit: "[[Unlock =encusb]]",
          }
        : {
            title: "[[E2EE passphrase required =b26f7d]]",
            reason: "[[Your E2EE passphrase is required to encrypt and decrypt your data. =bda9cd]]",
            label: "[[Enter your passphrase: =bb78f3]]",
            submit: "[[Decrypt Data =b506cd]]",
          },
    );
  }

  get #field(): HTMLInputElement {
    return this.#part("#passcode");
  }

  get #remember(): HTMLInputElement {
    return this.#part("#savePasscodeFromLogin");
  }

  #part<Part extends HTMLElement>(selector: string): Part {
    return this.#form.querySelector<Part>(selector)!;
  }

  #showStep(texts: { title?: string; reason: string; label: string; submit: string }): void {
    this.#form.classList.toggle("old_password", this.previousKeyMode);
    this.#part(".askForNewPassword").hidden = this.previousKeyMode;
    if (texts.title) this.#part("#endToEndLoginTitle").textContent = lang(texts.title);
    this.#part(".entranceText, .unlockReason").textContent = lang(texts.reason);
    this.#part(".passcode-area .label").textContent = lang(texts.label);
    this.#part(".submit").textContent = lang(texts.submit);
  }

  #bind(): void {
    const onClick = (selector: string, action: () => unknown) =>
      this.#form.querySelector(selector)?.addEventListener("click", action);
    bindPasscodeAreas(this.#form);
    this.#form.addEventListener("submit", (event) => {
      event.preventDefault();
      void this.#prove();
    });
    this.#field.addEventListener("input", () => this.#showKeyError(""));
    onClick(".cancelUnlock", () => this.#leave());
    onClick(".accountUnlockBack", () => this.#leave(ACCOUNTS));
  }

  /** Shows the name of the account, and links to others. */
  #showAccount(): void {
    const { email = "", icon, name } = this.#account ?? {};
    const shown = name?.trim() || email || lang("[[Your account =encuac]]");
    const avatar = this.#part(".avatar");
    avatar.textContent = Array.from(shown)[0]!.toUpperCase();
    void loadAvatarPreview(avatar, icon);
    this.#part(".accountUnlockIdentity strong").textContent = shown;
    this.#part(".accountUnlockIdentity small").textContent = name?.trim() ? email : "";

    const frame = this.#part(".accountUnlockMenu");
    const toggle = this.#part(".accountUnlockToggle");
    if (this.conversionUnlockMode) {
      // An account can't be deleted while it is being converted.
      toggle.remove();
      frame.remove();
      return;
    }
    const { deleteAccount } = AppState.bookmarks;
    const entries: [selector: string, action: (() => unknown) | undefined][] = [
      [".accountUnlockSwitch", encryptionHooks.switchAccount],
      [".accountUnlockLogout", encryptionHooks.askToLogOut],
      [".accountUnlockDelete", deleteAccount && (() => deleteAccount(undefined, { source: "account-unlock" }))],
    ];
    for (const [selector, action] of entries) {
      if (action) this.#part(selector).addEventListener("click", () => void action());
      else this.#part(selector).remove();
    }
    new Menu(toggle, { frame, endHorizontal: true, anchor: toggle }).bind();
  }

  async #prove(): Promise<void> {
    const dialog = this.#dialog;
    if (!dialog) return;
    this.#next = this.#isBusy ? this.#field.value : "";
    if (this.#isBusy) return;
    const slot = this.previousKeyMode ? "key_old" : "key";
    const check = (this.#account ?? AppState.bookmarks)[this.previousKeyMode ? "key_check_old" : "key_check"];
    if (!check) throw new Error("The account has no key to compare with.");
    const remembers = this.#remember.checked;
    const button = q(this.#part(".submit")).buttonLoading();
    this.#isBusy = true;
    this.#showKeyError("");
    const typed = this.#field.value;
    const key = await this.#keyOf(typed, check, remembers);
    if (!key) await new Promise((resolve) => setTimeout(resolve, WRONG_KEY_TIME));
    button.buttonStopLoading();
    if (dialog !== this.#dialog) return;
    this.#isBusy = false;
    if (!key) {
      const now = this.#field.value;
      if (now !== typed) {
        // The user is already typing the next key, or waiting for it to be checked.
        if (now && now === this.#next) void this.#prove();
        return;
      }
      this.#showKeyError(
        this.#isAccountUnlock
          ? "[[That key did not unlock this account. Check the key and try again. =x5n9ca]]"
          : "[[That isn’t the key for this account. =encuwr]]",
      );
      return;
    }
    this.#field.value = "";
    this.#field.readOnly = true;
    await Vault.set(slot, key);
    // Not awaited, because a failure to store the key mustn't prevent access.
    const wasAsked = !this.#part(".rememberPasswordArea").hidden;
    const isRemembered = wasAsked ? rememberKey(slot, remembers ? key : null) : hasRememberedKey();
    const succeed = this.#succeed;
    this.#close();
    succeed?.(isRemembered);
  }

  /** The key for a typed text, or null if it is wrong */
  async #keyOf(text: string, check: string, remembers: boolean): Promise<CryptoKey | null> {
    if (!text) return null;
    try {
      return await keyMatchingCheck(text, check, remembers);
    } catch (error) {
      console.error("A key could not be checked.", error);
      return null;
    }
  }

  /** Shows an error about the key; "" removes it. */
  #showKeyError(text: string): void {
    const field = this.#field;
    field.classList.toggle("invalid", text !== "");
    field.ariaInvalid = text ? "true" : null;
    if (this.#isAccountUnlock) {
      const line = this.#part("#endToEndKeyError");
      line.textContent = lang(text);
      line.hidden = !text;
    } else if (text) q(field).info(lang(text));
    else q(field).infoClose();
    if (!text) return;
    q(field).smartFocus();
    field.select();
  }

  /** Closes the dialog without a key. */
  #leave(route?: string | null): void {
    if (!this.#dialog) return;
    const fail = this.#fail;
    this.#close();
    fail?.(route);
  }

  #close(): void {
    const dialog = this.#dialog;
    this.#dialog = undefined;
    this.template = undefined;
    this.#account = null;
    this.#succeed = null;
    this.#fail = null;
    this.#next = "";
    this.#field.value = "#";
    dialog?.close();
  }
}

/** The only instance of the page */
export const EncryptionUnlockDialog = new UnlockDialog();
