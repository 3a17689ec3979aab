/** What the bookmark form takes from those who hold one, and what it tells them. */
import type { AppFolderLinkTarget } from "../../../shared/bookmarks/index.ts";
import type { EditableField } from "../../../shared/protocol/index.ts";
import type { FolderNavigatorConfig, NavigatorLocation } from "../../folders/navigator/index.ts";
import type { LinkDetailsActionBar } from "./link-details-action-bar.ts";

/** The three longer texts of a bookmark, in the order of the screen. */
export type FieldName = "description" | "tags" | "notes";

/** What the form shows. */
export interface BookmarkTexts extends Record<FieldName, string> {
  title: string;
  url: string;
  /** The address of a picture; "" for the default icon. */
  icon: string;
}

/** Where a bookmark is to lie: the new folders are made below `parentId`, each in the one before. */
export interface EditorLocation {
  /** 0 is the root. */
  parentId: number;
  virtualFolderNames: string[];
  /** The name that stands in the field. */
  newFolderName: string;
}

/** Where the bookmark lies after a move. What is missing is as it was chosen. */
export interface AppliedLocation extends Partial<EditorLocation> {
  /** The folders as they are now. */
  locations?: readonly NavigatorLocation[];
  /** Wins over `parentId`. */
  selectedFolderId?: number;
}

export interface LocationOptions extends FolderNavigatorConfig {
  /** Further classes of the navigator. */
  className?: string;
  /** False leaves out "Cancel" and "Move": whoever saves the form saves the location with it. */
  showActions?: boolean;
  /** Another folder is chosen, or a name is being typed. */
  onInput?(location: EditorLocation, event: Event): void;
  /** Moves the bookmark. False, or a rejection, leaves the choice to be applied. */
  onChange?(location: EditorLocation): Promise<AppliedLocation | false | undefined>;
  onCommitted?(location: EditorLocation): void;
  /** The move has failed. */
  onError?(error: unknown): void;
  /** Somebody has gone back to where the bookmark lies. */
  onRevert?(location: EditorLocation): void;
}

export interface TagSuggestion {
  /** What is written into the field. */
  tag: string;
  /** What people read. */
  label: string;
  /** How many bookmarks have it. */
  count?: number;
  /** Where a suggested one comes from, in words. */
  source?: string;
}

export interface TagSuggestionAnswer {
  /** Tags of the account, the best first. */
  savedTags?: readonly TagSuggestion[];
  /** Others that would fit. */
  suggestedTags?: readonly TagSuggestion[];
}

export interface TagSuggestionOptions<Draft extends object = object> {
  /** Without it the menu only says that there are no suggestions. Nothing as the answer leaves the menu as it was. */
  request?(question: { draft: Draft }): Promise<TagSuggestionAnswer | null | undefined>;
  /** The bookmark as it is written so far. */
  getDraft?(): Draft;
}

export type ActionName = "open" | "homepage" | "share" | "reminder" | "wayback";

/** Takes the place of what a button does. */
export type ActionHandler = (event: MouseEvent, bar: LinkDetailsActionBar) => void;

export interface LinkDetailsActions extends Partial<Record<ActionName, boolean>> {
  /** The address at the beginning; the form gives its own. */
  url?: string;
  onOpen?: ActionHandler;
  onHomepage?: ActionHandler;
  onShare?: ActionHandler;
  onReminder?: ActionHandler;
  onWayback?: ActionHandler;
  /** What an address names within the application, if it does. */
  getFolderLink?(url: string): AppFolderLinkTarget | null | undefined;
  /** Opens such an address. */
  onOpenFolder?(url: string): void;
  /** False: "Open" has no id of its own, as another one stands in the page. */
  openId?: boolean;
  openInNewTab?(): boolean;
  /** Whether there is a use for reminders now. */
  wantsReminders?(): boolean;
  /** Small icons alone, for forms with other things to do first. */
  compact?: boolean;
  /** The bookmark lies in a public collection: its code is somebody else's. */
  publicCollection?: boolean;
  /** What is shared with the address. */
  getTitle?(): string;
  title?: string;
}

export interface LinkDetailsEditorOptions {
  values?: Partial<BookmarkTexts>;
  /** Only false makes a form to be read. */
  editable?: boolean;
  /** The stored bookmark and its folder. With both, an editable form saves every field by itself. */
  stackId?: number;
  parentId?: number;
  /** The names of the two fields; those of a stored bookmark unless given. */
  titleName?: string;
  urlName?: string;
  /** In the reader's language. */
  titlePlaceholder?: string;
  urlPlaceholder?: string;
  /** Shown where there is no icon. */
  fallbackIcon?: string;
  /** The owner shows the icon later. */
  deferIcon?: boolean;
  /** Icons of other sites may be fetched through the account server. */
  allowExternalIconProxy?: boolean;
  /** Makes the icon a button, for people to choose another one. */
  onChooseIcon?(event: MouseEvent): void;
  /** Fields that wait for their text. */
  loadingFields?: readonly FieldName[];
  /** Where an address leads within the application, in words; "" for any other address. */
  getDestination?(url: string): string;
  openDestination?(url: string): void;
  /** False: the place is gone. */
  canOpenDestination?(url: string): boolean;
  /** Every letter. */
  onTitleInput?(value: string, event: Event): void;
  /** Somebody has left the changed title. What the owner sets isn't told, here and below. */
  onTitleChange?(value: string, event: Event): void;
  onUrlInput?(value: string, event: Event): void;
  onFieldInput?(name: FieldName, value: string): void;
  onFieldChange?(name: FieldName, value: string, event: Event): void;
  tagSuggestions?: TagSuggestionOptions | null;
  location?: LocationOptions | null;
  /** May be set on the form's `objOptions` until its action bar is made. */
  actions?: LinkDetailsActions;
}

/** The detail of "dovenix-details-field-change". */
export interface DetailsFieldChange {
  field: EditableField;
}

declare global {
  interface HTMLElementEventMap {
    /** Somebody has edited a field of the form, and the record has the new text. Fired on the field; bubbles. */
    "dovenix-details-field-change": CustomEvent<DetailsFieldChange>;
  }
}
