/**
 * What the lists ask of subsystems that a page can do without. What is undefined here isn't there, and nothing in the page
 * leads to it; everything else answers as if its subsystem had nothing to say. A subsystem puts its own operations in place
 * when it is loaded.
 */
import type { StackRecord } from "../../shared/bookmarks/index.ts";
import { account } from "./account.ts";

/** Shows a link's details in a panel. */
export interface DetailsView {
  /** The link that is shown. */
  readonly objMenuStack?: StackRecord;
  /** Builds the view in a panel's body. Resolves with false when the panel was given up meanwhile. */
  open(body: HTMLElement, record: StackRecord, options: { mediaAutoplay: boolean; inPlace: boolean }): Promise<boolean>;
  /** Shows what was built. `inPlace`: somebody else's element holds the panel. */
  show(options: { inPlace: boolean; instant: boolean }): void;
  /** Follows a change of the link that is shown. */
  refresh(record: StackRecord): Promise<void>;
  reloadIcon(record: StackRecord): Promise<void>;
}

/** Edits text documents in panels. */
export interface TextDocuments {
  /** Loads what a document's panel needs before it comes in. */
  prepare(): Promise<void>;
  mount(body: HTMLElement, record: StackRecord): Promise<DocumentHandle>;
  /** Fills the window with the document that the page's address names. */
  expandFromHash(stackId: number): void;
}

export interface DocumentHandle {
  focusHeadline?(): void;
}

/** The menu for several chosen items. */
export interface SelectionActions {
  /** The live selection: item id → record. */
  selection: ReadonlyMap<number, StackRecord>;
  /** The menu has gone by itself; the next one needs a new container. */
  readonly isClosed: boolean;
  mount(container: HTMLElement): void;
  /** Shows the menu, or how many items are chosen by now. */
  add(): void;
  close(): void;
  remove(): void;
}

export const neighbours = {
  details: undefined as DetailsView | undefined,
  documents: undefined as TextDocuments | undefined,
  /** Loads the menu for several chosen items. */
  loadSelectionActions: undefined as (() => Promise<SelectionActions>) | undefined,
  /** Opens the menu that sorts a folder, at its button. */
  openSortMenu: undefined as ((button: HTMLElement) => Promise<void>) | undefined,
  /** Adds to a field for new items what else can be made there. */
  installCreationMenu(_input: HTMLInputElement): void {},
  /** The head of the first panel: whose lists these are. */
  makeAccountBox(): HTMLElement {
    const box = document.createElement("div");
    box.id = "accountBox";
    const name = document.createElement("span");
    name.className = "accountName";
    name.translate = false;
    name.textContent = account.name;
    box.append(name);
    return box;
  },
  /** New panels take the look that the user has given to lists. */
  applyListLook(): void {},
  siteData: {
    /** There are rows whose links may lack something. */
    wake(): void {},
  },
  search: {
    /** Somebody opens an item in the lists. */
    beforeOpening(): void {},
    /** Shows the lists again, and empties the search field. */
    close(): void {},
  },
  quickBar: {
    async openShortcut(_stackId: number, _isCurrent: () => boolean): Promise<void> {},
  },
  encryption: {
    /** The picture behind a sealed icon; nothing without the item's key. */
    async openIcon(_text: string, _record: StackRecord): Promise<Uint8Array<ArrayBuffer> | undefined> {
      return undefined;
    },
  },
};
