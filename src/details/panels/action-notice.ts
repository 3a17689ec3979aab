/** Confirms an action on a bookmark, with a button that shows the bookmark's location. */
import "./panels.css";
import type { StackRecord } from "../../../shared/bookmarks/index.ts";
import { q } from "../../core/q/index.ts";
import { lang } from "../../core/texts/index.ts";
import { fill, makeElement, showAsNotice } from "../../core/ui/index.ts";
import { goToItem } from "../../lists/index.ts";
import { createReadGuard } from "../../server/requests/index.ts";

/** In milliseconds, starting when the notice is neither hovered nor focused */
const SHOWN_TIME = 8000;

let dismissLast = () => {};

/** Shows the notice, replacing an earlier one. */
export function showActionNotice(record: StackRecord, text: string = lang("[[Bookmark saved =dtsavd]]")): void {
  dismissLast();
  const notice = makeElement("div", "actionNotice floating");
  const message = makeElement("span", "actionNoticeText", text);
  message.role = "status";
  const button = makeElement("button", "button", lang("[[Show =dtshow]]"));
  button.type = "button";
  q(button).captureFocus();
  notice.append(message, button);
  document.body.append(notice);
  showAsNotice(notice);

  let timer: number | undefined;
  const ended = new AbortController();
  const dismiss = () => {
    stop();
    ended.abort();
    notice.remove();
  };
  dismissLast = dismiss;
  const stop = () => clearTimeout(timer);
  const start = () => {
    stop();
    if (!notice.matches(":hover, :focus-within")) timer = window.setTimeout(dismiss, SHOWN_TIME);
  };
  notice.addEventListener("pointerenter", stop);
  notice.addEventListener("focusin", stop);
  notice.addEventListener("pointerleave", start);
  // The newly focused element is only known in the next microtask.
  notice.addEventListener("focusout", () => queueMicrotask(() => ended.signal.aborted || start()));
  // The bookmark's location disappears with the account.
  window.addEventListener("dovenix-before-route-change", dismiss, { signal: ended.signal });

  button.addEventListener("click", async () => {
    stop();
    button.disabled = true;
    try {
      const guard = createReadGuard();
      await goToItem(record, () => guard.isCurrent());
      dismiss();
    } catch (error) {
      console.error("The location of a bookmark could not be opened.", error);
      message.textContent = fill(lang("[[{action}. Its location could not be opened. =dtnopl]]"), { action: text });
      button.disabled = false;
      start();
    }
  });
  start();
}
