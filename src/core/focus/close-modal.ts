/** Removes a dialog from the page. */
import { q } from "../q/index.ts";

/** Removes a dialog. If it had the focus, returns it to the element that had it before. */
export function closeModal(modal: HTMLElement, opener: Element | undefined): void {
  const hadFocus = modal.contains(document.activeElement);
  modal.remove();
  if (hadFocus && opener?.isConnected) q(opener as HTMLElement).smartFocus({ preventScroll: true });
}
