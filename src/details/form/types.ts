/** The interface between the bookmark form and its owners */
import type { AppFolderLinkTarget } from "../../../shared/bookmarks/index.ts";
import type { EditableField } from "../../../shared/protocol/index.ts";
import type { FolderNavigatorConfig, NavigatorLocation } from "../../folders/navigator/index.ts";
import type { LinkDetailsActionBar } from "./link-details-action-bar.ts";

/** The three longer texts of a bookmark, in displayed order */
export type FieldName = "description" | "tags" | "notes";

/** The data that the form shows */
export interface BookmarkTexts extends Record<FieldName, string> {
  title: string;
  url: string;
  /** The address of a picture; "" for the default icon */
  icon: string;
}

/** The location chosen for a bookmark. New folders are created below `parentId`, each inside the previous one. */
export interface EditorLocation {
  /** 0 is the root. */
  parentId: number;
  virtualFolderNames: string[];
  /** The name typed in the field */
  newFolderName: string;
}

/** The location of the bookmark after a move. Missing values are as selected. */
export interface AppliedLocation extends Partial<EditorLocation> {
  /** The current folders */
  locations?: readonly NavigatorLocation[];
  /** Overrides `parentId`. */
  selectedFolderId?: number;
}

export interface LocationOptions extends FolderNavigatorConfig {
  /** Additional classes for the navigator */
  className?: string;
  /** False omits "Cancel" and "Move", because the location is saved with the form. */
  showActions?: boolean;
  /** Called when another folder is selected or a name is being typed. */
  onInput?(location: EditorLocation, event: Event): void;
  /** Moves the bookmark. If it resolves with false or rejects, the selection still has to be confirmed. */
  onChange?(location: EditorLocation): Promise<AppliedLocation | false | undefined>;
  onCommitted?(location: EditorLocation): void;
  /** Called when the move has failed. */
  onError?(error: unknown): void;
  /** Called when the user has returned to the current location. */
  onRevert?(location: EditorLocation): void;
}

export interface TagSuggestion {
  /** The text to add to the field */
  tag: string;
  /** The displayed text */
  label: string;
  /** The number of bookmarks with this tag */
  count?: number;
  /** The displayed origin of a suggested tag */
  source?: string;
}

export interface TagSuggestionAnswer {
  /** Tags of the account, best match first */
  savedTags?: readonly TagSuggestion[];
  /** Other suggestions */
  suggestedTags?: readonly TagSuggestion[];
}

export interface TagSuggestionOptions<Draft extends object = object> {
  /**
   * Requests suggestions. Without it, the menu only says that there are none. null or undefined leaves the menu
   * unchanged.
   */
  request?(question: { draft: Draft }): Promise<TagSuggestionAnswer | null | undefined>;
  /** The bookmark as currently edited */
  getDraft?(): Draft;
}

export type ActionName = "open" | "homepage" | "share" | "reminder" | "wayback";

/** Replaces the default action of a button. */
export type ActionHandler = (event: MouseEvent, bar: LinkDetailsActionBar) => void;

export interface LinkDetailsActions extends Partial<Record<ActionName, boolean>> {
  /** The initial address. The form passes its own. */
  url?: string;
  onOpen?: ActionHandler;
  onHomepage?: ActionHandler;
  onShare?: ActionHandler;
  onReminder?: ActionHandler;
  onWayback?: ActionHandler;
  /** The target of an address within the application, if it is one */
  getFolderLink?(url: string): AppFolderLinkTarget | null | undefined;
  /** Opens such an address. */
  onOpenFolder?(url: string): void;
  /** If false, "Open" has no id, because there is already another one in the page. */
  openId?: boolean;
  openInNewTab?(): boolean;
  /** Whether reminders are currently available */
  wantsReminders?(): boolean;
  /** Shows only small icons, for forms with other main actions. */
  compact?: boolean;
  /** The bookmark belongs to a public collection, so code in its address comes from another user. */
  publicCollection?: boolean;
  /** The title to share with the address */
  getTitle?(): string;
  title?: string;
}

export interface LinkDetailsEditorOptions {
  values?: Partial<BookmarkTexts>;
  /** If false, the form is read-only. */
  editable?: boolean;
  /** The stored bookmark and its folder. If both are set, every field of an editable form saves itself. */
  stackId?: number;
  parentId?: number;
  /** The names of the two fields; by default, those of a stored bookmark */
  titleName?: string;
  urlName?: string;
  /** In the user's language */
  titlePlaceholder?: string;
  urlPlaceholder?: string;
  /** Shown if there is no icon */
  fallbackIcon?: string;
  /** The owner will set the icon later. */
  deferIcon?: boolean;
  /** Icons from other sites may be loaded through the account server. */
  allowExternalIconProxy?: boolean;
  /** Makes the icon a button for choosing another one. */
  onChooseIcon?(event: MouseEvent): void;
  /** Fields whose texts are still being loaded */
  loadingFields?: readonly FieldName[];
  /** Describes the target of an address within the application; "" for all other addresses. */
  getDestination?(url: string): string;
  openDestination?(url: string): void;
  /** False if the target no longer exists */
  canOpenDestination?(url: string): boolean;
  /** Called for every change. */
  onTitleInput?(value: string, event: Event): void;
  /**
   * Called when the user leaves the field after changing the title. Not called if the owner sets the value, here and
   * below.
   */
  onTitleChange?(value: string, event: Event): void;
  onUrlInput?(value: string, event: Event): void;
  onFieldInput?(name: FieldName, value: string): void;
  onFieldChange?(name: FieldName, value: string, event: Event): void;
  tagSuggestions?: TagSuggestionOptions | null;
  location?: LocationOptions | null;
  /** Can be set in the form's `objOptions` until its action bar is created. */
  actions?: LinkDetailsActions;
}

/** The detail of "dovenix-details-field-change" */
export interface DetailsFieldChange {
  field: EditableField;
}

declare global {
  interface HTMLElementEventMap {
    /** The user has edited a field of the form, and the record has the new text. Dispatched on the field; bubbles. */
    "dovenix-details-field-change": CustomEvent<DetailsFieldChange>;
  }
}
