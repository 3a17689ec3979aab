/** The folder that the user has open while using the player. */
import type { PanelStrip } from "../../../lists/index.ts";

/** The id of the last folder open in a strip, or null */
export function lastOpenFolderId(strip: Pick<PanelStrip, "panels"> | null | undefined): string | null {
  const folder = strip?.panels.findLast((panel) => panel.matches(".menuList:not(.bookmark)"));
  return folder?.getAttribute("parent_id") ?? null;
}
