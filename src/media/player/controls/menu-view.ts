/** What the menu of the play order asks of each of its pages. */

/** One page of the menu. */
export interface MenuView {
  /** What the arrows go through, in its order */
  items: readonly HTMLElement[];
  firstFocus(keyboard: boolean, isReturn: boolean): HTMLElement;
  /** Shows the present order. */
  refresh(): void;
  /** Where the arrows to the side lead; without it they do as up and down. */
  jump?(focused: Element | null): HTMLElement | undefined;
  /** Takes Escape. False leaves it to the menu, which closes. */
  escape(): boolean;
  /** Whether Tab goes as everywhere */
  leavesTab?(): boolean;
  /** The menu begins to close. */
  close?(): void;
  /** The menu is out of sight. */
  removed?(): void;
}
