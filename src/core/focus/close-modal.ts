/** Removes a dialog from the page. */
import { q } from "../q/index.ts";

/** The elements that get the focus from closed dialogs */
const returns = new WeakMap<Element, Element | undefined>();

/**
 * Removes a dialog. If it had the focus, returns it to the element that had it before. If that was in another dialog
 * that has closed in the meantime, the element that had the focus before that dialog gets it.
 */
export function closeModal(modal: HTMLElement, opener: Element | undefined): void {
  const hadFocus = modal.contains(document.activeElement);
  const closed = opener?.isConnected ? null : opener?.closest("[aria-modal]");
  const target = closed ? returns.get(closed) : opener;
  returns.set(modal, target);
  modal.remove();
  if (hadFocus && target?.isConnected) q(target as HTMLElement).smartFocus({ preventScroll: true });
}
