/** What people can do with a bookmark's address. Which buttons a bar has is fixed; which of them show follows the address. */
import type { ActionName, LinkDetailsActions } from "./types.ts";

export declare class LinkDetailsActionBar {
  /** The row of the details that holds the bar; slide panels open at its end. */
  readonly $root: HTMLElement;
  readonly $bar: HTMLElement;
  constructor(options?: LinkDetailsActions);
  /** Null for a button that the bar doesn't have. */
  button(name: ActionName): HTMLAnchorElement | null;
  /** Follows the address: where the buttons lead, and which of them make sense. */
  refresh(url: string): this;
  /** Marks that there is a reminder. */
  setReminderSelected(isSelected: boolean): this;
  /** Whether the panel for sharing is open, here or elsewhere. */
  hasOpenPanel(): boolean;
  /** Adds a further button at the end. */
  appendToBar<Part extends Element>(element: Part): Part;
  /** Ends the panel for sharing where it stands within the element; without one wherever it is. */
  destroy(element?: Element): void;
}
