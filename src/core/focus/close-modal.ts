/** Takes a dialog out of the page. */
import { q } from "../q/index.ts";

/** Removes a dialog. If it had the focus, that goes to whoever had it before the dialog opened. */
export function closeModal(modal: HTMLElement, opener: Element | undefined): void {
  const hadFocus = modal.contains(document.activeElement);
  modal.remove();
  if (hadFocus && opener?.isConnected) q(opener as HTMLElement).smartFocus({ preventScroll: true });
}
