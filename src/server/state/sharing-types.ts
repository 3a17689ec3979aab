/** Sharing as the lists and the settings use it: `proc.sharing` of `BookmarksState`. */
import type { StackRecord } from "../../../shared/bookmarks/index.ts";

export interface SharingOperations {
  /** Opens or closes the sharing box below a folder's row. `button` is highlighted while it is open. */
  toggle(record: StackRecord, row: HTMLElement, button: HTMLElement): Promise<void>;
  /** Opens the box without checking whether the folder can be shared. */
  trigger(record: StackRecord, row: HTMLElement, button: HTMLElement): void;
  /** Adds the sharing box of the whole account to an element. `isWanted` is checked after loading. */
  embed(container: HTMLElement, isWanted: () => boolean): Promise<void>;
  /** Closes the open box. */
  unload(isAtOnce?: boolean): void;
  /** Whether an element belongs to the open box or to a dialog above it */
  holds(element: Element | null): boolean;
}
