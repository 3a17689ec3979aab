/** The notice that tells people of a failure, and the filter that keeps failures of no concern to them away. */

/** What a notice is about decides whether anybody sees it. */
const SHOWN_CATEGORIES: ReadonlySet<unknown> = new Set(["account-load", "page-load", "bookmark-save"]);

export interface NoticeOptions {
  /** Only "P0" shows. */
  priority?: string;
  category?: string;
  /** What caused the notice; it shows once for each error. */
  error?: unknown;
  onClose?(): void;
}

export interface NoticeHandle {
  hide(): void;
}

const handledErrors = new WeakSet<object>();
const shownErrors = new WeakSet<object>();

/** Keeps an error from ever causing a notice; answers the error. */
export function markErrorHandled<Value>(error: Value): Value {
  if (error instanceof Object) handledErrors.add(error);
  return error;
}

/** Shows a failure that concerns people: one of priority "P0" in a shown category, and each error once. */
export function hard_message(text: string, options: NoticeOptions = {}): NoticeHandle | null {
  const { category, error, onClose, priority } = options;
  if (priority !== "P0" || !SHOWN_CATEGORIES.has(category)) return null;
  if (error instanceof Object) {
    const isCanceled = "code" in error && error.code === "bookmark_request_canceled";
    if (isCanceled || handledErrors.has(error) || shownErrors.has(error)) return null;
    shownErrors.add(error);
  }
  return showHardMessage(text, onClose);
}

let listening: AbortController | undefined;

/** Shows a text over the page until somebody clicks anywhere. It takes the place of an earlier notice. */
export function showHardMessage(text: string, onClose?: () => void): NoticeHandle {
  listening?.abort();
  document.querySelector("#hard_message_backdrop")?.remove();

  const backdrop = document.createElement("div");
  backdrop.id = "hard_message_backdrop";
  const box = document.createElement("div");
  box.id = "hard_message";
  box.className = "floating";
  box.role = "alert";
  box.textContent = text;
  backdrop.append(box);
  document.body.append(backdrop);
  // Its first style has to be known before it changes, or nothing fades.
  backdrop.getBoundingClientRect();
  backdrop.classList.add("show");

  const clicks = new AbortController();
  const hide = () => {
    if (clicks.signal.aborted) return;
    clicks.abort();
    backdrop.classList.remove("show");
    backdrop.style.pointerEvents = "none";
    setTimeout(() => backdrop.remove(), 1000);
    onClose?.();
  };
  listening = clicks;
  document.body.addEventListener("click", hide, { capture: true, signal: clicks.signal });
  return { hide };
}
