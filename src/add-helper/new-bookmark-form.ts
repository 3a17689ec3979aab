/**
 * The form for new bookmarks, from opening to closing. The first page asks only for the address; the second shows the
 * whole bookmark, with data from its web page. Everything the user enters is a draft, which is kept until it is saved
 * or cleared.
 */
import { parseTypedUrl } from "../../shared/bookmarks/index.ts";
import type { PageDetails } from "../../shared/protocol/index.ts";
import { guardTextInput } from "../core/focus/index.ts";
import { q } from "../core/q/index.ts";
import { lang } from "../core/texts/index.ts";
import { makeElement, onBackdropClick, Press } from "../core/ui/index.ts";
import { detailsHooks, type EditorLocation, LinkDetailsEditor } from "../details/form/index.ts";
import { folderLocations, followActionSettings, openLinksInNewTab, wantsReminders } from "../details/view/index.ts";
import type { FolderChange } from "../folders/navigator/index.ts";
import { navigatorHooks } from "../folders/navigator/index.ts";
import { account, canServerReadPages, STORE_DELAY } from "../server/state/index.ts";
import {
  type CustomizableDraftField,
  type FolderLocation,
  type FolderRecommendationDraft,
  type FolderRecommendationRequest,
  recommendationDraftSignature,
  sanitizeDraft,
  titleFromUrl,
} from "../suggestions/index.ts";
import { addHelperHooks } from "./add-helper-hooks.ts";
import { applyChosenReminder, closeReminderPanel, isReminderPanelOpen, reminderAction } from "./draft-reminder.ts";
import { hasContent, locateDraft, previewUrl, validDraftUrl } from "./draft-rules.ts";
import type { DraftStore } from "./draft-store.ts";
import { keepCaret } from "./keep-caret.ts";
import { PagePreview } from "./page-preview.ts";
import { makePanel } from "./panel.ts";

const INVALID = "invalid";
/** In milliseconds. A click so soon after the form has shrunk was meant for a button that was there before. */
const AIMING_TIME = 500;

export interface FormOptions {
  draft: FolderRecommendationDraft;
  /** The folders above the chosen one. `followFolders` adds the others. */
  locations: readonly FolderLocation[];
  /** The folder that is chosen at first */
  defaultParentId: number;
  store: DraftStore;
  page: FormPage;
  /** Number of suggested folders */
  limit: 2 | 4;
  /** Whether the account and the page are still the same */
  isCurrent(): boolean;
  onSubmit(): void;
  onClose(): void;
}

export type FormPage = "address" | "link-details";

/** Title of a bookmark with code that has no name yet */
export const scriptTitle = () => lang("[[JavaScript bookmark =40f574]]");

export class NewBookmarkForm {
  draft: FolderRecommendationDraft;
  readonly panel = makePanel();
  readonly editor: LinkDetailsEditor;
  readonly #options: FormOptions;
  readonly #preview: PagePreview;
  /** The texts of a web page move the buttons below them. */
  readonly #press = new Press();
  readonly #ended = new AbortController();
  #page: FormPage;
  #timer: number | undefined;
  /** Identifies the last request for folder suggestions; "" if there was none */
  #signature = "";
  /** Texts that were changed since the last request */
  readonly #edited = new Set<CustomizableDraftField>();

  constructor(options: FormOptions) {
    this.#options = options;
    this.draft = options.draft;
    this.#page = options.page;
    this.#preview = new PagePreview({
      onPause: () => this.completeAddress(),
      onEnd: (address, page) => this.#press.whenOver(() => this.#applyPage(address, page)),
    });
    this.editor = this.#makeEditor();
    this.#bind();
    if (this.#page === "address") this.#preview.queue(previewUrl(this.draft.url));
    this.render();
  }

  /** Aborts when the form closes. */
  get signal(): AbortSignal {
    return this.#ended.signal;
  }

  get isCurrent(): boolean {
    return !this.signal.aborted && this.#options.isCurrent();
  }

  get page(): FormPage {
    return this.#page;
  }

  get #urlInput(): HTMLInputElement {
    return this.editor.urlBar!.$input;
  }

  focus(): void {
    q(this.#urlInput).smartFocus({ preventScroll: true });
  }

  /** Selects the address, so that typing or pasting replaces it. */
  selectAddress(): void {
    this.#urlInput.select();
  }

  /** Stores the draft now, or removes it if it contains nothing worth keeping. */
  persist(): Promise<boolean> {
    clearTimeout(this.#timer);
    if (!this.isCurrent) return Promise.resolve(false);
    const { defaultParentId, store } = this.#options;
    return hasContent(this.draft, defaultParentId) ? store.save(sanitizeDraft(this.draft)) : store.remove();
  }

  /** Goes to the second page if the address can be saved. */
  enterDetails(): boolean {
    this.completeAddress();
    const isValid = validDraftUrl(this.draft.url) !== "";
    this.#markAddress(!isValid);
    if (!isValid) return false;
    this.#preview.queue(previewUrl(this.draft.url));
    this.#page = "link-details";
    this.render();
    return true;
  }

  /** Clears the form and deletes the draft. */
  clear(): void {
    const { defaultParentId, store } = this.#options;
    clearTimeout(this.#timer);
    this.#preview.cancel();
    this.#edited.clear();
    this.#closePanels();
    this.draft = sanitizeDraft({ parentId: defaultParentId });
    this.#page = "address";
    this.#signature = "";
    this.#markAddress(false);
    this.showError("");
    this.editor.chooseLocation({ parentId: defaultParentId });
    // The navigator has been reset to the few folders that the form was opened with.
    this.followFolders();
    this.render();
    this.focus();
    void store.remove();
  }

  /** Called when the account's folders have changed. The chosen folder stays selected unless it was deleted. */
  followFolders(): void {
    this.editor.folderNavigator!.updateLocations(folderLocations());
  }

  showError(text: string): void {
    this.panel.error.textContent = text;
    this.editor.$titleInput!.classList.remove(INVALID);
  }

  showMissingTitle(): void {
    this.showError(lang("[[Enter a title. =9c0e64]]"));
    const title = this.editor.$titleInput!;
    title.classList.add(INVALID);
    title.focus();
  }

  /** Shows the draft. The field that is being edited keeps its caret. */
  render(): void {
    const { draft, editor, panel } = this;
    const { description, notes, tags, title, url } = draft;
    if (panel.root.dataset["page"] !== this.#page) {
      panel.root.dataset["page"] = this.#page;
      panel.more.textContent =
        this.#page === "link-details" ? lang("[[Title, folder, tags and notes follow. =ahmore]]") : "";
    }
    this.#show({ title, url, description, tags, notes });
    if (this.#page === "link-details") editor.setIcon(this.#iconSource());
    editor.actionBar!.refresh(validDraftUrl(url));
    this.#renderClear();
    this.#renderPlace();
    editor.actionBar!.setReminderSelected(draft.reminder !== null);
    this.#suggestFolders();
  }

  /** Ends everything the form has started. Its elements may stay in the page to fade out. */
  end(): void {
    clearTimeout(this.#timer);
    this.#preview.cancel();
    this.#closePanels();
    this.editor.destroy();
    this.#ended.abort();
    this.#press.end();
  }

  #makeEditor(): LinkDetailsEditor {
    const { draft, panel } = this;
    const { description, newFolderName, notes, parentId, tags, title, url, virtualFolderNames } = draft;
    const { suggestTags } = detailsHooks;
    const editor = new LinkDetailsEditor({
      editable: true,
      allowExternalIconProxy: canServerReadPages(),
      titleName: "title",
      urlName: "url",
      urlPlaceholder: lang("[[Paste or type an address =ahaddr]]"),
      values: { title, url, description, tags, notes },
      onTitleInput: (text) => this.#setField("title", text),
      onTitleChange: () => this.#commitField("title"),
      onUrlInput: (text) => this.#updateUrl(text),
      onFieldInput: (name, text) => this.#setField(name, text),
      onFieldChange: (name) => this.#commitField(name),
      tagSuggestions: suggestTags ? { request: suggestTags, getDraft: () => ({ ...this.draft }) } : null,
      location: {
        locations: this.#options.locations,
        rootLabel: lang("[[Home =d6a10b]]"),
        selectedFolderId: parentId,
        virtualFolderNames,
        newFolderName,
        showActions: false,
        onInput: (location, event) => this.#applyLocation(location, event as CustomEvent<FolderChange>),
      },
      actions: {
        compact: true,
        openId: false,
        openInNewTab: openLinksInNewTab,
        reminder: addHelperHooks.loadReminderPanel !== undefined,
        wantsReminders,
        onReminder: reminderAction(this),
        getTitle: () => this.draft.title,
      },
    });
    editor
      .appendUrl(panel.details)
      .appendHeader(panel.details)
      .appendActionBar(panel.details)
      .appendLocation(panel.details)
      .appendFields(panel.details);
    editor.$urlRow!.classList.add("add-helper-address");
    editor.urlBar!.$container.append(panel.next);
    if (canSuggest()) editor.folderNavigator!.before(makePlaceholder(this.#options.limit));
    return editor;
  }

  #bind(): void {
    const { clear, close, form, later, next, root } = this.panel;
    const { onClose, onSubmit } = this.#options;
    const { signal } = this;
    const input = this.#urlInput;
    followActionSettings(this.editor.actionBar!, signal);
    root.addEventListener("pointerdown", (event) => this.#press.follow(event), { capture: true, signal });
    input.addEventListener("change", () => this.completeAddress(), { signal });
    input.addEventListener("keydown", (event) => {
      if (event.key === "Backspace") event.stopPropagation();
      if (event.key !== "Enter" || event.defaultPrevented || event.isComposing) return;
      event.preventDefault();
      event.stopPropagation();
      // Holding Enter must not save the form before the user has seen it.
      if (!event.repeat) onSubmit();
    });
    form.addEventListener("submit", (event) => {
      event.preventDefault();
      onSubmit();
    });
    next.addEventListener("click", () => {
      this.enterDetails();
      this.focus();
    });
    clear.addEventListener("click", () => this.clear());
    for (const button of [close, later]) button.addEventListener("click", onClose);
    this.#closeOnBackdrop();
    window.addEventListener("pagehide", () => void this.persist(), { signal });
    window.addEventListener("dovenix-before-route-change", () => void this.persist(), { signal });
    const stop = addHelperHooks.folderIndex?.subscribe(() => {
      this.#signature = "";
      this.#suggestFolders();
    });
    if (stop) signal.addEventListener("abort", stop);
  }

  #closeOnBackdrop(): void {
    const { frame, root } = this.panel;
    let height = 0;
    let shrunk = Number.NEGATIVE_INFINITY;
    const sizes = new ResizeObserver(() => {
      const { offsetHeight } = frame;
      if (offsetHeight < height) shrunk = performance.now();
      height = offsetHeight;
    });
    sizes.observe(frame);
    this.signal.addEventListener("abort", () => sizes.disconnect());
    onBackdropClick(root, () => performance.now() - shrunk > AIMING_TIME && this.#options.onClose());
  }

  #persistSoon(): void {
    clearTimeout(this.#timer);
    this.#timer = window.setTimeout(() => void this.persist(), STORE_DELAY);
  }

  /** Stores a text that the user has written, which data from the web page no longer replaces. */
  #setField(name: CustomizableDraftField, text: string): void {
    const { draft } = this;
    draft[name] = text;
    if (!draft.customizedFields.includes(name)) draft.customizedFields.push(name);
    draft.updatedAt = Date.now();
    if (name === "title") this.showError("");
    this.#edited.add(name);
    this.#persistSoon();
    this.#renderClear();
  }

  #commitField(name: CustomizableDraftField): void {
    void this.persist();
    if (this.#edited.delete(name) && name !== "notes") this.#suggestFolders();
  }

  #updateUrl(text: string): void {
    const { draft } = this;
    const isOwn = (name: CustomizableDraftField) => draft.customizedFields.includes(name);
    Object.assign(draft, { url: text, protocolOmitted: false, icon: "", keywords: "", pageWords: [] });
    if (!isOwn("description")) draft.description = "";
    if (!isOwn("title")) draft.title = titleFromUrl(text, scriptTitle());
    draft.updatedAt = Date.now();
    this.#markAddress(false);
    const { description, title } = draft;
    this.#show({ title, description });
    this.editor.setIcon("");
    this.#persistSoon();
    this.#renderClear();
    this.#preview.queue(previewUrl(text));
    this.#renderPlace();
  }

  /** Shows the address as it will be saved, so that it is clear where "example.org" leads. */
  completeAddress(): void {
    const { draft } = this;
    const { protocolOmitted, value } = parseTypedUrl(draft.url.trim());
    const isComposing = guardTextInput(this.#urlInput, () => true).composing;
    if (isComposing || value === draft.url || !validDraftUrl(value)) return;
    Object.assign(draft, { url: value, protocolOmitted, updatedAt: Date.now() });
    this.#show({ url: value });
    this.#persistSoon();
    this.#renderClear();
  }

  #markAddress(isInvalid: boolean): void {
    this.#urlInput.classList.toggle(INVALID, isInvalid);
    this.#urlInput.ariaInvalid = isInvalid ? "true" : null;
    // On the first page, the reason is only told to screen readers.
    if (this.#page === "address") {
      this.panel.more.textContent = isInvalid ? lang("[[Enter an address that can be opened. =ahnoad]]") : "";
    }
  }

  #applyPage(address: string, page: PageDetails | null): void {
    const { draft } = this;
    if (!this.isCurrent || previewUrl(draft.url) !== address) return;
    if (page) {
      const { customizedFields } = draft;
      if (!customizedFields.includes("title")) draft.title = page.title || draft.title;
      if (!customizedFields.includes("description")) draft.description = page.description;
      const { icon, keywords, wordcloud } = page;
      Object.assign(draft, { icon, keywords, pageWords: wordcloud.split(" ").filter(Boolean), updatedAt: Date.now() });
      this.#page = "link-details";
      void this.persist();
    }
    this.render();
  }

  /** Called when another folder was chosen, or a new one is being named. */
  #applyLocation(
    { newFolderName, parentId, virtualFolderNames }: EditorLocation,
    event: CustomEvent<FolderChange>,
  ): void {
    const { draft } = this;
    if (!folderLocations().some(({ id }) => id === parentId)) return;
    if (event.detail.recommendedPathSelected) draft.folderRecommendationsDismissed = true;
    Object.assign(draft, {
      parentId,
      virtualFolderNames,
      newFolderName,
      newFolderCategoryId: "",
      updatedAt: Date.now(),
    });
    void this.persist();
    this.#renderClear();
    this.#renderPlace();
    this.#suggestFolders();
  }

  #show(texts: Parameters<LinkDetailsEditor["setValues"]>[0]): void {
    const field = this.editor.textFields.find((each) => each === document.activeElement);
    const write = () => void this.editor.setValues(texts);
    if (field) keepCaret(field, write);
    else write();
  }

  #renderClear(): void {
    this.panel.clear.hidden = !hasContent(this.draft, this.#options.defaultParentId);
  }

  /** Colors the line between the icon and the folder. */
  #renderPlace(): void {
    const { folderRecommendationsDismissed, parentId } = this.draft;
    const row = this.editor.folderNavigator!.closest<HTMLElement>(".linkDetailsLocation")!;
    row.dataset["folderId"] = String(parentId);
    const placeholder = row.querySelector<HTMLElement>(".add-helper-suggestions");
    if (!placeholder) return;
    placeholder.hidden = folderRecommendationsDismissed || !validDraftUrl(this.draft.url);
    placeholder.classList.toggle("loading", this.#preview.isPending);
  }

  #iconSource(): string {
    const { icon, url } = this.draft;
    const address = previewUrl(url);
    // While the web page is being read, its icon is still loading.
    return icon || (address && !this.#preview.isPending ? new URL("/favicon.ico", address).href : "");
  }

  /** Requests folder suggestions, unless the question is the same as last time. */
  #suggestFolders(): void {
    const isWanted = this.#page === "link-details" && !this.#preview.isPending && validDraftUrl(this.draft.url) !== "";
    const request = isWanted ? this.#question() : null;
    const signature = request ? recommendationDraftSignature(request.draft) : "";
    if (signature === this.#signature) return;
    this.#signature = signature;
    this.editor.folderNavigator!.setRecommendationOptions(request);
  }

  #question(): FolderRecommendationRequest | null {
    if (!canSuggest()) return null;
    const { draft } = this;
    const recommender = addHelperHooks.folderIndex?.createRequestHandler();
    return {
      draft: locateDraft(draft, folderLocations()),
      currentFolderId: draft.parentId,
      rootLabel: "Home",
      limit: this.#options.limit,
      suppressExistingFolders: draft.folderRecommendationsDismissed,
      ...(recommender ? { recommender } : { stacksByParent: account.stack }),
    };
  }

  setReminder(reminder: FolderRecommendationDraft["reminder"]): void {
    Object.assign(this.draft, { reminder, updatedAt: Date.now() });
    void this.persist();
    this.#renderClear();
  }

  /** Applies a choice that hasn't been confirmed yet, such as an open reminder, and the texts that were waiting. */
  settle(): void {
    this.editor.folderNavigator!.settle();
    this.#press.end();
    applyChosenReminder(this);
  }

  /**
   * Keeps the texts as they are, even if the data of the web page arrives later. Returns a function that reads the page
   * after all, if it was still being read.
   */
  stopPreview(): () => void {
    const { isPending } = this.#preview;
    this.#preview.cancel();
    return () => {
      if (isPending) this.#preview.queue(previewUrl(this.draft.url));
    };
  }

  /** Whether a panel is open that Escape should close first */
  get hasOpenPanel(): boolean {
    return isReminderPanelOpen() || this.editor.actionBar!.hasOpenPanel();
  }

  #closePanels(): void {
    this.editor.actionBar!.destroy(this.panel.root);
    closeReminderPanel(this);
  }
}

/** Whether folders can be suggested for this account */
function canSuggest(): boolean {
  return Boolean(addHelperHooks.folderIndex ?? navigatorHooks.pageRecommender);
}

/** Reserves the room for suggestions that are still loading. */
function makePlaceholder(places: number): HTMLElement {
  const placeholder = makeElement("div", "add-helper-suggestions");
  placeholder.ariaHidden = "true";
  const heading = lang("[[Suggested folders =fnvsug]]");
  const list = makeElement("ul", "dovenix-folder-navigator-recommended-paths");
  list.append(...Array.from({ length: places }, () => makeElement("li")));
  placeholder.append(makeElement("p", "dovenix-folder-navigator-recommendations-heading", heading), list);
  return placeholder;
}
