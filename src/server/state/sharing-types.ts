/** Sharing, as the lists and the settings call it: `proc.sharing` of `BookmarksState`. */
import type { StackRecord } from "../../../shared/bookmarks/index.ts";

export interface SharingOperations {
  /** Opens the share box of a folder below its row, or closes it. `button` is marked while it is open. */
  toggle(record: StackRecord, row: HTMLElement, button: HTMLElement): Promise<void>;
  /** Opens it without a question. */
  trigger(record: StackRecord, row: HTMLElement, button: HTMLElement): void;
  /** Puts the box of the whole account into an element, unless that isn't wanted any more once it may be there. */
  embed(container: HTMLElement, isWanted: () => boolean): Promise<void>;
  /** Closes the box that is open. */
  unload(isAtOnce?: boolean): void;
  /** Whether an element belongs to the open box or to what lies over it. */
  holds(element: Element | null): boolean;
}
