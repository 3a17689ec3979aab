/**
 * Messages to the user: the notice that reports a failure until it is closed, the filter that hides unimportant
 * failures, and the brief message that confirms an action and disappears by itself.
 */
import { codeOf, REQUEST_CANCELED, readAnswer } from "../errors/index.ts";
import { focusedElement, takesText } from "../focus/index.ts";
import "./notices.css";
import { type Markup, type QChain, q, trustedMarkup } from "../q/index.ts";
import { showAsNotice } from "../ui/index.ts";

/** Only some categories are shown. */
export type NoticeCategory = "account-load" | "page-load" | "bookmark-save" | "icons";

const SHOWN_CATEGORIES: ReadonlySet<NoticeCategory | undefined> = new Set([
  "account-load",
  "page-load",
  "bookmark-save",
]);

/** How long a notice takes to fade out, and how long a brief message is shown, in milliseconds */
const FADE_TIME = 1000;
const SOFT_TIME = 2000;

export interface NoticeOptions {
  /** Only "P0" is shown. */
  priority?: string;
  category?: NoticeCategory;
  /** The cause of the notice. Each error is shown only once. */
  error?: unknown;
  onClose?(): void;
  /** Never shows this notice. */
  silent?: boolean;
}

export interface NoticeHandle {
  hide(): void;
}

/** Shows a notice if the filter allows it; otherwise returns null. */
export type Notify = (text: string, options?: NoticeOptions) => NoticeHandle | null;

const handledErrors = new WeakSet<object>();

/** Prevents an error from ever being shown. Returns the error. */
export function markErrorHandled<Value>(error: Value): Value {
  if (error instanceof Object) handledErrors.add(error);
  return error;
}

/** Creates a filter for a function that shows notices. */
export function createNoticeFilter(options: {
  display(text: string, onClose?: () => void): NoticeHandle | null;
}): Notify {
  const shownErrors = new WeakSet<object>();
  return (text, { category, error, onClose, priority, silent } = {}) => {
    if (priority !== "P0" || !SHOWN_CATEGORIES.has(category) || silent || codeOf(error) === REQUEST_CANCELED)
      return null;
    if (error instanceof Object) {
      if (handledErrors.has(error) || shownErrors.has(error)) return null;
      shownErrors.add(error);
    }
    return options.display(text, onClose);
  };
}

/** Shows a failure, if it has the priority "P0" and a visible category. Each error is shown only once. */
export const hard_message: Notify = createNoticeFilter({ display: showHardMessage });

/** The same under a second name */
export const showNotice: Notify = hard_message;

/** Whether the failure in an answer is handled elsewhere, because the page is leaving for the sign-in or reloading */
export function answerHasFlag(answer: unknown): boolean {
  const { redirect_to_login, refresh_required } = (readAnswer(answer) ?? {}) as Record<string, unknown>;
  return Boolean(redirect_to_login || refresh_required);
}

declare global {
  interface Window {
    /** For code outside the modules */
    hard_message?: typeof hard_message;
    soft_message?: typeof showSoftMessage;
  }
}

let hardMessage: NoticeHandle | undefined;
let softMessage: QChain | undefined;

/**
 * Shows a notice above the page until the user clicks anywhere. Replaces an earlier notice. With `plainText: false`,
 * our own texts may contain the few tags that `text` of `q` supports.
 */
export function showHardMessage(
  text: string,
  onClose?: (() => void) | null,
  options?: { plainText?: true },
): NoticeHandle;
export function showHardMessage(
  text: Markup,
  onClose: (() => void) | null | undefined,
  options: { plainText: false },
): NoticeHandle;
export function showHardMessage(
  text: string,
  onClose?: (() => void) | null,
  { plainText = true }: { plainText?: boolean } = {},
): NoticeHandle {
  q("#hard_message_backdrop").remove();
  const box = q("<div id='hard_message' class='floating' role='alert'></div>");
  if (plainText) box.plainText(text);
  else box.text(trustedMarkup(text));
  const backdrop = q("<div id='hard_message_backdrop'></div>").append(box).appendTo("body");
  // The click that closes the notice must not move the focus. Otherwise a field that saves when it loses the focus
  // would fail again.
  backdrop.on("mousedown", (event) => event.preventDefault());
  const handle = {
    hide() {
      if (hardMessage !== handle) return;
      hardMessage = undefined;
      fadeOut(backdrop);
      onClose?.();
    },
  };
  hardMessage = handle;
  showAsNotice(backdrop[0]!);
  fadeIn(backdrop);
  return handle;
}

/** Closes the notice, like Escape. */
export function closeNotice(): void {
  hardMessage?.hide();
}

let installed = false;

/**
 * Lets the user close notices. This has to run before other listeners for the same keys: Escape closes the notice and
 * not the dialog below it, and Enter must not press a hidden button. Typing isn't interrupted.
 */
export function installNotices(): void {
  if (installed) return;
  installed = true;
  window.hard_message = hard_message;
  window.soft_message = showSoftMessage;
  // The second click of a double click was meant for whatever has caused the notice.
  document.body.addEventListener("click", ({ detail }) => detail < 2 && hardMessage?.hide(), true);
  window.addEventListener(
    "keydown",
    (event) => {
      const { key, repeat } = event;
      const presses = (key === "Enter" || key === " ") && !takesText(focusedElement());
      if (!hardMessage || !(key === "Escape" || presses)) return;
      event.preventDefault();
      event.stopImmediatePropagation();
      // A key that is still held down has probably caused the notice.
      if (!repeat) hardMessage.hide();
    },
    true,
  );
  // When the screen changes, the notice is gone, so the next click doesn't count.
  document.body.addEventListener("unload", () => {
    hardMessage = undefined;
  });
}

/**
 * Shows a brief message, and replaces an earlier one. When called as a member of a chain, shows it in the chain's
 * element.
 */
export function showSoftMessage(
  this: unknown,
  text: string,
  onHide?: () => void,
  /** In milliseconds. */
  shownFor = SOFT_TIME,
): NoticeHandle {
  q("#soft_message").remove();
  const place = this instanceof Object && "is_qchain" in this ? (this as QChain) : q("body");
  const toast = q("<div id='soft_message' class='floating' role='status'></div>").plainText(text).appendTo(place);
  const hide = () => {
    if (softMessage !== toast) return;
    softMessage = undefined;
    fadeOut(toast);
    onHide?.();
  };
  softMessage = toast;
  showAsNotice(toast[0]!);
  fadeIn(toast);
  q.delay(shownFor, hide, "soft_message");
  return { hide };
}

function fadeIn(notice: QChain): void {
  // Without this layout, the class would be set before the first frame, and nothing would fade.
  notice[0]!.getBoundingClientRect();
  notice.addClass("show");
}

function fadeOut(notice: QChain): void {
  notice.removeClass("show").css("pointer-events", "none");
  q.delay(FADE_TIME, () => notice.remove());
}
