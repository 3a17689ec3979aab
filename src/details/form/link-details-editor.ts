/**
 * The form for showing, editing and creating a bookmark. It saves nothing itself: the fields of a stored bookmark do
 * that, and the form for new bookmarks reads the texts.
 */
import "./form.css";
import { validateBookmarkField } from "../../../shared/bookmarks/index.ts";
import missingIcon from "../../assets/missing-site.svg";
import { guardTextInput, type TextField, type TextInputGuard } from "../../core/focus/index.ts";
import { q } from "../../core/q/index.ts";
import { lang } from "../../core/texts/index.ts";
import { makeElement } from "../../core/ui/index.ts";
import type { FolderNavigatorElement, NavigatorLocation } from "../../folders/navigator/index.ts";
import { proxiedIcon } from "../../lists/index.ts";
import { safeExternalResourceUrl } from "../../server/state/index.ts";
import { LinkDetailsActionBar } from "./link-details-action-bar.ts";
import { LinkDetailsFields } from "./link-details-fields.ts";
import { LocationRow } from "./location-row.ts";
import { asOneLine, preventLineBreaks } from "./one-line.ts";
import { announceEdit, bindSaver } from "./saved-field.ts";
import type { BookmarkTexts, EditorLocation, LinkDetailsEditorOptions } from "./types.ts";
import { UrlBar } from "./url-bar.ts";

const NO_TEXTS: BookmarkTexts = { title: "", url: "", description: "", tags: "", notes: "", icon: "" };

export class LinkDetailsEditor {
  /** `actions` can be set until the action bar is created. */
  readonly objOptions: LinkDetailsEditorOptions;
  /** Created by `appendTo` */
  $container: HTMLElement | undefined;
  $titleInput: HTMLTextAreaElement | undefined;
  /** Contains `$iconImage`. A button if `onChooseIcon` is set. */
  $icon: HTMLElement | undefined;
  /** For icons that `setIcon` can't show, such as encrypted ones */
  $iconImage: HTMLImageElement | undefined;
  urlBar: UrlBar | undefined;
  $urlRow: HTMLElement | undefined;
  actionBar: LinkDetailsActionBar | undefined;
  fields: LinkDetailsFields | undefined;
  readonly #values: BookmarkTexts;
  readonly #isEditable: boolean;
  #titleGuard: TextInputGuard | undefined;
  #location: LocationRow | undefined;
  #iconSource: string | undefined;

  /** Resolves when a form can be built. Its styles are loaded with this module. */
  static async loadCss(): Promise<void> {}

  constructor(options: LinkDetailsEditorOptions = {}) {
    this.objOptions = options;
    this.#values = { ...NO_TEXTS, ...options.values };
    this.#isEditable = options.editable !== false;
  }

  get folderNavigator(): FolderNavigatorElement | undefined {
    return this.#location?.navigator;
  }

  /** Title, address, description, tags and notes, if they exist, in displayed order */
  get textFields(): TextField[] {
    const { $titleInput, fields, urlBar } = this;
    return [$titleInput, urlBar?.$input, ...(fields?.inputs ?? [])].filter((field) => field !== undefined);
  }

  /** Builds the whole form. For a different order, append its parts separately. */
  appendTo(container: Element): this {
    this.$container = makeElement("div", "linkDetails");
    container.append(this.$container);
    return this.appendHeader(this.$container)
      .appendActionBar(this.$container)
      .appendUrl(this.$container)
      .appendLocation(this.$container)
      .appendFields(this.$container);
  }

  appendHeader(container: Element): this {
    const header = makeElement("div", "linkDetailsHeader");
    const block = makeElement("div", "linkDetailsTitleBlock");
    this.$icon = this.#makeIcon();
    this.$titleInput = this.#makeTitle();
    block.append(this.$titleInput);
    header.append(this.$icon, block);
    container.append(header);
    if (!this.objOptions.deferIcon) this.setIcon(this.#values.icon);
    return this;
  }

  appendActionBar(container: Element): this {
    this.actionBar = new LinkDetailsActionBar({ ...this.objOptions.actions, url: this.#values.url });
    container.append(this.actionBar.$root);
    return this;
  }

  appendUrl(container: Element): this {
    const { objOptions: options } = this;
    const { onUrlInput, parentId, stackId, urlName = "value", urlPlaceholder } = options;
    const bar = new UrlBar({
      ...options,
      url: this.#values.url,
      editable: this.#isEditable,
      name: urlName,
      ...(urlPlaceholder && { placeholder: urlPlaceholder }),
    });
    const input = bar.$input;
    if (this.#isEditable) bindSaver(input, stackId, parentId);
    input.addEventListener("input", (event) => {
      // The buttons use the typed address, whether it is saved or not.
      this.actionBar?.refresh(input.value);
      onUrlInput?.(input.value, event);
      announceEdit(input, "value");
    });
    const row = makeElement("div", "linkDetailsRow");
    const label = makeElement("span", "label", lang("[[Address =dtaddr]]"));
    label.addEventListener("click", () => input.focus());
    row.append(label, bar.$container);
    container.append(row);
    this.urlBar = bar;
    this.$urlRow = row;
    return this;
  }

  /** Does nothing if the form has no folder field. */
  appendLocation(container: Element): this {
    const { location } = this.objOptions;
    if (!location || this.#location) return this;
    this.#location = new LocationRow(location, this.#isEditable);
    container.append(this.#location.element);
    return this;
  }

  appendFields(container: Element): this {
    this.fields = new LinkDetailsFields({ ...this.objOptions, values: this.#values }).appendTo(container);
    return this;
  }

  /** Shows other texts without calling the callbacks. If a field saves itself, the caller has to notify it. */
  setValues(values: Partial<BookmarkTexts>): this {
    Object.assign(this.#values, values);
    const { icon, title, url } = values;
    if (title !== undefined && this.$titleInput) {
      const text = asOneLine(title);
      if (this.$titleInput.value !== text) this.$titleInput.value = text;
      this.#titleGuard?.sync();
    }
    if (url !== undefined) {
      this.urlBar?.setUrl(url);
      this.actionBar?.refresh(url);
    }
    this.fields?.setValues(values);
    if (icon !== undefined) this.setIcon(icon);
    return this;
  }

  /** Shows an icon by its address, or the default icon if it can't be loaded. */
  setIcon(source: string | null | undefined, fallback: string = this.objOptions.fallbackIcon || missingIcon): this {
    const image = this.$iconImage;
    const wanted = source || fallback;
    if (!image || wanted === this.#iconSource) return this;
    this.#iconSource = wanted;
    const show = (address: string) => {
      if (this.#iconSource === wanted) image.src = address || missingIcon;
    };
    const options = { allowProxy: this.objOptions.allowExternalIconProxy === true, proxy: proxiedIcon };
    const address = safeExternalResourceUrl(wanted, options);
    if (typeof address === "string") show(address);
    else {
      show("");
      address.then(show, (error) => console.warn("An icon could not be fetched.", error));
    }
    this.$icon?.classList.remove("loading");
    return this;
  }

  /** The bookmark was moved to another folder. Unsaved text is kept and will be saved. */
  setParentId(id: number | string): this {
    const parentId = Number(id) || 0;
    this.objOptions.parentId = parentId;
    for (const field of this.textFields) field.setAttribute("parent_id", String(parentId));
    return this;
  }

  /**
   * The tree has changed, or the bookmark was moved: updates the folder's row. A selection that hasn't been confirmed
   * stays.
   */
  updateLocations(locations: readonly NavigatorLocation[], parentId?: number): this {
    this.#location?.update(locations, parentId);
    return this;
  }

  /** Selects another folder without moving, which is the remaining step after a move that has partly failed. */
  chooseLocation(location: Partial<EditorLocation>): this {
    this.#location?.choose(location);
    return this;
  }

  /** Closes open menus. Call this before the form is removed. */
  destroy(): void {
    this.actionBar?.destroy(this.actionBar.$root);
    this.fields?.destroy();
  }

  #makeIcon(): HTMLElement {
    const { onChooseIcon } = this.objOptions;
    const isButton = this.#isEditable && onChooseIcon !== undefined;
    const icon = makeElement(isButton ? "button" : "span", "linkDetailsIcon");
    const image = makeElement("img");
    image.alt = "";
    // Until then, the browser would draw a frame around an empty image.
    image.addEventListener("load", () => icon.classList.add("hasIcon"));
    image.addEventListener("error", () => {
      if (image.getAttribute("src") !== missingIcon) image.src = missingIcon;
    });
    icon.append(image);
    this.$iconImage = image;
    if (icon instanceof HTMLButtonElement) {
      icon.type = "button";
      icon.classList.add("basic-tooltip");
      icon.dataset["title"] = icon.ariaLabel = lang("[[Choose an icon =dticon]]");
      q(icon).captureFocus();
      icon.addEventListener("click", (event) => onChooseIcon!(event));
    }
    return icon;
  }

  #makeTitle(): HTMLTextAreaElement {
    const { onTitleChange, onTitleInput, parentId, stackId, titleName = "nickname" } = this.objOptions;
    const { titlePlaceholder = lang("[[Title =dttitl]]") } = this.objOptions;
    const title = makeElement("textarea", "linkDetailsTitle input_nickname required");
    title.name = titleName;
    title.autocomplete = "off";
    title.rows = 1;
    title.placeholder = titlePlaceholder;
    title.ariaLabel = lang("[[Title =dttitl]]");
    title.value = asOneLine(this.#values.title);
    preventLineBreaks(title);
    this.#titleGuard = guardTextInput(title, (text) => !validateBookmarkField("nickname", text));
    q(title).captureFocus().textarea();
    if (this.#isEditable) bindSaver(title, stackId, parentId);
    else title.readOnly = true;
    title.addEventListener("input", (event) => {
      onTitleInput?.(title.value, event);
      announceEdit(title, "nickname");
    });
    title.addEventListener("change", (event) => onTitleChange?.(title.value, event));
    return title;
  }
}
