/** The folder chosen for a bookmark, in normalized form */
import type { EditorLocation } from "./types.ts";

export function normalizeLocation(location: Partial<EditorLocation> = {}): EditorLocation {
  const { newFolderName = "", parentId, virtualFolderNames = [] } = location;
  return {
    parentId: Number(parentId) || 0,
    virtualFolderNames: virtualFolderNames.map((name) => name.trim()).filter(Boolean),
    newFolderName: newFolderName.trim(),
  };
}

/** Two locations are the same if their keys are equal. */
export function locationKey({ newFolderName, parentId, virtualFolderNames }: EditorLocation): string {
  return JSON.stringify([parentId, virtualFolderNames, newFolderName]);
}
