/**
 * Functions that the lists need from subsystems that they can't import. Each of those sets its own when the page
 * starts. If one is missing, the lists don't offer it.
 */
import type { StackRecord } from "../../shared/bookmarks/index.ts";
import type { DragPartner } from "./drag/drag-partner.ts";

/** The menu for several selected items */
export interface SelectionActions {
  /** The current selection: item id → record */
  selection: ReadonlyMap<number, StackRecord>;
  /** The menu has closed itself, so the next one needs a new container. */
  readonly isClosed: boolean;
  /** The user is choosing a place for the selected items. */
  readonly isPlacing: boolean;
  mount(container: HTMLElement): void;
  /** Shows the menu, or updates the number of selected items. */
  add(): void;
  close(): void;
  remove(): void;
  /** Handles a key in the list of selected items. */
  handleKey?(event: KeyboardEvent): boolean;
  /** Handles a key that concerns the selected items or the choice of their place. */
  handlePlacementKey?(event: KeyboardEvent): boolean;
}

/** Shares a folder in a box below its row while the folder is being renamed. */
export interface ShareControl {
  /** Opens and closes the box. Part of the row. */
  readonly button: HTMLElement;
  /** Whether an element belongs to the box, or is shown above it. Focusing it doesn't end the renaming. */
  holds(element: Element | null): boolean;
  /** Called when the renaming has ended and the button disappears. */
  end(): void;
}

export interface ListHooks {
  /** Creates the head of the first panel. The manager page has one for accounts, and another for collections. */
  makeHead?(): HTMLElement;
  /** Creates the control for sharing a folder; undefined if it can't be shared. */
  makeShareControl?(record: StackRecord, row: HTMLElement): ShareControl | undefined;
  /** Loads the menu for several selected items. */
  loadSelectionActions?(): Promise<SelectionActions>;
  /** Opens a shortcut in the quick bar. */
  openShortcut?(stackId: number, isCurrent: () => boolean): Promise<void>;
  /** Adds an empty text document to the end of the field's folder, and opens it. */
  createTextDocument?(input: HTMLInputElement): Promise<void>;
  /** Takes part in the drags of the lists. */
  dragPartner?: DragPartner;
  /** These get each key before the lists, in this order. They return whether they have handled it. */
  handleQuickBarKey?(event: KeyboardEvent): boolean;
  handleClipboardKey?(event: KeyboardEvent): boolean;
  handleAddHelperKey?(event: KeyboardEvent): boolean;
  /** `surface`: the focused element */
  handleMediaSurfaceKey?(event: KeyboardEvent, surface: Element): boolean;
  /** Whether the device is saving power, if that is known */
  isLowPowerMode?(): boolean;
}

export const listHooks: ListHooks = {};
