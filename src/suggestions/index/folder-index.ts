/**
 * The folders and links of an account, prepared for suggesting where a bookmark belongs. It is updated item by item.
 * Folders don't store the totals of their contents: a request calculates them for its own few words, so that a change
 * only costs as much as its item.
 */
import { FOLDER, uniqueTagTokens } from "../../../shared/bookmarks/index.ts";
import { buildBookmarkProfile, buildDraftProfile, buildFolderNameProfile } from "../engine/evidence.ts";
import { downwards, FolderLocator } from "../engine/folder-locations.ts";
import {
  type FolderRecommendationCatalog,
  type RecommendationAnswer,
  recommendFolderNavigatorWithTools,
} from "../engine/recommendations.ts";
import { recommendTags, type TagOptions, type TagSuggestions } from "../engine/tag-suggestions.ts";
import type { FolderLocation, FolderRecommendationRequest, LocatedDraft } from "../types.ts";
import { type CompactProfile, compactProfile } from "./compact-profile.ts";
import { FolderSums } from "./folder-sums.ts";
import type { IndexStackRecord } from "./index-record.ts";
import { TagStatistics } from "./tag-statistics.ts";

export interface FolderEntry {
  readonly id: number;
  readonly parentId: number;
  readonly name: string;
  /** The evidence of its name, with a weight of 1 per word */
  readonly profile: CompactProfile;
}

export interface BookmarkEntry {
  readonly id: number;
  readonly parentId: number;
  readonly tags: readonly string[];
  readonly profile: CompactProfile;
}

/** A request, as it is sent by the page */
export type FolderQuestion = Omit<FolderRecommendationRequest, "recommender" | "stacksByParent">;

export interface TagQuestion extends TagOptions {
  draft?: LocatedDraft;
}

const UNTITLED = "Untitled folder";
const ROOT_LABEL = "Home";
/** How many links are processed in one step */
const LINKS_PER_STEP = 2000;

export class FolderRecommendationIndex {
  readonly #catalog: Partial<FolderRecommendationCatalog>;
  #folders = new Map<number, FolderEntry>();
  #bookmarks = new Map<number, BookmarkEntry>();
  #tags = new TagStatistics();
  readonly #locator = new FolderLocator(ROOT_LABEL);
  #locations: readonly FolderLocation[] | undefined;
  /** Each folder after its parent */
  #downwards: readonly FolderEntry[] = [];
  #generation = 0;

  constructor(catalog: Partial<FolderRecommendationCatalog> = {}) {
    this.#catalog = catalog;
  }

  /** Increases whenever answers may change. */
  get generation(): number {
    return this.#generation;
  }

  /** False while names and paths are outdated */
  get hasLocations(): boolean {
    return this.#locations !== undefined;
  }

  get folders(): ReadonlyMap<number, FolderEntry> {
    return this.#folders;
  }

  get bookmarks(): ReadonlyMap<number, BookmarkEntry> {
    return this.#bookmarks;
  }

  reset(): void {
    this.#folders = new Map();
    this.#bookmarks = new Map();
    this.#tags = new TagStatistics();
    this.#locations = undefined;
    this.#generation++;
  }

  /** Adds an item or updates it. */
  upsert(item: IndexStackRecord): void {
    const { is_url, parent_id: parentId, stack_id: id } = item;
    if (is_url === FOLDER) {
      const name = item.nickname.trim() || UNTITLED;
      const before = this.#folders.get(id);
      // Changing the order of folders has no effect here.
      if (before?.name !== name || before.parentId !== parentId) this.putFolder({ id, parentId, name });
    } else {
      const tags = uniqueTagTokens(item.tags).map(({ value }) => value);
      this.putBookmark({ id, parentId, tags, profile: compactProfile(buildBookmarkProfile(item)) });
    }
  }

  putFolder(folder: Omit<FolderEntry, "profile">): void {
    this.#folders.set(folder.id, { ...folder, profile: compactProfile(buildFolderNameProfile(folder.name, 1)) });
    this.#locations = undefined;
    this.#generation++;
  }

  putBookmark(bookmark: BookmarkEntry): void {
    this.#forgetBookmark(bookmark.id);
    this.#bookmarks.set(bookmark.id, bookmark);
    this.#tags.count(bookmark.tags);
    this.#generation++;
  }

  /** Removes a link, or folders with everything below them. First update items that were moved out of these folders. */
  remove(ids: readonly number[]): void {
    const removed = new Set<number>();
    for (const id of ids) {
      if (this.#folders.has(id)) removed.add(id);
      else this.#forgetBookmark(id);
    }
    this.#generation++;
    if (!removed.size) return;
    for (let before = 0; before < removed.size; ) {
      before = removed.size;
      for (const { id, parentId } of this.#folders.values()) if (removed.has(parentId)) removed.add(id);
    }
    for (const id of removed) this.#folders.delete(id);
    for (const { id, parentId } of this.#bookmarks.values()) if (removed.has(parentId)) this.#forgetBookmark(id);
    this.#locations = undefined;
  }

  #forgetBookmark(id: number): void {
    const bookmark = this.#bookmarks.get(id);
    if (!bookmark) return;
    this.#tags.count(bookmark.tags, -1);
    this.#bookmarks.delete(id);
  }

  /** Updates names and paths, once for all previous changes. */
  locate(): void {
    const folders = downwards(this.#folders);
    this.#locations = this.#locator.locate(folders);
    this.#downwards = [...folders.values()];
  }

  /** Answers a request in steps. The generator's return value is the answer. The index must not change in between. */
  *answerFolderQuery(question: FolderQuestion): Generator<void, RecommendationAnswer> {
    if (!this.#locations) this.locate();
    const sums = new FolderSums(buildDraftProfile(question.draft), this.#downwards);
    const links = this.#bookmarks.values();
    while (sums.addLinks(links, LINKS_PER_STEP)) yield;
    sums.addToParents();
    yield;
    const historyScores = sums.score(this.#folders);
    yield;
    const context = { locations: this.#locations!, historyScores: () => historyScores };
    return recommendFolderNavigatorWithTools({ ...question, context }, this.#catalog);
  }

  recommendTags({ draft = {}, ...options }: TagQuestion): TagSuggestions {
    const { categories = [], categoryIndex } = this.#catalog;
    const enteredTags = uniqueTagTokens(draft.tags).map(({ value }) => value);
    return recommendTags(draft, this.#tags.saved(), categories, categoryIndex, { ...options, enteredTags });
  }
}
