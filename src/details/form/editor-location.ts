/** The place that is chosen for a bookmark, in its sound form. */
import type { EditorLocation } from "./types.ts";

export function normalizeLocation(location: Partial<EditorLocation> = {}): EditorLocation {
  const { newFolderName = "", parentId, virtualFolderNames = [] } = location;
  return {
    parentId: Number(parentId) || 0,
    virtualFolderNames: virtualFolderNames.map((name) => name.trim()).filter(Boolean),
    newFolderName: newFolderName.trim(),
  };
}

/** Two places are the same when their keys are. */
export function locationKey({ newFolderName, parentId, virtualFolderNames }: EditorLocation): string {
  return JSON.stringify([parentId, virtualFolderNames, newFolderName]);
}
