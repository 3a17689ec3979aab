/**
 * What lies over the whole page, whatever its levels: popovers, menus, tooltips, and notices over all of them. Whoever
 * shows something up there does it by these functions, so that a notice stays the last.
 */

/** In the order in which they were shown. */
const notices = new Set<HTMLElement>();

/** What hangs open and has keys of its own; a tooltip or a bubble has none. */
const OPEN = ':is([role="menu"], [role="listbox"], [role="dialog"]):popover-open';

function show(element: HTMLElement): void {
  element.popover ??= "manual";
  if (!element.matches(":popover-open")) element.showPopover();
}

/** Gives up those that are hidden or gone: they end without a word. */
function openNotices(): Set<HTMLElement> {
  for (const notice of notices) if (!notice.matches(":popover-open")) notices.delete(notice);
  return notices;
}

/** Shows an element of the page over everything but notices. Hiding or removing it ends that. */
export function showOnTop(element: HTMLElement): void {
  show(element);
  for (const notice of openNotices()) {
    // Whatever is shown last lies on top.
    notice.hidePopover();
    notice.showPopover();
  }
}

/** Shows an element of the page over everything, also over what is shown after it. */
export function showAsNotice(element: HTMLElement): void {
  show(element);
  openNotices().add(element);
}

/** Whether an event happened on a notice, which has nothing to do with what lies below it. */
export function isOnNotice({ target }: Event): boolean {
  return target instanceof Node && [...notices].some((notice) => notice.contains(target));
}

/** Whether a menu, a list or a panel hangs open in a part of the page, or has the event: keys are meant for it first. */
export function hasOpenPopover(part: ParentNode, event: Event): boolean {
  const isOpen = (node: EventTarget) => node instanceof Element && node.matches(OPEN);
  return part.querySelector(OPEN) !== null || event.composedPath().some(isOpen);
}
