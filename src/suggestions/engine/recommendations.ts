/** Suggests existing folders for a bookmark, and names for new ones. Used by the page and by the worker. */
import type { FolderNavigatorRecommendations, FolderRecommendationRequest } from "../types.ts";
import { recommendAssociatedFolders } from "./associated-folders.ts";
import { type CategoryIndex, knownCategories } from "./categories.ts";
import { buildDraftProfile, normalizedPhrase } from "./evidence.ts";
import { buildFolderRecommendationContext } from "./folder-profiles.ts";
import { recommendNewFolders } from "./new-folders.ts";
import { type FolderScore, inTextOrder, scoreFolders, withScore } from "./score-folders.ts";
import type {
  FolderCategory,
  FolderContext,
  FolderWildcardAssociation,
  ScoredFolderLocation,
  ScoredNewFolder,
} from "./types.ts";

/** The available names for new folders */
export interface FolderRecommendationCatalog {
  readonly categories: readonly FolderCategory[];
  readonly categoryIndex: CategoryIndex;
  readonly wildcardCategories: readonly FolderWildcardAssociation[];
}

export interface RecommendationAnswer extends FolderNavigatorRecommendations {
  existingFolders: readonly ScoredFolderLocation[];
  newFolders: readonly ScoredNewFolder[];
  catalogAvailable: boolean;
}

/**
 * Sorts folders by their content and the meaning of their names. A folder includes the evidence of everything below it,
 * so it would always come before its subfolders. If its best subfolder has at least half as much, the folder is
 * therefore moved directly behind that one.
 */
function inOrderOfUse(folders: readonly FolderScore[]): FolderScore[] {
  const worth = ({ bookmarkHistoryScore, semanticRank }: FolderScore) => bookmarkHistoryScore + semanticRank;
  const ordered = folders.toSorted(
    (one, other) => worth(other) - worth(one) || inTextOrder(one.location.path, other.location.path),
  );
  const byId = new Map(ordered.map((folder) => [folder.location.id, folder]));
  const bestBelow = new Map<FolderScore, FolderScore>();
  for (const folder of ordered) {
    const parent = byId.get(folder.location.parentId ?? 0);
    if (parent && !bestBelow.has(parent) && 2 * worth(folder) >= worth(parent)) bestBelow.set(parent, folder);
  }
  const behind = new Map([...bestBelow].map(([parent, folder]) => [folder, parent]));
  const placed = new Set<FolderScore>();
  for (const folder of ordered) {
    if (bestBelow.has(folder)) continue;
    for (let next: FolderScore | undefined = folder; next && !placed.has(next); next = behind.get(next)) {
      placed.add(next);
    }
  }
  // In a damaged tree, folders may contain each other.
  return [...placed, ...ordered.filter((folder) => !placed.has(folder))];
}

/** Answers a question synchronously. Without a catalog, no names are suggested. */
export function recommendFolderNavigatorWithTools(
  request: FolderRecommendationRequest & { context?: FolderContext | undefined },
  catalog: Partial<FolderRecommendationCatalog> = {},
): RecommendationAnswer {
  const { draft = {}, limit = 3, stacksByParent: tree = {}, suppressExistingFolders } = request;
  const { categories = [], categoryIndex, wildcardCategories = [] } = catalog;
  const rootLabel = request.rootLabel || "Home";
  const context = request.context ?? buildFolderRecommendationContext(tree, rootLabel);
  const currentFolderId = Number(request.currentFolderId) || 0;
  const draftProfile = buildDraftProfile(draft);
  const catalogAvailable = categories.length + wildcardCategories.length > 0;

  let existingFolders: ScoredFolderLocation[] = [];
  if (!suppressExistingFolders) {
    existingFolders = inOrderOfUse(scoreFolders(draftProfile, context, { categories, currentFolderId }))
      .slice(0, Math.max(0, limit))
      .map(withScore);
    // The suggestions are shown in pairs.
    if (limit === 2 || limit === 4) existingFolders.length -= existingFolders.length % 2;
  }

  const { locations } = context;
  const childNames = locations.filter(({ id, parentId }) => id && parentId === currentFolderId).map(({ name }) => name);
  const currentName = currentFolderId ? locations.find(({ id }) => id === currentFolderId)?.name : "";
  const parentName = (draft.parentFolderName || currentName || "").trim();
  const placeNames = [parentName, ...(draft.ancestorFolderNames ?? [])].map((name) => String(name).trim());
  const blocked = new Set(placeNames.map(normalizedPhrase).filter(Boolean));

  const associated = parentName
    ? recommendAssociatedFolders(parentName, draft, categories, {
        draftProfile,
        existingNames: [...childNames, ...placeNames],
        limit,
      })
    : [];
  const fitting = catalogAvailable
    ? recommendNewFolders(draft, tree, categories, {
        context,
        categoryIndex,
        draftProfile,
        limit,
        rootLabel,
        wildcardCategories,
      })
    : [];
  const namesOf = new Map(knownCategories(categories).map(({ category, names }) => [category.id, names]));
  const isBlocked = ({ id, label }: ScoredNewFolder) =>
    blocked.has(normalizedPhrase(label)) || Boolean(namesOf.get(id)?.some(({ phrase }) => blocked.has(phrase)));
  const newFolders = new Map<string, ScoredNewFolder>();
  for (const folder of [...associated, ...fitting]) {
    if (!newFolders.has(folder.id) && !isBlocked(folder)) newFolders.set(folder.id, folder);
  }
  return { existingFolders, newFolders: [...newFolders.values()].slice(0, Math.max(0, limit)), catalogAvailable };
}
