/**
 * How a page speaks to people without being asked: the notice over everything that tells of a failure, the filter that
 * keeps failures of no concern to them away, and the word of confirmation that goes by itself.
 */
import { codeOf, REQUEST_CANCELED, readAnswer } from "../errors/index.ts";
import { focusedElement, takesText } from "../focus/index.ts";
import "./notices.css";
import { type Markup, ownMarkup, type QChain, q } from "../q/index.ts";
import { showAsNotice } from "../ui/index.ts";

/** What a notice is about decides whether anybody sees it. */
export type NoticeCategory = "account-load" | "page-load" | "bookmark-save" | "icons";

const SHOWN_CATEGORIES: ReadonlySet<NoticeCategory | undefined> = new Set([
  "account-load",
  "page-load",
  "bookmark-save",
]);

/** How long a notice that goes may take to fade, and how long a word of confirmation stays. */
const FADE_TIME = 1000;
const SOFT_TIME = 2000;

export interface NoticeOptions {
  /** Only "P0" shows. */
  priority?: string;
  category?: NoticeCategory;
  /** What caused the notice; it shows once for each error. */
  error?: unknown;
  onClose?(): void;
  /** Shows nothing, whatever else is said. */
  silent?: boolean;
}

export interface NoticeHandle {
  hide(): void;
}

/** Shows a notice if it concerns people; answers null if it doesn't. */
export type Notify = (text: string, options?: NoticeOptions) => NoticeHandle | null;

const handledErrors = new WeakSet<object>();

/** Keeps an error from ever causing a notice; answers the error. */
export function markErrorHandled<Value>(error: Value): Value {
  if (error instanceof Object) handledErrors.add(error);
  return error;
}

/** Makes the filter in front of a way to show notices. */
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

/** Shows a failure that concerns people: one of priority "P0" in a shown category, and each error once. */
export const hard_message: Notify = createNoticeFilter({ display: showHardMessage });

/** The same, as the server client calls it. */
export const showNotice: Notify = hard_message;

/** Whether an answer says that something else will speak of its failure: the page leaves for the sign-in, or loads anew. */
export function answerHasFlag(answer: unknown): boolean {
  const { redirect_to_login, refresh_required } = (readAnswer(answer) ?? {}) as Record<string, unknown>;
  return Boolean(redirect_to_login || refresh_required);
}

declare global {
  interface Window {
    /** For code that has no module of its own. */
    hard_message?: typeof hard_message;
    soft_message?: typeof showSoftMessage;
  }
}

let hardMessage: NoticeHandle | undefined;
let softMessage: QChain | undefined;

/**
 * Shows a text over the page until somebody clicks anywhere. It takes the place of an earlier notice. Unless it is to be
 * `plainText`, a text of ours may have the few tags that `text` of `q` knows.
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
  else box.text(ownMarkup(text));
  const backdrop = q("<div id='hard_message_backdrop'></div>").append(box).appendTo("body");
  // The click that closes the notice takes the focus from nothing: a field that saves when it is left would fail again.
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

/** Closes the notice that shows, as Escape does. */
export function closeNotice(): void {
  hardMessage?.hide();
}

let installed = false;

/**
 * Lets people close notices, for the life of the page. Called before anything else listens to the same keys: Escape closes
 * the notice, not the dialog under it, and nobody presses a button there that they can't see. What they type goes on.
 */
export function installNotices(): void {
  if (installed) return;
  installed = true;
  window.hard_message = hard_message;
  window.soft_message = showSoftMessage;
  // The second half of a double click was meant for what the notice tells of, and nobody has read it by then.
  document.body.addEventListener("click", ({ detail }) => detail < 2 && hardMessage?.hide(), true);
  window.addEventListener(
    "keydown",
    (event) => {
      const { key, repeat } = event;
      const presses = (key === "Enter" || key === " ") && !takesText(focusedElement());
      if (!hardMessage || !(key === "Escape" || presses)) return;
      event.preventDefault();
      event.stopImmediatePropagation();
      // The key that is still held has caused the notice.
      if (!repeat) hardMessage.hide();
    },
    true,
  );
  // A change of screen takes the notice away; the next click has nothing to do with it.
  document.body.addEventListener("unload", () => {
    hardMessage = undefined;
  });
}

/**
 * Shows a word of confirmation for a moment, in the place of an earlier one. Called as a member of a chain, it shows it in
 * the chain's element.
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
  // Its first style has to be known before it changes, or nothing fades.
  notice[0]!.getBoundingClientRect();
  notice.addClass("show");
}

function fadeOut(notice: QChain): void {
  notice.removeClass("show").css("pointer-events", "none");
  q.delay(FADE_TIME, () => notice.remove());
}
