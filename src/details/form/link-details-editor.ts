/**
 * The one form in which a bookmark is shown, edited and made. It saves nothing: the fields of a stored bookmark do that themselves,
 * and whoever holds the form of a new one reads along.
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
import { asOneLine, keepOneLine } from "./one-line.ts";
import { bindSaver, tellEdit } from "./saved-field.ts";
import type { BookmarkTexts, EditorLocation, LinkDetailsEditorOptions } from "./types.ts";
import { UrlBar } from "./url-bar.ts";

const NO_TEXTS: BookmarkTexts = { title: "", url: "", description: "", tags: "", notes: "", icon: "" };

export class LinkDetailsEditor {
  /** `actions` may be set until the action bar is made. */
  readonly objOptions: LinkDetailsEditorOptions;
  /** Made by `appendTo`. */
  $container: HTMLElement | undefined;
  $titleInput: HTMLTextAreaElement | undefined;
  /** Holds `$iconImage`. A button with `onChooseIcon`. */
  $icon: HTMLElement | undefined;
  /** Whoever shows an icon that `setIcon` can't, such as a sealed one, shows it here. */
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

  /** Resolves when a form can be built: its styles come with this module. */
  static async loadCss(): Promise<void> {}

  constructor(options: LinkDetailsEditorOptions = {}) {
    this.objOptions = options;
    this.#values = { ...NO_TEXTS, ...options.values };
    this.#isEditable = options.editable !== false;
  }

  get folderNavigator(): FolderNavigatorElement | undefined {
    return this.#location?.navigator;
  }

  /** Title, address, description, tags and notes: those that are there, in the order of the screen. */
  get textFields(): TextField[] {
    const { $titleInput, fields, urlBar } = this;
    const longer = fields ? [fields.input("description"), fields.input("tags"), fields.input("notes")] : [];
    return [$titleInput, urlBar?.$input, ...longer].filter((field) => field !== undefined);
  }

  /** Builds the whole form. Whoever wants another order appends its pieces. */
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
      // The buttons lead to what is written, whether it is saved or not.
      this.actionBar?.refresh(input.value);
      onUrlInput?.(input.value, event);
      tellEdit(input, "value");
    });
    const row = makeElement("div", "linkDetailsRow");
    row.append(makeElement("span", "label", lang("[[Address =dtaddr]]")), bar.$container);
    container.append(row);
    this.urlBar = bar;
    this.$urlRow = row;
    return this;
  }

  /** Does nothing for a form without a folder to choose. */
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

  /** Shows other texts. The callbacks aren't told. A field that saves itself has to be told by the caller. */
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

  /** Shows an icon by its address; the one for a site without an icon when that can't be loaded. */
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

  /** The bookmark lies in another folder now. What is typed stays, and goes on to be saved. */
  setParentId(id: number | string): this {
    const parentId = Number(id) || 0;
    this.objOptions.parentId = parentId;
    for (const field of this.textFields) field.setAttribute("parent_id", String(parentId));
    return this;
  }

  /** The tree has changed, or somebody has moved the bookmark: the folder's row follows. A choice that waits for "Move" stays. */
  updateLocations(locations: readonly NavigatorLocation[], parentId?: number): this {
    this.#location?.update(locations, parentId);
    return this;
  }

  /** Shows another folder, which waits for "Move": what is left to do of a move that has failed half-way. */
  chooseLocation(location: Partial<EditorLocation>): this {
    this.#location?.choose(location);
    return this;
  }

  /** Closes what hangs open, before the form goes. */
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
    // Until then the browser would draw a frame around nothing.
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
    keepOneLine(title);
    this.#titleGuard = guardTextInput(title, (text) => !validateBookmarkField("nickname", text));
    q(title).captureFocus().textarea();
    if (this.#isEditable) bindSaver(title, stackId, parentId);
    else title.readOnly = true;
    title.addEventListener("input", (event) => {
      onTitleInput?.(title.value, event);
      tellEdit(title, "nickname");
    });
    title.addEventListener("change", (event) => onTitleChange?.(title.value, event));
    return title;
  }
}
