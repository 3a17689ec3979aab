/**
 * Requests suggested folders for a bookmark, again for each location that the user selects. Only the answer to the
 * latest request counts.
 */
import { reportCaughtError } from "../../core/error-reports/index.ts";
import { codeOf } from "../../core/errors/index.ts";
import { currentLanguage, lang } from "../../core/texts/index.ts";
import type {
  FolderNavigatorRecommendations,
  FolderRecommendationRequest,
  FolderSuggestionTranslations,
} from "../../suggestions/index.ts";
import { navigatorHooks } from "./navigator-hooks.ts";
import { suggestedNames } from "./suggested-names.ts";
import type { SuggestionStatus } from "./types.ts";

/** The code of an error whose message tells the user why there can be no suggestions */
export const NO_SUGGESTIONS = "folder_suggestions_impossible";

/**
 * Prefixes the console messages of this loader.
 */
const LOG = "[Dovenix Folder Navigator]";

/** The location for which suggestions are requested */
export interface SuggestionPlace {
  /**
   * `#requestForPlace` puts this id at the top level of the request, and the two name fields below
   * into its `draft`.
   */
  currentFolderId: number;
  parentFolderName: string;
  ancestorFolderNames: string[];
}

export interface SuggestionLoaderOptions {
  place(): SuggestionPlace;
  /** Whether a folder already has this name, in lower case */
  isTaken(name: string): boolean;
  onStatus(status: SuggestionStatus): void;
  /** Called when a request has ended. `isAnswer` is true if suggestions have arrived, even an empty list. */
  onEnd(isAnswer: boolean): void;
}

/**
 * Turns a stored request into folder ids and names. `use` stores the request and `load` sends it
 * for the place that the options report then. The outcome is written to the public fields first
 * and announced through `onStatus` and `onEnd` afterwards, so the callbacks can read the fields.
 */
export class SuggestionLoader {
  /** The suggested folders and names, best first */
  folderIds: readonly number[] = [];
  names: readonly string[] = [];
  /** Shown instead of the folders */
  error = "";
  #status: SuggestionStatus = "idle";
  #request: FolderRecommendationRequest | null = null;
  /**
   * Only `load` raises this number. Each run keeps its own copy, and a run whose copy is no longer
   * equal has been overtaken and must change nothing.
   */
  #question = 0;
  readonly #options: SuggestionLoaderOptions;

  constructor(options: SuggestionLoaderOptions) {
    this.#options = options;
  }

  get status(): SuggestionStatus {
    return this.#status;
  }

  get hasRequest(): boolean {
    return this.#request !== null;
  }

  /** Increases with each request */
  get question(): number {
    return this.#question;
  }

  /**
   * Changes the recommendation request. `discardsOld` discards the old suggestions immediately instead of when the
   * answer arrives.
   */
  use(request: FolderRecommendationRequest | null, discardsOld = false): void {
    // Nothing is sent here; the new request is used by the next `load`.
    this.#request = request;
    if (!discardsOld) return;
    this.#forget();
    this.error = "";
    this.#setStatus(request ? "loading" : "none");
  }

  /** Invalidates pending answers. */
  forgetNames(): void {
    // The folder ids and the question number stay as they are.
    this.names = [];
  }

  /** Requests suggestions for the current location. */
  async load(): Promise<void> {
    // Counting comes before the first `await` and before the check for a request, so even a call
    // without a request makes earlier runs outdated.
    const question = ++this.#question;
    const isLatest = () => question === this.#question;
    if (!this.#request) {
      this.#forget();
      this.#end("none");
      return;
    }
    this.#setStatus("loading");
    let translations: FolderSuggestionTranslations | undefined;
    try {
      // Without this hook, `translations` stays undefined, and `suggestedNames` then uses the
      // labels of the suggestions and doesn't ask `isTaken`.
      translations = await navigatorHooks.loadFolderSuggestionTranslations?.(currentLanguage());
    } catch (error) {
      if (!isLatest()) return;
      console.error(`${LOG} The names of suggestions could not be loaded.`, error);
      this.#forget();
      this.error = lang("[[Folder suggestions could not be loaded. You can still choose or create a folder. =b4e504]]");
      this.#end("unavailable");
      return;
    }
    if (!isLatest()) return;
    // `#take` throws if a translation is missing. Both callers run this inside a `try`, so such an
    // answer ends like a failed request, or as "fallback" if the catalog had been loaded.
    const take = (answer: FolderNavigatorRecommendations | null | undefined, status: "ready" | "fallback") => {
      if (!isLatest()) return;
      this.#take(answer ?? {}, translations);
      this.#end(status);
    };
    // The place is read after waiting for the translations, so a location selected in the meantime
    // is the one asked about.
    const request = this.#requestForPlace(this.#request);
    if (request.recommender) await this.#askRecommender(request, take, isLatest);
    else await this.#askPage(request, take, isLatest);
  }

  async #askRecommender(request: FolderRecommendationRequest, take: Take, isLatest: () => boolean): Promise<void> {
    try {
      take(await request.recommender!(request), "ready");
    } catch (error) {
      // The old folders and names aren't cleared, so they can stay visible after a failure.
      if (!isLatest()) return;
      console.warn(`${LOG} Indexed recommendations are not available yet.`, error);
      this.#end("unavailable");
    }
  }

  async #askPage(request: FolderRecommendationRequest, take: Take, isLatest: () => boolean): Promise<void> {
    const { pageRecommender } = navigatorHooks;
    try {
      if (!pageRecommender) throw new Error("There is no source for suggestions.");
      const model = await pageRecommender.loadFolderRecommendationModel();
      if (!isLatest()) return;
      // Calculated before the catalog is requested, so that there is an answer to fall back on if
      // loading the catalog or using it fails.
      const withoutNames = pageRecommender.recommendFolderNavigatorWithTools(request, { model });
      try {
        const catalog = await pageRecommender.loadFolderRecommendationCatalog(model);
        if (isLatest())
          take(pageRecommender.recommendFolderNavigatorWithTools(request, { model, ...catalog }), "ready");
      } catch (error) {
        if (!isLatest()) return;
        console.error(`${LOG} There are no names to suggest.`, error);
        take(withoutNames, "fallback");
      }
    } catch (error) {
      if (!isLatest()) return;
      // Other failures may be temporary and keep the old suggestions. This code means that there
      // can be none, so they are discarded and the error's message is shown in their place.
      if (codeOf(error) !== NO_SUGGESTIONS) {
        console.warn(`${LOG} Recommendations are not available yet.`, error);
        this.#end("unavailable");
        return;
      }
      console.error(`${LOG} Recommendations aren't possible.`, error);
      reportCaughtError(error);
      this.#forget();
      this.error = error instanceof Error ? error.message : "";
      this.#end("error");
    }
  }

  #requestForPlace(request: FolderRecommendationRequest): FolderRecommendationRequest {
    // Copies the request, so the stored one can be reused for the next place. The names replace
    // those in the draft, while its other fields, such as a title, are kept.
    const { currentFolderId, ...names } = this.#options.place();
    return { ...request, currentFolderId, draft: { ...request.draft, ...names } };
  }

  #take(answer: FolderNavigatorRecommendations, translations: FolderSuggestionTranslations | undefined): void {
    this.error = "";
    // An id of "12" becomes 12, while one that isn't a number becomes NaN and is left out.
    this.folderIds = (answer.existingFolders ?? []).map(({ id }) => Number(id)).filter(Number.isFinite);
    this.names = suggestedNames(answer.newFolders ?? [], translations, this.#options.isTaken);
  }

  #forget(): void {
    this.folderIds = [];
    this.names = [];
  }

  #setStatus(status: SuggestionStatus): void {
    this.#status = status;
    this.#options.onStatus(status);
  }

  #end(status: SuggestionStatus): void {
    // The status is reported before the end. `onEnd` gets true for "fallback" too, since folders
    // have arrived then.
    this.#setStatus(status);
    this.#options.onEnd(status === "ready" || status === "fallback");
  }
}

type Take = (answer: FolderNavigatorRecommendations | null | undefined, status: "ready" | "fallback") => void;
