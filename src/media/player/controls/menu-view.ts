/** The interface between the play order's menu and its pages. */

/** One page of the menu */
export interface MenuView {
  /** The elements that the arrow keys move through, in order */
  items: readonly HTMLElement[];
  firstFocus(keyboard: boolean, isReturn: boolean): HTMLElement;
  /** Shows the current order. */
  refresh(): void;
  /** The element that the left and right keys focus. Without it, they act like up and down. */
  jump?(focused: Element | null): HTMLElement | undefined;
  /** Handles Escape. If it returns false, the menu closes. */
  escape(): boolean;
  /** Whether Tab has its usual effect */
  leavesTab?(): boolean;
  /** Called when the menu starts to close. */
  close?(): void;
  /** Called when the menu is no longer visible. */
  removed?(): void;
}
