/** What the controls of every screen have in common. The router readies them when it has inserted a screen's markup. */
import { q } from "../q/index.ts";

/** A class "over" that is taken away goes in two steps, so that something can fade out. */
const FADE_TIME = 250;

/** Readies the controls that are in the page now. */
export function bindPageControls(): void {
  q(".captureFocus").captureFocus();
  q(".radioGroup .radio").unbind("click.pageControls").bind("click.pageControls", check);
  q("body").unbind("mousedown.pageControls").bind("mousedown.pageControls", releaseFocus);
  followPointer();
}

/** One of a group is checked, and stays so until another one is. */
function check(this: HTMLElement, event: Event): void {
  event.preventDefault();
  if (this.classList.contains("checked")) return;
  q(this.closest(".radioGroup")).find(".radio").removeClass("checked");
  q(this).addClass("checked").trigger("update");
}

/**
 * What can be pressed without ending the focus of a field: other fields, a notice, what hangs from a field or a button, and
 * buttons that belong to the field and say so.
 */
const KEEPS_FOCUS = `.captureFocus, ${[":popover-open", "#hard_message_backdrop", "[data-keeps-focus]"]
  .map((holder) => `${holder}, ${holder} *`)
  .join()}`;

/** A press beside a field ends its focus. Rows of lists keep their mark. */
function releaseFocus({ target }: MouseEvent): void {
  if (!(target instanceof Element) || target.matches(KEEPS_FOCUS)) return;
  for (const marked of document.querySelectorAll<HTMLElement>(".focus")) {
    const isHolder = marked.classList.contains("captureHolder");
    const focused = isHolder ? marked.querySelector<HTMLElement>(".captureFocus") : marked;
    if (!focused?.matches("input, textarea, a, button")) continue;
    focused.blur();
    if (!marked.classList.contains("menuItem")) marked.classList.remove("focus", "focus-visible");
  }
}

/** Whoever shows something under the pointer adds "over"; it goes a moment after the pointer or the focus has. */
function followPointer(): void {
  const tracked = q(".trackOver");
  let timer: number | undefined;
  tracked.unbind("mouseover.pageControls focus.pageControls mouseout.pageControls blur.pageControls");
  tracked.bind("mouseover.pageControls focus.pageControls", function () {
    q.clear(timer);
    this.classList.remove("over-out");
  });
  tracked.bind("mouseout.pageControls blur.pageControls", function () {
    this.classList.add("over-out");
    q.clear(timer);
    timer = q.delay(FADE_TIME, () => tracked.removeClass("over over-out"));
  });
}
