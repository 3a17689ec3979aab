/**
 * Loads the buttons for saved pages with the first details that show them. Only browsers have the extension that saves
 * pages.
 */
import type { StackRecord } from "../../../shared/bookmarks/index.ts";
import { isOutsideDesktop } from "../../core/preferences/index.ts";

async function loadButtons(record: StackRecord, isCurrent: () => boolean): Promise<readonly HTMLElement[]> {
  const { makeSnapshotButtons } = await import("./snapshot-buttons.ts");
  return makeSnapshotButtons(record, isCurrent);
}

/** Creates the buttons for a link's web page; undefined in the desktop application. */
export const makeSnapshotButtons: typeof loadButtons | undefined = isOutsideDesktop ? loadButtons : undefined;
