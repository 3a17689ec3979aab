/** The contents of all folders of a tree, counted in one pass, for pages without an index */
import { FOLDER, LINK, type StackMap, type StackRecord } from "../../../shared/bookmarks/index.ts";
import {
  buildBookmarkProfile,
  buildFolderNameProfile,
  type EvidenceProfile,
  mergeEvidenceProfile,
  scoreProfiles,
} from "./evidence.ts";
import { buildFolderLocations } from "./folder-locations.ts";
import type { FolderContext } from "./types.ts";

/** The evidence of each folder: its own name, related folders, and everything below it */
export function buildFolderProfiles(tree: StackMap = {}): Map<number, EvidenceProfile> {
  // A parent without children or an entry without a first record is skipped, so gaps in the tree
  // don't throw.
  const records = Object.values(tree).flatMap((children) =>
    Object.values(children ?? {}).flatMap((entry) => (entry?.[0] ? [entry[0]] : [])),
  );
  // Ids are converted to numbers because they are also compared with `parent_id`. If two folders
  // have the same id, the later one stays.
  const folders = new Map(
    records.filter(({ is_url }) => Number(is_url) === FOLDER).map((record) => [Number(record.stack_id), record]),
  );
  // Lists the folders above a record, the direct parent first. The record's own id counts as
  // visited from the start, so a loop ends: if 5 is in 7 and 7 is in 5, the list for 5 is just 7.
  const above = (record: StackRecord) => {
    const ancestors: StackRecord[] = [];
    const visited = new Set([Number(record.stack_id)]);
    for (let at = folders.get(Number(record.parent_id)); at && !visited.has(Number(at.stack_id)); ) {
      visited.add(Number(at.stack_id));
      ancestors.push(at);
      at = folders.get(Number(at.parent_id));
    }
    return ancestors;
  };

  // Each folder needs its profile before the loop below, because a record may come before the
  // folders that contain it.
  const profiles = new Map([...folders].map(([id, { nickname }]) => [id, buildFolderNameProfile(nickname)] as const));
  for (const record of records) {
    const ancestors = above(record);
    // Comparing the record itself, not just its id, keeps a second record with the same id from
    // merging its ancestors into this folder.
    const own = folders.get(Number(record.stack_id)) === record ? profiles.get(Number(record.stack_id)) : undefined;
    const evidence =
      Number(record.is_url) === LINK ? buildBookmarkProfile(record) : buildFolderNameProfile(record.nickname, 4);
    for (const [distance, ancestor] of ancestors.entries()) {
      // The parent's name has distance 0 and gets 4; names further up get 2.
      if (own) mergeEvidenceProfile(own, buildFolderNameProfile(ancestor.nickname, distance ? 2 : 4));
      mergeEvidenceProfile(profiles.get(Number(ancestor.stack_id))!, evidence);
    }
  }
  return profiles;
}

/** Prepares the folders of a tree for requests. */
export function buildFolderRecommendationContext(tree: StackMap = {}, rootLabel = "Home"): FolderContext {
  const profiles = buildFolderProfiles(tree);
  return {
    locations: buildFolderLocations(tree, rootLabel),
    historyScores: (draftProfile) =>
      new Map([...profiles].map(([id, profile]) => [id, scoreProfiles(draftProfile, profile)])),
  };
}
