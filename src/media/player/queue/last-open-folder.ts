/** The folder that people look at while they use the player. */
import type { PanelStrip } from "../../../lists/index.ts";

/** The id of the last folder that is open in a strip; null when none is. */
export function lastOpenFolderId(strip: Pick<PanelStrip, "panels"> | null | undefined): string | null {
  const folder = strip?.panels.findLast((panel) => panel.matches(".menuList:not(.bookmark)"));
  return folder?.getAttribute("parent_id") ?? null;
}
