/**
 * What the lists ask of subsystems that lie above them. Each puts its own operations here when the page starts; what is missing
 * isn't there, and nothing in the page leads to it.
 */
import type { StackRecord } from "../../shared/bookmarks/index.ts";
import type { DragPartner } from "./drag/drag-partner.ts";

/** The menu for several chosen items. */
export interface SelectionActions {
  /** The live selection: item id → record. */
  selection: ReadonlyMap<number, StackRecord>;
  /** The menu has gone by itself; the next one needs a new container. */
  readonly isClosed: boolean;
  /** It looks for a place for the chosen items. */
  readonly isPlacing: boolean;
  mount(container: HTMLElement): void;
  /** Shows the menu, or how many items are chosen by now. */
  add(): void;
  close(): void;
  remove(): void;
  /** Takes a key in the list of the chosen items. */
  handleKey?(event: KeyboardEvent): boolean;
  /** Takes a key that means the chosen items, or the place that is sought for them. */
  handlePlacementKey?(event: KeyboardEvent): boolean;
}

/** Shares a folder in a box below its row, while the folder is being renamed. */
export interface ShareControl {
  /** Opens and closes the box. It stands in the row. */
  readonly button: HTMLElement;
  /** Whether an element belongs to the box, or lies over it: whoever goes there still renames. */
  holds(element: Element | null): boolean;
  /** Renaming has ended, and the button goes. */
  end(): void;
}

export interface ListHooks {
  /** The head of the first panel: whose lists these are. The manager page has one for accounts, collections another. */
  makeHead?(): HTMLElement;
  /** Makes the control for sharing a folder; nothing where that can't be done. */
  makeShareControl?(record: StackRecord, row: HTMLElement): ShareControl | undefined;
  /** Loads the menu for several chosen items. */
  loadSelectionActions?(): Promise<SelectionActions>;
  /** Opens a shortcut of the quick bar where it lies. */
  openShortcut?(stackId: number, isCurrent: () => boolean): Promise<void>;
  /** Makes an empty text document at the end of the folder that the field for new items belongs to, and opens it. */
  createTextDocument?(input: HTMLInputElement): Promise<void>;
  /** Shares drags with the lists. */
  dragPartner?: DragPartner;
  /** These are asked ahead of the lists whether a key is theirs, in this order; each answers whether it has taken it. */
  handleQuickBarKey?(event: KeyboardEvent): boolean;
  handleClipboardKey?(event: KeyboardEvent): boolean;
  handleAddHelperKey?(event: KeyboardEvent): boolean;
  /** `surface`: what has the focus. */
  handleMediaSurfaceKey?(event: KeyboardEvent, surface: Element): boolean;
  /** Whether the machine saves power, where it can tell. */
  isLowPowerMode?(): boolean;
}

export const listHooks: ListHooks = {};
