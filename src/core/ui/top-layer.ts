/**
 * Elements that are shown above the whole page, whatever its `z-index`: popovers, menus, tooltips, and notices above
 * all of them. Always use these functions, so that notices stay on top.
 */

/** In the order in which they were shown */
const notices = new Set<HTMLElement>();

/** Open popovers that handle keys themselves, unlike tooltips and bubbles */
const OPEN = ':is([role="menu"], [role="listbox"], [role="dialog"]):popover-open';

function show(element: HTMLElement): void {
  element.popover ??= "manual";
  if (!element.matches(":popover-open")) element.showPopover();
}

/** Returns the visible notices. Forgets all others, because notices don't report that they were hidden or removed. */
function openNotices(): Set<HTMLElement> {
  for (const notice of notices) if (!notice.matches(":popover-open")) notices.delete(notice);
  return notices;
}

/** Shows an element of the page above everything except notices, until it is hidden or removed. */
export function showOnTop(element: HTMLElement): void {
  show(element);
  for (const notice of openNotices()) {
    // The element shown last is on top.
    notice.hidePopover();
    notice.showPopover();
  }
}

/** Shows an element of the page above everything, including what is shown after it. */
export function showAsNotice(element: HTMLElement): void {
  show(element);
  openNotices().add(element);
}

/** Whether an event happened on a notice. It must not affect anything below the notice. */
export function isOnNotice({ target }: Event): boolean {
  return target instanceof Node && [...notices].some((notice) => notice.contains(target));
}

/** Whether a menu, list or panel is open in a part of the page or has received the event. Keys belong to it first. */
export function hasOpenPopover(part: ParentNode, event: Event): boolean {
  const isOpen = (node: EventTarget) => node instanceof Element && node.matches(OPEN);
  return part.querySelector(OPEN) !== null || event.composedPath().some(isOpen);
}
