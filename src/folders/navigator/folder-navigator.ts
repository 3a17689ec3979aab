/**
 * The element for choosing the folder of a bookmark, or naming new folders for it. It holds the current choice and
 * connects its parts: the path, the text field with its list, and the suggested folders. The surrounding form creates
 * the new folders.
 */
import "./navigator.css";
import { focusedElement } from "../../core/focus/index.ts";
import { isMotionReduced } from "../../core/preferences/index.ts";
import { q } from "../../core/q/index.ts";
import { lang } from "../../core/texts/index.ts";
import { makeElement, Press } from "../../core/ui/index.ts";
import type { FolderRecommendationRequest } from "../../suggestions/index.ts";
import { FieldList, type ListContent } from "./field-list.ts";
import { FolderChoice, type FolderMap, folderMapOf, type PendingFolder } from "./folder-choice.ts";
import { childFolders, foldersForIds, recommendationFolderContext } from "./folder-map.ts";
import { fillFolderMenu } from "./folder-menu.ts";
import type { NavigatorAction } from "./folder-rows.ts";
import { Motion } from "./motion.ts";
import { NameField } from "./name-field.ts";
import { KeyRules } from "./navigator-keys.ts";
import { type PathDrawOptions, PathRow } from "./path-row.ts";
import { PendingDrag } from "./pending-drag.ts";
import { formatPositionAnnouncement } from "./position-announcement.ts";
import { prepareSearchInSteps, searchFolders } from "./search-folders.ts";
import { SuggestedPaths } from "./suggested-paths.ts";
import { SuggestionLoader } from "./suggestion-loader.ts";
import {
  FOLDER_NAVIGATOR as BASE,
  type FolderChange,
  type FolderNavigatorConfig,
  type FolderNavigatorOperations,
  type FolderNavigatorSelection,
  type NavigatorLocation,
} from "./types.ts";

const NO_LOCATIONS: readonly NavigatorLocation[] = [];
/** In milliseconds: the animation of a chosen suggestion, and how long a moved folder is highlighted */
const CHOOSING_TIME = 360;
const DROPPED_TIME = 900;
const JUST_DROPPED = "is-just-dropped";
/** The text field keeps its width. */
const HELD = "is-held";

let count = 0;

interface ChooseOptions {
  /** Opens the list of the folders within the chosen one. */
  opensList?: boolean;
  animates?: boolean;
  /** A suggested folder was chosen. */
  isSuggested?: boolean;
  /** The text in the field was typed after the choice, and stays. */
  keepsTyped?: boolean;
}

export class FolderNavigatorElement extends HTMLElement implements FolderNavigatorOperations {
  readonly #choice = new FolderChoice();
  readonly #root = makeElement("div", `${BASE}-root`);
  readonly #live = makeElement("span", `${BASE}-live`);
  readonly #field: NameField;
  readonly #path: PathRow;
  readonly #list: FieldList;
  readonly #suggested: SuggestedPaths;
  readonly #loader: SuggestionLoader;
  readonly #keys: KeyRules;
  readonly #drag: PendingDrag;
  readonly #press = new Press();
  readonly #taking = new Motion();
  readonly #dropped = new Motion();
  #connected: AbortController | undefined;
  #rootLabel = "";
  /** The new folder that is being renamed */
  #renamed: PendingFolder | undefined;
  /** The new folder that is being removed */
  #removed: PendingFolder | undefined;
  /** The suggested folder whose animation is running */
  #takenId: number | undefined;
  /** The list of the text field should be open. */
  #isListOpen = false;
  /** The list is waiting for names that suit the new folder. */
  #awaitsNames = false;
  /** Whether the Tab key stops at the elements inside */
  #isEntered = false;
  #announcing = 0;

  constructor() {
    super();
    const idBase = `folder-navigator-${++count}`;
    const root = this.#root;
    this.#field = new NameField(`${idBase}-options`);
    this.#path = new PathRow({ idBase, home: root, fillMenu: (...menu) => fillFolderMenu(this.#choice, ...menu) });
    this.#list = new FieldList(`${idBase}-options`, this.#field.input, this.#path.scroll);
    this.#suggested = new SuggestedPaths(this, root, () => this.#choice.map.byId, this.#press);
    this.#loader = new SuggestionLoader({
      place: () => ({
        currentFolderId: this.#choice.folderId,
        ...recommendationFolderContext(this.#choice.folderId, this.#choice.names, this.#choice.map.byId),
      }),
      isTaken: (name) =>
        this.#choice.map.names.has(name) || this.#choice.names.some((each) => each.toLocaleLowerCase() === name),
      onStatus: (status) => {
        if (status === "ready" || status === "fallback") return;
        // Reserving the room for suggestions moves the elements below.
        this.#press.whenOver(() => {
          if (status === this.#loader.status) this.dataset["recommendationStatus"] = status;
        });
      },
      onEnd: (isAnswer) => {
        const { question } = this.#loader;
        this.#press.whenOver(() => {
          if (question !== this.#loader.question) return;
          this.#showSuggestions(isAnswer);
          // Set only now, because the room for suggestions is reserved until then.
          this.dataset["recommendationStatus"] = this.#loader.status;
        });
      },
    });
    this.#keys = new KeyRules(this, {
      input: this.#field.input,
      isListInSight: () => this.#list.isInSight,
      activeOption: () => this.#list.activeOption,
      enterField: () => this.#enterField(),
      openList: () => this.#openList(),
      closeList: () => this.#closeList(),
      moveActive: (key) => this.#list.moveActive(key),
      addTyped: () => this.#add(this.#choice.typed),
      goBack: () => this.#goBack(),
      commitRename: () => this.#commitRename(),
      cancelRename: () => this.#cancelRename(),
      moveBy: (index, step) => this.#move(index, index + step),
    });
    this.#drag = new PendingDrag({
      navigator: this,
      scroll: this.#path.scroll,
      count: () => this.#choice.pending.length,
      onMove: (from, to) => {
        if (this.#move(from, to)) this.#highlight(this.#choice.pending[to]!);
      },
    });
    root.append(this.#path.element, this.#list.frame);
    this.#path.placeField(this.#field.element, false);
    this.#live.role = "status";
    this.#live.ariaLive = "polite";
    this.#live.ariaAtomic = "true";
    this.#live.dataset["folderNavLive"] = "1";

    this.addEventListener("click", (event) => this.#followClick(event));
    this.addEventListener("mousedown", keepFocusInRename);
    this.addEventListener("input", (event) => this.#followInput(event));
    this.addEventListener("focusin", (event) => this.#followFocusIn(event));
    this.addEventListener("focusout", (event) => this.#followFocusOut(event));
    this.addEventListener("keydown", (event) => this.#keys.follow(event));
  }

  connectedCallback(): void {
    this.classList.add(BASE, "reset-kbd");
    this.tabIndex = 0;
    this.role = "group";
    this.ariaLabel ??= lang("[[Folder =fnvfld]]");
    if (!this.contains(this.#root)) this.append(this.#root, this.#live);

    this.#connected = new AbortController();
    const { signal } = this.#connected;
    const capturing = { signal, capture: true, passive: true };
    document.addEventListener("pointerdown", (event) => this.#followPress(event), capturing);
    document.addEventListener("scroll", this.#list.follow, capturing);
    // The page announces its own scrolling with a separate event.
    for (const type of ["resize", "dovenix-viewport-scroll"]) {
      window.addEventListener(type, this.#list.follow, { signal });
    }
    this.#path.scrolling.attach();
    this.#draw();
  }

  disconnectedCallback(): void {
    this.#connected?.abort();
    this.#stopMotions();
    this.#press.end();
    this.#path.finish();
    this.#path.scrolling.detach();
    this.#suggested.finish();
    this.#drag.end();
    this.#dropped.finish();
    this.#closeList();
    cancelAnimationFrame(this.#announcing);
  }

  configure(config: FolderNavigatorConfig): this {
    const { locations = NO_LOCATIONS, newFolderName, recommendation = null, rootLabel, selectedFolderId } = config;
    this.#stopMotions();
    const choice = this.#choice;
    const hadFolders = choice.map.entries.length > 0;
    choice.existingOnly = config.existingOnly === true;
    this.#path.placeField(this.#field.element, choice.existingOnly && config.searchAbovePath === true);
    this.#rootLabel = rootLabel || lang("[[Home =d6a10b]]");
    choice.map = this.#mapOf(locations);
    choice.choose(Number(selectedFolderId ?? 0), config.virtualFolderNames);
    choice.typed = String(newFolderName ?? "");
    this.#renamed = undefined;
    this.#closeList();
    this.#keys.forgetDeletion();
    this.#loader.use(recommendation, true);
    this.#draw({ animates: hadFolders });
    void this.#loader.load();
    return this;
  }

  updateLocations(locations: readonly NavigatorLocation[]): void {
    const isGone = this.#choice.follow(this.#mapOf(locations));
    this.#draw();
    if (isGone) this.#announceChange();
  }

  get selectedFolderId(): number {
    return this.#choice.folderId;
  }

  set selectedFolderId(id: number) {
    if (!this.#choice.has(Number(id))) return;
    this.#choose(Number(id));
    this.#draw({ animates: true });
  }

  get folderSelection(): FolderNavigatorSelection {
    return this.#choice.selection;
  }

  setRecommendationOptions(request: FolderRecommendationRequest | null = null): void {
    this.#loader.use(request);
    void this.#loader.load();
  }

  settle(): void {
    if (this.#renamed && !this.#applyRename()) this.#cancelRename(false);
    this.#taking.finish();
    this.#path.finish();
    this.#suggested.finish();
  }

  // ---------- Display ----------

  #draw(options: PathDrawOptions = {}): void {
    const { existingOnly, pending, typed, way } = this.#choice;
    this.#field.show(typed, existingOnly);
    if (!this.isConnected) return;
    const root = () => folderMapOf(NO_LOCATIONS, lang("[[Home =d6a10b]]"), "").entries;
    this.#path.draw({ way: way.length ? way : root(), pending, renamed: this.#renamed }, options);
    this.#drawSuggested();
    this.#drawList();
    this.#updateTabStops();
  }

  #drawSuggested(): void {
    const { error, folderIds } = this.#loader;
    this.#suggested.show({ folders: foldersForIds(folderIds, this.#choice.map.byId), error });
  }

  /** Shows or hides the list. It is hidden while it waits for names. */
  #drawList(enters = false): void {
    if (!this.#isListOpen) this.#list.close();
    else if (this.#awaitsNames) this.#list.leave();
    else this.#list.show(this.#listContent(), enters);
  }

  #listContent(): ListContent {
    const { existingOnly, folderId, map, typed } = this.#choice;
    const text = typed.trim();
    const nothingFound = existingOnly
      ? lang("[[No folder has this name =fnvnon]]")
      : lang("[[Press Enter to use this new folder name =9349cc]]");
    return {
      folders: text ? searchFolders(text, map.entries) : childFolders(folderId, map.entries),
      chosenId: folderId,
      names: existingOnly ? [] : this.#loader.names,
      typed,
      emptyText: text ? nothingFound : lang("[[No folders inside this location =7b1672]]"),
    };
  }

  #showSuggestions(isAnswer: boolean): void {
    const enters = this.#awaitsNames;
    this.#awaitsNames = false;
    if (!this.isConnected) return;
    this.#drawSuggested();
    this.#drawList(enters);
    this.#updateTabStops();
    if (!isAnswer) return;
    const { folderIds, names, status } = this.#loader;
    const detail = { status, recommendedFolderIds: [...folderIds], suggestedNames: [...names] };
    this.dispatchEvent(new CustomEvent("dovenix-folder-suggestions", { bubbles: true, detail }));
  }

  /** Until it's entered, the navigator is a single stop for the Tab key, whose description names the chosen folder. */
  #updateTabStops(): void {
    this.ariaDescription = `${this.#choice.selection.path}. ${lang("[[Press Enter to choose a folder =fnvent]]")}`;
    const tabIndex = this.#isEntered ? 0 : -1;
    for (const control of this.querySelectorAll<HTMLElement>(":is(button, input):not([popover] *)")) {
      control.tabIndex = tabIndex;
    }
    const { folderId, typed } = this.#choice;
    this.#suggested.mark({ chosenId: typed ? undefined : folderId, activatingId: this.#takenId, tabIndex });
  }

  #announce(text: string): void {
    cancelAnimationFrame(this.#announcing);
    this.#live.textContent = "";
    this.#announcing = requestAnimationFrame(() => {
      this.#live.textContent = text;
    });
  }

  #highlight(folder: PendingFolder): void {
    this.#dropped.finish();
    const element = this.#path.itemOf(folder)?.element;
    element?.classList.add(JUST_DROPPED);
    this.#dropped.start({ time: DROPPED_TIME, done: () => element?.classList.remove(JUST_DROPPED) });
  }

  // ---------- Selection ----------

  #mapOf(locations: readonly NavigatorLocation[]): FolderMap {
    return folderMapOf(locations, this.#rootLabel || lang("[[Home =d6a10b]]"), lang("[[Untitled folder =fnvunt]]"));
  }

  /** Announces the new choice, and requests suggestions for it. */
  #announceChange(more: Partial<FolderChange> = {}): void {
    const { question } = this.#loader;
    const detail: FolderChange = { ...this.folderSelection, ...more };
    this.dispatchEvent(new CustomEvent("dovenix-folder-change", { bubbles: true, detail }));
    this.#announce(detail.path);
    // A listener may already have requested suggestions.
    if (question === this.#loader.question) void this.#loader.load();
  }

  /** Chooses an existing folder. Typed text and new folders belonged to the previous one and are removed. */
  #choose(id: number, keepsTyped = false): void {
    this.#stopMotions();
    this.#loader.forgetNames();
    this.#choice.choose(id);
    if (!keepsTyped) this.#choice.typed = "";
    this.#renamed = undefined;
    this.#isListOpen = false;
  }

  #chooseFolder(
    id: number,
    { animates, isSuggested = false, keepsTyped, opensList = false }: ChooseOptions = {},
  ): void {
    if (!this.#choice.has(id)) return;
    // The suggestions will disappear, and with them the focus.
    if (isSuggested && this.#suggested.hasFocus) this.focus({ preventScroll: true });
    this.#choose(id, keepsTyped);
    this.#isListOpen = opensList;
    this.#draw({ animates, easesToEnd: true });
    this.#announceChange({ recommendedPathSelected: isSuggested });
  }

  /** Chooses a suggested folder: first the animation runs, then the path changes. */
  #take(id: number): void {
    if (!this.#choice.has(id) || id === this.#takenId) return;
    this.#takenId = id;
    this.#updateTabStops();
    const done = () => this.#chooseFolder(id, { animates: true, isSuggested: true });
    this.#taking.start({ time: CHOOSING_TIME, done });
    if (isMotionReduced()) this.#taking.finish();
  }

  /** Adds a new folder below the innermost one. */
  #add(typed: string, isSuggested = false): void {
    const name = typed.trim();
    if (!name || this.#choice.existingOnly) return;
    this.#taking.finish();
    const folder = this.#choice.add(name);
    this.#choice.typed = "";
    this.#renamed = undefined;
    this.#isListOpen = true;
    if (isSuggested) {
      this.#awaitsNames = true;
      this.#loader.forgetNames();
    }
    this.#draw({ easesToEnd: true });
    if (isSuggested) this.#path.enter(folder);
    this.#field.focus();
    this.#announceChange();
  }

  #remove(folder: PendingFolder | undefined): void {
    if (!folder || folder === this.#removed) return;
    this.#path.finishPending();
    this.#removed = folder;
    this.#awaitsNames = true;
    this.#loader.forgetNames();
    this.#drawList();
    this.#path.remove(folder, () => {
      this.#removed = undefined;
      this.#choice.remove(folder);
      this.#renamed = undefined;
      this.#isListOpen = true;
      this.#draw();
      this.#field.focus();
      this.#announceChange();
    });
  }

  #goBack(): void {
    const last = this.#choice.pending.at(-1);
    const parent = this.#choice.folder?.parentId ?? null;
    if (last) this.#remove(last);
    else if (parent !== null) {
      this.#awaitsNames = this.#loader.hasRequest;
      this.#chooseFolder(parent, { opensList: true });
    }
  }

  /** Moves a new folder among the others, and keeps the focus on it. */
  #move(from: number, to: number): boolean {
    if (!this.#choice.move(from, to)) return false;
    const folder = this.#choice.pending[to]!;
    this.#renamed = undefined;
    this.#isListOpen = false;
    this.#draw();
    this.#path.itemOf(folder)?.control.focus({ preventScroll: true });
    this.#announceChange();
    const template = lang("[[Pending folder {name} moved to position {position} of {count}. =c9f55b]]");
    this.#announce(formatPositionAnnouncement(folder.name, to, this.#choice.pending.length, template));
    return true;
  }

  // ---------- The name of a new folder ----------

  #rename(folder: PendingFolder | undefined): void {
    if (!folder || folder === this.#removed) return;
    this.#renamed = folder;
    this.#isListOpen = false;
    this.#draw({ easesToEnd: true });
    const field = this.#path.itemOf(folder)?.field;
    field?.focus({ preventScroll: true });
    field?.select();
  }

  /** Applies the name in the text field. Returns false if it is empty; the old name stays then. */
  #applyRename(): boolean {
    const folder = this.#renamed;
    const name = folder && this.#path.itemOf(folder)?.field?.value.trim();
    if (!name) return false;
    const hasChanged = name !== folder.name;
    folder.name = name;
    this.#renamed = undefined;
    this.#draw();
    if (hasChanged) this.#announceChange();
    return true;
  }

  /** Applies the name when the window loses the focus, and keeps the text field open. */
  #keepRename(): void {
    const folder = this.#renamed;
    const name = folder && this.#path.itemOf(folder)?.field?.value.trim();
    if (!name || name === folder.name) return;
    folder.name = name;
    this.#announceChange();
  }

  #commitRename(): void {
    const folder = this.#renamed;
    if (!folder) return;
    if (this.#applyRename()) this.#path.itemOf(folder)?.control.focus({ preventScroll: true });
    else this.#refuseRename();
  }

  #refuseRename(): void {
    const field = this.#renamed && this.#path.itemOf(this.#renamed)?.field;
    if (!field) return;
    field.ariaInvalid = "true";
    field.focus({ preventScroll: true });
  }

  #cancelRename(keepsFocus = true): void {
    const folder = this.#renamed;
    if (!folder) return;
    this.#renamed = undefined;
    this.#draw();
    if (keepsFocus) this.#path.itemOf(folder)?.control.focus({ preventScroll: true });
  }

  // ---------- User actions ----------

  #openList(): void {
    this.#isListOpen = true;
    this.#awaitsNames = false;
    this.#drawList();
  }

  #closeList(): void {
    this.#isListOpen = false;
    this.#awaitsNames = false;
    this.#list.close();
  }

  #enterField(): void {
    this.#isEntered = true;
    this.#isListOpen = true;
    this.#draw({ easesToEnd: true });
    this.#field.focus();
  }

  #leave(): void {
    this.#isEntered = false;
    this.#updateTabStops();
  }

  /** Ends animations that would still change the choice. */
  #stopMotions(): void {
    this.#taking.cancel();
    this.#takenId = this.#removed = undefined;
    this.#path.keepPending();
  }

  #followClick({ detail, target }: MouseEvent): void {
    const control = target instanceof Element ? target.closest<HTMLElement>("[data-folder-nav-action]") : null;
    if (!control || !this.contains(control) || control.ariaDisabled === "true") return;
    this.#keys.forgetDeletion();
    const action = control.dataset["folderNavAction"] as NavigatorAction;
    const id = Number(control.dataset["folderId"]);
    const folder = this.#choice.pending[Number(control.dataset["virtualIndex"])];
    if (this.#renamed && action !== "remove-virtual" && !this.#applyRename()) this.#cancelRename(false);
    switch (action) {
      case "open-folder":
      case "choose-folder": {
        const place = this.#path.closeMenu();
        this.#chooseFolder(id);
        // After a click by keyboard, return the focus to the path.
        if (detail === 0) this.#path.segmentAt(place)?.focus({ preventScroll: true });
        break;
      }
      case "input-folder":
      case "suggest-name":
        // Screen readers focus a row before they press it. Without the focus, the list would close while its rows are
        // being replaced, which fails in older versions of Chrome.
        this.#field.focus();
        if (action === "input-folder") this.#chooseFolder(id, { opensList: true });
        else this.#add(control.dataset["folderName"]!, true);
        break;
      case "recommended-folder":
        this.#take(id);
        break;
      case "virtual-segment":
        this.#rename(folder);
        break;
      case "remove-virtual":
        this.#remove(folder);
        break;
      case "clear-input":
        this.#choice.typed = "";
        this.#isListOpen = true;
        this.#draw();
        this.#field.focus();
        this.#announceChange();
        break;
    }
  }

  #followInput({ target }: Event): void {
    const { input } = this.#field;
    if (target !== input) {
      (target as HTMLElement).ariaInvalid = null;
      if (this.#renamed) this.#path.itemOf(this.#renamed)?.fitField();
      return;
    }
    this.#keys.forgetDeletion();
    this.#choice.typed = input.value;
    const taken = this.#takenId;
    // Choose the folder now; otherwise it would replace what is being typed.
    if (taken !== undefined) this.#chooseFolder(taken, { animates: true, isSuggested: true, keepsTyped: true });
    this.#isListOpen = true;
    this.#awaitsNames = false;
    this.#list.choose(-1);
    this.#field.show(input.value, this.#choice.existingOnly);
    this.#drawList();
    this.#updateTabStops();
    this.dispatchEvent(new CustomEvent("dovenix-folder-input", { bubbles: true, detail: this.folderSelection }));
  }

  /** Handles a press anywhere in the page. */
  #followPress(event: PointerEvent): void {
    this.#press.follow(event);
    this.#suggested.holdStill();
    const way = event.composedPath();
    const { element, hasFocus, input } = this.#field;
    if (!way.includes(this)) {
      this.#keys.forgetDeletion();
      this.#closeList();
      // Renaming is canceled after the press, unless its click has saved the name as it stands.
      const folder = this.#renamed;
      this.#press.whenOver(() => folder === this.#renamed && this.#cancelRename(false));
    } else if (way.includes(input)) {
      if (hasFocus && !this.#isListOpen) this.#openList();
    } else if (hasFocus && !way.includes(element)) {
      // Without the focus, the field would shrink, and the folders next to it would move under the pointer.
      element.classList.add(HELD);
      this.#press.whenOver(() => element.classList.remove(HELD));
    }
  }

  #followFocusIn({ target }: FocusEvent): void {
    if (target === this) {
      this.#leave();
      q(this as HTMLElement).smartFocus({ preventScroll: true });
      return;
    }
    // The focus ring now belongs to an element inside.
    this.classList.remove("focus", "focus-visible");
    this.#press.whenOver(() => this.#path.scrolling.reveal(target as HTMLElement));
    if (target !== this.#field.input) return;
    if (["fallback", "unavailable"].includes(this.#loader.status)) void this.#loader.load();
    if (!this.#isListOpen) this.#openList();
    prepareSearchInSteps(this.#choice.map.entries);
  }

  #followFocusOut({ relatedTarget, target }: FocusEvent): void {
    const next = relatedTarget instanceof Element ? relatedTarget : undefined;
    // In this case the window has lost the focus, and will return it to the same element.
    const isAway = focusedElement() === target;
    const folder = this.#renamed;
    const item = folder && this.#path.itemOf(folder);
    if (item?.field === target) {
      if (isAway) this.#keepRename();
      else if (folder !== this.#removed && !item.element.contains(next ?? null)) {
        this.#press.whenOver(() => folder === this.#renamed && !this.#applyRename() && this.#refuseRename());
      }
    }
    if (isAway) return;
    const leave = () => this.contains(focusedElement() ?? null) || this.#leave();
    if (!next) requestAnimationFrame(leave);
    else if (!this.contains(next)) this.#leave();
    // Screen readers focus a row before they press it, so the list stays open then.
    const isInList = (element: unknown) =>
      element === this.#field.input || this.#list.frame.contains(element as Node | null);
    if (!isInList(target) || (next && isInList(next))) return;
    this.#keys.forgetDeletion();
    this.#closeList();
  }
}

/** Keeps the focus in the name field when "Remove" next to it is pressed. Otherwise the name would be applied first. */
function keepFocusInRename(event: MouseEvent): void {
  const { target } = event;
  if (target instanceof Element && target.closest('[data-folder-nav-action="remove-virtual"]')) event.preventDefault();
}
