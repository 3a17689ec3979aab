/**
 * The details of a link: the bookmark form, which saves each field by itself, with a bar of actions, the link's folder,
 * and further parts (`DetailsPart`). The lists show them in a panel, the quick bar in a popup. The same view can show
 * one link after the other.
 */
import "./view.css";
import { isPublicItem, LINK, locateStackItem, type StackRecord } from "../../../shared/bookmarks/index.ts";
import { moveCaret } from "../../../shared/language/index.ts";
import type { EditableField } from "../../../shared/protocol/index.ts";
import { isPublicContext } from "../../bookmarks/index.ts";
import { reportCaughtError } from "../../core/error-reports/index.ts";
import { codeOf, REQUEST_CANCELED } from "../../core/errors/index.ts";
import type { TextField } from "../../core/focus/index.ts";
import { hard_message, showHardMessage } from "../../core/notices/index.ts";
import { q } from "../../core/q/index.ts";
import { lang } from "../../core/texts/index.ts";
import { makeElement } from "../../core/ui/index.ts";
import { navigatorHooks } from "../../folders/navigator/index.ts";
import {
  addStackBarActions,
  deleteBookmark,
  folderLinkDestination,
  goToItem,
  openFolderLinkFromPanel,
  openInternalFolderLink,
  processIcon,
  updateLists,
} from "../../lists/index.ts";
import { createReadGuard, ProcedureError } from "../../server/requests/index.ts";
import { account, canEditItems, canServerReadPages, isPublicPage, resolveAppLink } from "../../server/state/index.ts";
import { FolderRecommendationClient } from "../../suggestions/account/index.ts";
import { buildFolderRecommendationRequest, draftFromBookmark } from "../../suggestions/index.ts";
import {
  detailsHooks,
  type LinkDetailsActions,
  LinkDetailsEditor,
  type LinkDetailsEditorOptions,
  type LinkDetailsFields,
  type LocationOptions,
  type UrlBar,
} from "../form/index.ts";
import { slideClose, whenNotTypingBelow } from "../panels/index.ts";
import { changeLocation } from "./change-location.ts";
import { chooseIcon } from "./choose-icon.ts";
import { folderLocations, toFolderFieldId } from "./folder-locations.ts";
import { followActionSettings, openDetailsViews, openLinksInNewTab, wantsReminders } from "./open-views.ts";
import {
  type DetailsPart,
  type DetailsView,
  detailsParts,
  type LinkDetailsOptions,
  type OpenDetailsOptions,
} from "./types.ts";

/** The text fields that the form shows */
const TEXTS = ["nickname", "value", "description", "tags", "notes"] as const satisfies readonly EditableField[];
type ShownText = (typeof TEXTS)[number];

/** Number of dashes in the line to a folder that hasn't been chosen yet */
const DASHES = 26;

export class LinkDetails implements DetailsView {
  readonly options: LinkDetailsOptions;
  objMenuStack: StackRecord | null = null;
  /** The account that was open when the details were opened */
  accountHash = "";
  isEditable = false;
  $linkDetails!: HTMLElement;
  /** Contains the actions for the link, such as deleting it */
  $stackBar: HTMLElement | null = null;
  linkDetailsEditor!: LinkDetailsEditor;
  $reminderButton: HTMLElement | null = null;
  #container!: HTMLElement;
  #reading: HTMLElement | undefined;
  #shownIcon: string | undefined;
  #ended = new AbortController();

  constructor(options: LinkDetailsOptions = {}) {
    this.options = options;
  }

  get signal(): AbortSignal {
    return this.#ended.signal;
  }
  get urlBar(): UrlBar {
    return this.linkDetailsEditor.urlBar!;
  }
  get $urlDetailsRow(): HTMLElement {
    return this.linkDetailsEditor.$urlRow!;
  }
  get linkDetailsFields(): LinkDetailsFields {
    return this.linkDetailsEditor.fields!;
  }

  createCurrentTest(): () => boolean {
    const { signal } = this;
    return () => !signal.aborted && this.#container.isConnected && this.accountHash === account.hash;
  }

  /** Shows a link in an element, in place of the previous one, whose changes are still saved. */
  openDetails(container: HTMLElement, record: StackRecord, options: OpenDetailsOptions = {}): void {
    this.close();
    this.#container = container;
    this.#ended = new AbortController();
    this.objMenuStack = record;
    this.accountHash = account.hash;
    // Texts that couldn't be decrypted can't be changed.
    this.isEditable = canEditItems() && !isPublicItem(record) && !(record.ete_index && !record.decrypted);
    this.$linkDetails = makeElement("div", "linkDetails");
    openDetailsViews.add(this);

    const form = new LinkDetailsEditor(this.#formOptions(record));
    this.linkDetailsEditor = form;
    form.appendHeader(this.$linkDetails).appendActionBar(this.$linkDetails);
    this.$reminderButton = form.actionBar!.button("reminder");
    followActionSettings(form.actionBar!, this.#ended.signal);
    this.eachPart((part) => part.begin?.(this, record));
    if (!this.options.shortcut) this.#addBar(record);
    void this.#addSnapshotButtons(record);
    this.#addMediaRow(record, options.mediaAutoplay === true);
    form.appendUrl(this.$linkDetails).appendLocation(this.$linkDetails);
    this.eachPart((part) => part.build?.(this, record));
    form.appendFields(this.$linkDetails);
    if (options.showOpenLocation && !this.options.shortcut) this.#addOpenLocation(record);
    this.#followFields();
    this.#showIcon(record);
    container.append(this.$linkDetails);
  }

  /** Saves everything and ends the details, as `destroyDetails` does. */
  close(how: { preserveContent?: boolean } = {}): void {
    if (!this.objMenuStack) return;
    const { stack_id } = this.objMenuStack;
    this.flushDetails().catch(async (error: unknown) => {
      // What couldn't be sent is repeated automatically.
      if (codeOf(error) === REQUEST_CANCELED || (error instanceof ProcedureError && !error.isFinal)) return;
      // The link may have been deleted by others.
      await account.proc.sync.recover?.().catch(() => {});
      if (!locateStackItem(account.stack, stack_id)) return;
      console.error("The last edits of a link have not been saved yet.", error);
      const text = lang("[[The last changes are not saved yet. Open the link again to save them. =dtflsh]]");
      hard_message(text, { priority: "P0", category: "bookmark-save", error });
    });
    this.destroyDetails(how);
  }

  /**
   * Ends the details without saving. `preserveContent` leaves them in the page, so that the owner can fade them out.
   */
  destroyDetails({ preserveContent = false } = {}): void {
    if (!this.objMenuStack) return;
    this.eachPart((part) => part.close?.(this, { preserveContent }));
    for (const field of this.linkDetailsEditor.textFields) field._stackUpdateCancel?.();
    this.#ended.abort();
    openDetailsViews.delete(this);
    this.linkDetailsEditor.destroy();
    this.$stackBar?.remove();
    this.$stackBar = null;
    if (!preserveContent) this.$linkDetails.remove();
    this.objMenuStack = null;
    this.#reading = this.#shownIcon = undefined;
  }

  async flushDetails(): Promise<void> {
    if (!this.objMenuStack) return;
    await Promise.all(this.linkDetailsEditor.textFields.map((field) => field._stackUpdateFlush?.()));
  }

  async flushField(name: EditableField): Promise<void> {
    await this.#field(name)?._stackUpdateFlush?.();
  }

  applyValue(name: EditableField, value: string): void {
    if (!this.objMenuStack) return;
    this.objMenuStack[name] = value;
    this.#write(name, value);
  }

  showLoadedDetails(record: StackRecord): void {
    if (record.stack_id !== this.objMenuStack?.stack_id) return;
    this.objMenuStack = record;
    for (const name of TEXTS) this.#showText(name);
    this.#showIcon(record);
    this.eachPart((part) => part.refresh?.(this, record));
  }

  /**
   * Updates the details after the account's tree has changed, for example because others have edited or moved the link.
   */
  followTree(): void {
    const { linkDetailsEditor: form, objMenuStack } = this;
    const record = objMenuStack && locateStackItem(account.stack, objMenuStack.stack_id)?.item;
    // If the link was deleted, its panel is closed elsewhere.
    if (!record) return;
    if (Number(form.objOptions.parentId) !== record.parent_id) form.setParentId(record.parent_id);
    if (form.folderNavigator) form.updateLocations(folderLocations(), toFolderFieldId(record.parent_id));
    this.showLoadedDetails(record);
  }

  showReading(isReading: boolean): void {
    const read = this.#reading;
    this.#reading = undefined;
    if (read) {
      read.style.visibility = "hidden";
      whenNotTypingBelow(read, this.signal, () => slideClose(read, () => read.remove()));
    }
    if (!isReading) return;
    const bar = makeElement("div");
    bar.id = "loadingBar";
    bar.ariaHidden = "true";
    bar.append(...Array.from({ length: DASHES }, () => makeElement("i")));
    const text = makeElement("span", "", lang("[[Reading the page =dtread]]"));
    text.role = "status";
    this.#reading = makeElement("div", "linkDetailsRow detailsLoading");
    this.#reading.append(bar, text);
    this.linkDetailsEditor.actionBar!.$root.after(this.#reading);
  }

  /** Calls a function for every part. If it fails for one part, the others still run. */
  eachPart(run: (part: DetailsPart, record: StackRecord) => void): void {
    for (const part of detailsParts) {
      if (!this.objMenuStack) return;
      try {
        run(part, this.objMenuStack);
      } catch (error) {
        console.error("A part of a link's details has failed.", error);
        reportCaughtError(error);
      }
    }
  }

  #field(name: EditableField): TextField | undefined {
    return this.linkDetailsEditor.textFields.find((field) => field.name === name);
  }

  #write(name: EditableField, value: string): void {
    const { linkDetailsEditor: form } = this;
    if (name === "nickname") form.setValues({ title: value });
    else if (name === "value") form.setValues({ url: value });
    else if (name === "description" || name === "tags" || name === "notes") form.setValues({ [name]: value });
    const field = this.#field(name);
    // Use the field's own version, because some fields remove line breaks.
    if (field) field._stackUpdateSyncValue?.(field.value);
  }

  /** Shows a text of the record in its field, unless the user is writing there. */
  #showText(name: ShownText): void {
    const field = this.#field(name);
    const text = this.#textOf(name);
    if (!field || field.value === text || field._stackUpdateIsUnsaved?.()) return;
    const { selectionEnd, selectionStart, value } = field;
    this.#write(name, text);
    if (selectionStart === null || selectionEnd === null || !field.matches(":focus")) return;
    // If the field has the focus, the caret stays at the same word.
    const [start, end] = [selectionStart, selectionEnd].map((offset) => moveCaret(value, field.value, offset));
    field.setSelectionRange(start!, end!);
  }

  #textOf(name: ShownText): string {
    const record = this.objMenuStack!;
    return (name === "value" ? record.value || record.nickname : record[name]) ?? "";
  }

  /** When the user stops writing in a field, shows changes that have arrived in the meantime. */
  #followFields(): void {
    const { signal } = this;
    for (const field of this.linkDetailsEditor.textFields) {
      const name = field.name as ShownText;
      for (const type of ["dovenix-field-saved", "compositionend"]) {
        field.addEventListener(type, () => this.#showText(name), { signal });
      }
    }
  }

  #showIcon(record: StackRecord): void {
    const { $iconImage } = this.linkDetailsEditor;
    const shown = JSON.stringify([record.icon, record.ete_index, record.value]);
    if (this.#shownIcon === shown) return;
    this.#shownIcon = shown;
    const { signal } = this;
    processIcon(record.icon, $iconImage, record)
      .then((address) => {
        if (signal.aborted || this.#shownIcon !== shown) return;
        // Records without an icon don't load one by themselves.
        if (!record.icon && address) $iconImage!.src = address;
      })
      .catch((error: unknown) => console.warn("An icon can't be shown.", error));
  }

  async #chooseIcon(): Promise<void> {
    const record = this.objMenuStack!;
    const isCurrent = this.createCurrentTest();
    const { $iconImage } = this.linkDetailsEditor;
    const preview = async (address: string) => {
      // Prevents a previous icon that is still loading from replacing this one.
      await processIcon("", $iconImage);
      if (!isCurrent()) return;
      this.#shownIcon = undefined;
      $iconImage!.src = address;
    };
    try {
      await chooseIcon(record, preview);
      updateLists(record);
    } catch (error) {
      if (codeOf(error) !== REQUEST_CANCELED) console.error("An icon could not be stored.", error);
    }
    if (isCurrent()) this.#showIcon(record);
  }

  #formOptions(record: StackRecord): LinkDetailsEditorOptions {
    const { isEditable } = this;
    const { description, nickname, notes, parent_id, stack_id, tags } = record;
    const isCurrent = this.createCurrentTest();
    return {
      editable: isEditable,
      stackId: stack_id,
      parentId: parent_id,
      deferIcon: true,
      allowExternalIconProxy: canServerReadPages(),
      values: {
        title: nickname ?? "",
        url: this.#textOf("value"),
        description: description ?? "",
        tags: tags ?? "",
        notes: notes ?? "",
      },
      getDestination: folderLinkDestination,
      openDestination: (url) => openInternalFolderLink(url, this.objMenuStack ?? record),
      canOpenDestination(url) {
        const target = resolveAppLink(url);
        return Boolean(target?.item ?? target?.folder);
      },
      onUrlInput: (url) => {
        // After the field itself has processed the edit
        setTimeout(() => {
          if (isCurrent()) this.eachPart((part, shown) => part.onAddressInput?.(this, shown, url));
        });
      },
      location: isEditable && !this.options.shortcut ? this.#locationOptions(record) : null,
      tagSuggestions:
        isEditable && detailsHooks.suggestTags
          ? {
              request: detailsHooks.suggestTags,
              getDraft: () => draftFromBookmark(this.#written(this.objMenuStack ?? record)),
            }
          : null,
      actions: this.#actions(record),
      ...(isEditable && { onChooseIcon: () => void this.#chooseIcon() }),
    };
  }

  #locationOptions(record: StackRecord): LocationOptions {
    const { is_url, parent_id } = record;
    return {
      locations: folderLocations(),
      rootLabel: lang("[[Home =d6a10b]]"),
      selectedFolderId: toFolderFieldId(parent_id),
      recommendation:
        is_url === LINK && navigatorHooks.pageRecommender
          ? buildFolderRecommendationRequest(record, {
              stacksByParent: account.stack,
              request: FolderRecommendationClient.createRequestHandler(),
            })
          : null,
      onChange: (location) => changeLocation(this.objMenuStack ?? record, location, this.linkDetailsEditor),
      onError(error) {
        const text = lang("[[The bookmark could not be moved. Please try again. =dtmvfl]]");
        hard_message(text, { priority: "P0", category: "bookmark-save", error });
      },
    };
  }

  #actions(record: StackRecord): LinkDetailsActions {
    const isForeign = isPublicItem(record);
    const isAllowed = !isForeign && (!isPublicPage() || Boolean(account.user));
    const remind = isAllowed && detailsParts.map((part) => part.reminderAction?.(this, record)).find(Boolean);
    return {
      getFolderLink: resolveAppLink,
      onOpenFolder: (url) => {
        const panel = this.$linkDetails.closest<HTMLElement>(".menuList");
        const origin = this.objMenuStack ?? record;
        if (panel) void openFolderLinkFromPanel(url, panel, origin);
        else openInternalFolderLink(url, origin);
      },
      openId: !this.options.shortcut,
      openInNewTab: openLinksInNewTab,
      wantsReminders,
      publicCollection: isPublicContext(record),
      share: !isForeign,
      reminder: Boolean(remind),
      ...(remind && { onReminder: remind }),
      getTitle: () => (this.objMenuStack ?? record).nickname ?? "",
    };
  }

  /** The link with the current texts of the form */
  #written(record: StackRecord): StackRecord {
    const texts = TEXTS.map((name) => [name, this.#field(name)?.value || record[name]]);
    return { ...record, ...Object.fromEntries(texts) };
  }

  #addBar(record: StackRecord): void {
    const isCurrent = this.createCurrentTest();
    this.$stackBar = makeElement("div");
    this.#container.before(this.$stackBar);
    const beforeRemove = async () => {
      await this.flushDetails();
      if (!isCurrent()) throw new Error("Bookmark view closed before deletion.");
    };
    addStackBarActions(this.$stackBar, record, {
      canDelete: this.isEditable,
      onDelete: () => deleteBookmark(this.objMenuStack ?? record, { beforeRemove }),
    });
  }

  /** Adds the buttons for snapshots. The form doesn't wait for them. */
  async #addSnapshotButtons(record: StackRecord): Promise<void> {
    const isWanted = account.featureFlags?.["snapshotFeature"] && !isPublicPage() && !isPublicItem(record);
    if (!isWanted || !detailsHooks.makeSnapshotButtons) return;
    const isCurrent = this.createCurrentTest();
    const bar = this.linkDetailsEditor.actionBar!;
    try {
      const buttons = await detailsHooks.makeSnapshotButtons(record, isCurrent);
      if (isCurrent()) for (const button of buttons) bar.appendToBar(button);
    } catch (error) {
      console.error("The buttons for snapshots could not be loaded.", error);
    }
  }

  #addMediaRow({ stack_id, value }: StackRecord, autoplay: boolean): void {
    if (!detailsHooks.mountMediaWidget) return;
    const anchor = makeElement("div", "media-details-anchor");
    this.$linkDetails.append(anchor);
    const { shortcut } = this.options;
    detailsHooks
      .mountMediaWidget(anchor, value, {
        autoplay,
        isCurrent: this.createCurrentTest(),
        source: shortcut ? null : { stack_id, value },
        beforeNavigate: () => this.flushDetails(),
      })
      .catch((error: unknown) => console.error("Could not load media controls.", error));
  }

  #addOpenLocation(record: StackRecord): void {
    const row = makeElement("div", "linkDetailsRow detailsOpenLocation");
    const button = makeElement("button", "button", lang("[[Open location =f76894]]"));
    button.type = "button";
    q(button).captureFocus();
    const isCurrent = this.createCurrentTest();
    button.addEventListener("click", async () => {
      try {
        await this.flushDetails();
        if (!isCurrent()) return;
        // Closing the search also ends these details.
        const guard = createReadGuard();
        await goToItem(this.objMenuStack ?? record, () => guard.isCurrent());
      } catch (error) {
        console.error("Could not open bookmark location.", error);
        showHardMessage(lang("[[This could not be opened. Please try again. =dtpnlf]]"));
      }
    });
    row.append(makeElement("span"), button);
    this.$linkDetails.append(row);
  }
}
