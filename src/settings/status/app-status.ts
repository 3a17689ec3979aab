/**
 * The status button of the header. It shows when there is an update, and opens the popover of `app-status-popover.ts`.
 */
import "./app-status-call.css";
import { showHardMessage } from "../../core/notices/index.ts";
import { lang } from "../../core/texts/index.ts";
import { getDesktopUpdateState, onDesktopUpdateState, upgradeDesktopApp } from "../../desktop/index.ts";
import { mayLeave } from "../../server/requests/index.ts";
import { account, isPublicPage } from "../../server/state/index.ts";
import type { AppStatus, AppStatusPopover, AppStatusPopoverOptions } from "./app-status-popover.ts";
import type { UpdateState } from "./update-check-button.ts";

declare const __APP_VERSION__: string;

const LABEL = "[[Account information and help =appup07]]";
const UPDATE_FAILED = "[[The update could not finish. Please try again. =appup01]]";

/** How long the popover waits for the server's answer before it opens, in milliseconds */
const TIMEOUT = 1000;
/** How long an update waits for unsaved text, in milliseconds */
const MAX_SAVE_TIME = 15_000;
/** In milliseconds. While the pointer rests on the button, an update appears before its tooltip. */
const TOOLTIP_DELAY = "300";

/**
 * Shows the button and follows the application's updates until the visit ends. Call this when an account's lists are
 * there.
 */
export function mountAppStatus(visit: AbortSignal, { check }: Pick<AppStatusPopoverOptions, "check"> = {}): void {
  const control = document.querySelector<HTMLButtonElement>("#appStatusCall");
  if (!control || isPublicPage()) return;
  const { hash } = account;
  const isCurrent = () => !visit.aborted && account.hash === hash;
  const canUpdate = Boolean(globalThis.dovenixDesktop);
  let state: AppStatus["state"] = { currentVersion: __APP_VERSION__, status: "unknown" };
  let isInstalling = false;
  let isOpening = false;
  let popover: AppStatusPopover | undefined;

  const render = () => {
    if (visit.aborted) return;
    const hasUpdate = canUpdate && state.status === "available";
    const isBusy = isInstalling || isOpening;
    control.classList.toggle("update-available", hasUpdate);
    // Not `disabled`, because that would remove the focus
    control.ariaDisabled = control.ariaBusy = String(isBusy);
    const label = isOpening
      ? "[[Loading... =appup16]]"
      : isInstalling
        ? "[[Updating Dovenix … =usupdg]]"
        : hasUpdate
          ? "[[Review Dovenix update =appup27]]"
          : LABEL;
    control.dataset["title"] = control.ariaLabel = lang(label);
    if (hasUpdate) control.dataset["tooltipDelay"] = TOOLTIP_DELAY;
    else delete control.dataset["tooltipDelay"];
    popover?.render({ state, hasUpdate, isBusy });
  };
  const take = (next: UpdateState) => {
    state = { ...next, currentVersion: next.currentVersion || __APP_VERSION__ };
    render();
  };

  const update = async () => {
    if (isInstalling || isOpening || state.status !== "available") return;
    popover?.close(true);
    isInstalling = true;
    render();
    try {
      // Saves everything first, and asks about text that can't be saved.
      if ((await mayLeave({ longest: MAX_SAVE_TIME })) && isCurrent()) await upgradeDesktopApp();
    } catch (error) {
      console.error("Could not upgrade Dovenix.", error);
      showHardMessage(lang(UPDATE_FAILED));
    } finally {
      isInstalling = false;
      render();
    }
  };
  const toggled = (isOpen: boolean) => {
    control.ariaExpanded = String(isOpen);
    control.classList.toggle("toggled", isOpen);
  };
  const open = async (byKeyboard: boolean) => {
    isOpening = true;
    render();
    try {
      const { AppStatusPopover } = await import("./app-status-popover.ts");
      if (!isCurrent()) return;
      popover ??= new AppStatusPopover(control, { update, check, toggled });
      render();
      const prepared = popover.prepare();
      // An available update is more important than the command line's usage, so don't wait for that.
      const patience = state.status === "available" ? 0 : TIMEOUT;
      await Promise.race([prepared, new Promise((resolve) => setTimeout(resolve, patience))]);
      if (isCurrent()) popover.open(byKeyboard);
    } finally {
      isOpening = false;
      render();
    }
  };

  control.ariaHasPopup = "dialog";
  control.hidden = false;
  toggled(false);
  control.addEventListener(
    "click",
    ({ detail }) => {
      if (isInstalling || isOpening) return;
      if (popover?.isOpen) popover.close(true);
      // `detail` is 0 for clicks made with the keyboard.
      else open(detail === 0).catch((error: unknown) => console.error("The status could not be shown.", error));
    },
    { signal: visit },
  );
  const unsubscribe = onDesktopUpdateState(take);
  visit.addEventListener("abort", () => {
    unsubscribe();
    popover?.dispose();
    toggled(false);
    control.hidden = true;
  });
  render();
  getDesktopUpdateState().then(
    (known) => known && take(known),
    (error: unknown) => console.error("The state of updates could not be read.", error),
  );
}
