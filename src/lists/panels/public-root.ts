/** The initial state of a public collection: only its first panel is open. Kiosks return to it. */
import { account, isPublicPage } from "../../server/state/index.ts";
import { filterRows } from "../rows/folder-rows.ts";
import { endPathAt } from "./open-path.ts";
import { closePanelsAfter, markOpenRow, panelStrip } from "./panels.ts";

/** Returns a public collection to its initial view. */
export function resetPublicCollectionView(): void {
  const strip = panelStrip();
  const [root] = strip.panels;
  if (!isPublicPage() || !root) return;
  account.proc.search.closeSearch?.();
  closePanelsAfter(root);
  markOpenRow(root);
  for (const row of root.querySelectorAll(".menuItem.focus")) row.classList.remove("focus", "focus-visible");
  filterRows(root, "");
  endPathAt(root);
  strip.scrollPort.scrollLeft = 0;
  strip.scrollPort.scrollTop = 0;
}
