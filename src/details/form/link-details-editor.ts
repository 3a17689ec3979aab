/** The one form in which a bookmark is shown, edited and made. It saves nothing: its fields do, or its owner. */
import type { TextField } from "../../core/focus/index.ts";
import type { FolderNavigatorElement, NavigatorLocation } from "../../folders/navigator/index.ts";
import type { LinkDetailsActionBar } from "./link-details-action-bar.ts";
import type { LinkDetailsFields } from "./link-details-fields.ts";
import type { BookmarkTexts, LinkDetailsEditorOptions } from "./types.ts";
import type { UrlBar } from "./url-bar.ts";

export declare class LinkDetailsEditor {
  /** `actions` may be set until the action bar is made. */
  readonly objOptions: LinkDetailsEditorOptions;
  /** Made by `appendTo`. */
  $container?: HTMLElement;
  $titleInput?: HTMLTextAreaElement;
  /** Holds `$iconImage`. A button with `onChooseIcon`. */
  $icon?: HTMLElement;
  /** Whoever shows an icon that `setIcon` can't, such as a sealed one, shows it here. */
  $iconImage?: HTMLImageElement;
  urlBar?: UrlBar;
  $urlRow?: HTMLElement;
  actionBar?: LinkDetailsActionBar;
  fields?: LinkDetailsFields;
  folderNavigator?: FolderNavigatorElement;

  /** Resolves when the form can be built. */
  static loadCss(): Promise<void>;
  constructor(options?: LinkDetailsEditorOptions);

  /** Builds the whole form, or piece by piece in the owner's order. */
  appendTo(container: Element): this;
  appendHeader(container: Element): this;
  appendActionBar(container: Element): this;
  appendUrl(container: Element): this;
  appendLocation(container: Element): this;
  appendFields(container: Element): this;

  /** Title, address, description, tags and notes: those that are there, in the order of the screen. */
  get textFields(): TextField[];
  /** Shows other texts. The callbacks aren't told. A field that saves itself has to be told by the caller. */
  setValues(values: Partial<BookmarkTexts>): this;
  setIcon(source?: string | null, fallback?: string): this;
  /** The bookmark lies in another folder now. What is typed stays, and goes on to be saved. */
  setParentId(id: number | string): this;
  /** The tree has changed, or somebody has moved the bookmark: the Folder row follows. A choice that waits for "Move" stays. */
  updateLocations(locations: readonly NavigatorLocation[], parentId?: number): this;
}
