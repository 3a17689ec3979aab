/** Controls that all screens share. The router sets them up after it has inserted a screen's markup. */
import { q } from "../q/index.ts";

/** The class "over" is removed in two steps, to allow a fade-out. */
const FADE_TIME = 250;

/** Sets up the controls that are in the page now. */
export function bindPageControls(): void {
  q(".captureFocus").captureFocus();
  q(".radioGroup .radio").unbind("click.pageControls").bind("click.pageControls", check);
  q("body").unbind("mousedown.pageControls").bind("mousedown.pageControls", releaseFocus);
  followPointer();
}

/** Selects one element of a group. It stays selected until another one is clicked. */
function check(this: HTMLElement, event: Event): void {
  event.preventDefault();
  if (this.classList.contains("checked")) return;
  q(this.closest(".radioGroup")).find(".radio").removeClass("checked");
  q(this).addClass("checked").trigger("update");
}

/**
 * Elements that can be clicked without removing the focus from a field: other fields, notices, open popovers, and
 * buttons that belong to the field and say so
 */
const KEEPS_FOCUS = `.captureFocus, ${[":popover-open", "#hard_message_backdrop", "[data-keeps-focus]"]
  .map((holder) => `${holder}, ${holder} *`)
  .join()}`;

/** Not everything that is modal: in full screen, documents need all clicks. */
const DIALOG = ".promptWindowBackDrop, .interstitialDialogRoot";

/**
 * Whether a press must not interrupt typing: beside a dialog, or if it is the second click of a double click in a
 * dialog or on a sign-in page, because the first one may have focused a field with an error.
 */
function isStray(detail: number, target: Element): boolean {
  return (
    target.matches(DIALOG) ||
    (detail > 1 && !target.matches("input, textarea") && !!target.closest(`${DIALOG}, .entrance`))
  );
}

/** A click outside a field removes the focus from it. Rows of lists stay marked. */
function releaseFocus(event: MouseEvent): void {
  const { detail, target } = event;
  if (!(target instanceof Element)) return;
  if (isStray(detail, target)) {
    event.preventDefault();
    return;
  }
  if (target.matches(KEEPS_FOCUS)) return;
  for (const marked of document.querySelectorAll<HTMLElement>(".focus")) {
    const isHolder = marked.classList.contains("captureHolder");
    const focused = isHolder ? marked.querySelector<HTMLElement>(".captureFocus") : marked;
    if (!focused?.matches("input, textarea, a, button")) continue;
    focused.blur();
    if (!marked.classList.contains("menuItem")) marked.classList.remove("focus", "focus-visible");
  }
}

/**
 * Code that shows something under the pointer adds the class "over". This removes it shortly after the pointer or the
 * focus has left.
 */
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
