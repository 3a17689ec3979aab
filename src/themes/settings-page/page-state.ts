/**
 * The state of the Themes page: the library, the selected theme, the one that can be applied, the look before the last
 * change, and the latest action. Actions change it through its methods, and the page is rendered from it.
 */
import { canceledRequestError } from "../../core/errors/index.ts";
import { lang } from "../../core/texts/index.ts";
import { isPublicPage, settingValue } from "../../server/state/index.ts";
import type { LookSnapshot } from "../apply/index.ts";
import {
  CURRENT_LOOK,
  createThemeLibraryState,
  type LibrarySelection,
  listUserThemes,
  loadThemeLibraryState,
  SAVED_THEME_LIMIT,
  type ThemeLibraryEntry,
  type ThemeLibraryState,
} from "../library/index.ts";
import type { ThemeApplyReport } from "./report.ts";
import type { StatusState } from "./settings-view.ts";
import type { StagedThemePreview } from "./staged-theme.ts";
import { activeTheme, findThemeEntry, isThemeEntryCompatible, localizeThemeLibraryState } from "./theme-choices.ts";

/** The view of this state */
export interface ThemePageView {
  draw(): void;
  showStatus(text: string, state: StatusState, label: string): void;
  showReport(report: ThemeApplyReport): void;
  /** Focuses the control that is always visible. */
  focus(): void;
}

const LABELS: Readonly<Record<StatusState, string>> = {
  "": "",
  success: "[[Done =tspdon]]",
  error: "[[Review =thm143]]",
};

const keyOf = ({ id, source }: { id: string; source: string }) => `${source}:${id}`;

/** Whether an action has ended because another one was started or its page was closed. This needs no message. */
export function isCanceled(error: unknown): boolean {
  return error instanceof Error && error.name === "AbortError";
}

export class ThemePageState {
  readonly visit: AbortSignal;
  library = localizeThemeLibraryState(createThemeLibraryState({ status: "loading" }));
  staged: StagedThemePreview | undefined;
  /** The look before the last change made here */
  before: LookSnapshot | undefined;
  /** An overlay shows the progress of the change, so the page shows no status. */
  isChanging = false;
  readonly #previews = new Map<string, StagedThemePreview>();
  readonly #view: ThemePageView;
  #operation = new AbortController();
  #loading: Promise<void> | undefined;
  #isLoaded = false;
  /** The theme in use when the last action succeeded */
  #praised = "";
  /** Increases with each list of saved themes, because an answer may be older than the list from the account's log. */
  #savedLists = 0;

  constructor(view: ThemePageView, visit: AbortSignal) {
    this.#view = view;
    this.visit = visit;
  }

  draw(): void {
    if (this.visit.aborted) return;
    // Another window, the schedule or a late refusal has changed the look, so the message of success is outdated.
    if (this.#praised && this.#praised !== keyOf(activeTheme())) this.setThemeStatus("");
    this.#view.draw();
  }

  focus(): void {
    this.#view.focus();
  }

  setThemeStatus(text: string, state: StatusState = "", label = LABELS[state]): void {
    this.#praised = state === "success" ? keyOf(activeTheme()) : "";
    if (!this.visit.aborted) this.#view.showStatus(lang(text), state, lang(label));
  }

  showThemeDiagnostics(report: ThemeApplyReport): void {
    if (this.visit.aborted) return;
    console.info("[Dovenix Theme]", report.diagnostics);
    this.#view.showReport(report);
  }

  /**
   * Starts an action and ends the previous one. The signal is aborted by the next action, or when the page is closed.
   */
  beginThemeOperation(): AbortSignal {
    this.#operation.abort(canceledRequestError());
    this.#operation = new AbortController();
    return AbortSignal.any([this.#operation.signal, this.visit]);
  }

  get selectedEntry(): ThemeLibraryEntry | undefined {
    return findThemeEntry(this.library, this.library.selected);
  }

  /** Whether the selected theme can be read now. The theme in use needs no preview. */
  get canPreview(): boolean {
    const entry = this.selectedEntry;
    if (!entry || entry.source === CURRENT_LOOK || this.library.disabled) return false;
    const isWorn = keyOf(entry) === keyOf(activeTheme());
    return !isWorn && entry.state !== "unavailable" && entry.actions.preview && isThemeEntryCompatible(entry);
  }

  /** Whether the list of saved themes has been loaded */
  get hasSavedThemes(): boolean {
    return this.#savedLists > 0;
  }

  /** Selects a theme. If it has been read before, it can be applied immediately. */
  select(selected: LibrarySelection): void {
    this.library = { ...this.library, selected };
    this.staged = this.#previews.get(keyOf(selected));
    this.draw();
  }

  stageThemePreview(staged: StagedThemePreview): StagedThemePreview {
    this.#previews.set(keyOf(staged), staged);
    this.staged = staged;
    this.draw();
    return staged;
  }

  get stagedForSelection(): StagedThemePreview | undefined {
    return this.#previews.get(keyOf(this.library.selected));
  }

  resetThemeImportPreview(): void {
    this.staged = undefined;
    this.draw();
  }

  /** Forgets the saved themes that were read, because their files may have changed. */
  forgetSavedThemes(): void {
    for (const [key, { source }] of this.#previews) if (source === "user-saved") this.#previews.delete(key);
    if (this.staged?.source === "user-saved") this.staged = undefined;
  }

  /** A built-in theme can't be read. It isn't offered again until the page is rebuilt. */
  markUnavailable(id: string, unavailableReason: string): void {
    const { curated } = this.library;
    const themes = curated.themes.map((theme) => {
      if (theme.id !== id) return theme;
      const actions = { ...theme.actions, preview: false, apply: false };
      return { ...theme, state: "unavailable" as const, unavailableReason, actions };
    });
    this.library = { ...this.library, curated: { ...curated, themes } };
    this.draw();
  }

  setSavedThemes(list: readonly (ThemeLibraryEntry | null | undefined)[]): void {
    this.#savedLists++;
    const themes = list.filter((theme) => Boolean(theme)).slice(0, SAVED_THEME_LIMIT) as ThemeLibraryEntry[];
    const status = themes.length ? "ready" : "empty";
    this.library = { ...this.library, userSaved: { ...this.library.userSaved, themes, status } };
    const { selected } = this.library;
    // Another window has deleted it.
    if (selected.source === "user-saved" && !findThemeEntry(this.library, selected)) {
      this.select({ source: CURRENT_LOOK, id: "current" });
    } else this.draw();
  }

  /** Loads what hasn't been loaded yet. A failure becomes part of the library's state. */
  loadThemeLibrary(): Promise<void> {
    this.#loading ??= this.#load().finally(() => {
      this.#loading = undefined;
    });
    return this.#loading;
  }

  async #load(): Promise<void> {
    if (!this.#isLoaded) {
      try {
        const { selected, userSaved } = this.library;
        const loaded = localizeThemeLibraryState(await loadThemeLibraryState());
        this.library = { ...loaded, selected, userSaved };
        this.#isLoaded = true;
        this.#addUnavailableSelectionPlaceholder();
      } catch (error) {
        const text =
          (error instanceof Error && error.message) || lang("[[Theme library could not be loaded. =thm257]]");
        this.library = localizeThemeLibraryState(createThemeLibraryState({ status: "error", error: text }));
        this.setThemeStatus(text, "error");
      }
      this.draw();
    }
    if (!isPublicPage() && (this.#savedLists === 0 || this.library.userSaved.status === "error")) await this.#list();
  }

  async #list(): Promise<void> {
    const lists = this.#savedLists;
    try {
      const { themes } = await listUserThemes();
      if (lists === this.#savedLists) this.setSavedThemes(themes);
    } catch (error) {
      if (isCanceled(error) || lists !== this.#savedLists) return;
      console.warn("[Dovenix Theme] The saved themes can't be listed.", error);
      this.library = { ...this.library, userSaved: { ...this.library.userSaved, status: "error" } };
      this.draw();
    }
  }

  /** A collection may use a theme that isn't available here. Its administrators see an entry for it. */
  #addUnavailableSelectionPlaceholder(): void {
    const [source, id] = [settingValue("selectedThemeSource"), String(settingValue("selectedThemeId") ?? "")];
    if (!isPublicPage() || !id || (source !== "curated" && source !== "user-saved" && source !== "imported")) return;
    const { curated, imported, userSaved } = this.library;
    this.library = { ...this.library, selected: { source, id } };
    if (this.selectedEntry) return;
    const actions = { preview: false, apply: false, export: false, save: false };
    const reason = lang("[[This theme belongs to an account or no longer exists. =tspgon]]");
    const entry: ThemeLibraryEntry = {
      ...{ id, source, name: lang("[[Unavailable theme =thm285]]"), description: reason, unavailableReason: reason },
      metadata: { attribution: "", compatibility: [], tags: [] },
      privacy: { scope: "public", storage: "packaged" },
      state: "unavailable",
      actions: { ...actions, update: false, rename: false, delete: false, revert: false },
    };
    if (source === "user-saved") {
      this.library = { ...this.library, userSaved: { ...userSaved, themes: [entry, ...userSaved.themes] } };
    } else if (source === "imported") this.library = { ...this.library, imported: imported ?? entry };
    else {
      const themes = [entry, ...curated.themes] as ThemeLibraryState["curated"]["themes"];
      this.library = { ...this.library, curated: { ...curated, themes } };
    }
  }
}
