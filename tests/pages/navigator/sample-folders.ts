/** Sample folders: those of a person who is looking for a flat, and those of one with thousands of folders. */
import type { NavigatorLocation } from "../../../src/folders/navigator/index.ts";

/**
 * Parent 0 is the root, which sampleFolders() adds. Each parent stands before its children: 11
 * holds 73, and 73 holds 74.
 */
const FOLDERS: readonly [id: number, parentId: number, name: string][] = [
  [11, 0, "Kitchen"],
  [12, 0, "Reading pile"],
  [10, 0, "Flat hunt"],
  [14, 0, "Music"],
  [15, 0, "Studio Halm"],
  [17, 0, "Balcony garden"],
  [13, 0, "Geschenkideen"],
  [19, 0, "Papers to cite"],
  [42, 10, "Leipzig"],
  [46, 10, "Dresden"],
  [44, 10, "Umzug & Behörden"],
  [68, 42, "Besichtigungen"],
  [67, 42, "Too small, but lovely"],
  [71, 44, "Wohnungsübergabe"],
  [72, 12, "Wohnen auf dem Land"],
  [73, 11, "Café"],
  [74, 73, "Recipes"],
];

/** A folder that contains 2,000 folders */
export const LARGE_FOLDER = 1000;

export function sampleFolders(rootLabel: string, isLarge: boolean): NavigatorLocation[] {
  const folders = FOLDERS.map(([id, parentId, name]) => ({ id, parentId, name }));
  // Index 0 is the archive, and 1 to 2000 lie directly in it. Later ones go into a third of their
  // index: 2001 into 1667, 4999 into 2666. These parents are all direct children of the archive,
  // so no cycle can arise. Ids from 1000 on don't meet those of the small list.
  const more = isLarge
    ? Array.from({ length: 5000 }, (_, index) => ({
        id: LARGE_FOLDER + index,
        parentId: index === 0 ? 0 : index <= 2000 ? LARGE_FOLDER : LARGE_FOLDER + Math.floor(index / 3),
        name: index === 0 ? "Archive" : `${["Rezepte", "Café", "Übersicht", "Notes"][index % 4]} ${index}`,
      }))
    : [];
  // The root comes first and is the only entry without a parentId.
  return [{ id: 0, name: rootLabel }, ...folders, ...more];
}
