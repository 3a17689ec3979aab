import { takesText } from "../../core/focus/index.ts";

/**
 * Moves the focus from a notice that is about to disappear to the next control above it. Text fields are skipped,
 * because focusing them would open the on-screen keyboard.
 */
export function focusAbove(notice: Element): void {
  const controls = notice.closest(".linkDetails")?.querySelectorAll<HTMLElement>(".captureFocus") ?? [];
  const isAbove = (control: Element) => notice.compareDocumentPosition(control) & Node.DOCUMENT_POSITION_PRECEDING;
  [...controls]
    .findLast((control) => isAbove(control) && !takesText(control) && control.checkVisibility())
    ?.focus({ preventScroll: true });
}
