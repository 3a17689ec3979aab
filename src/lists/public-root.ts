/** What a public collection shows before anybody has opened anything: its first panel alone. Kiosks return to it. */
import { account, isPublicPage } from "./account.ts";
import { neighbours } from "./neighbours.ts";
import { closePanelsAfter, markOpenRow, panelId, panelStrip } from "./panels.ts";

/** Tells the styles whether a public collection shows its first panel alone. */
export function syncPublicRootClosedState(): void {
  const isClosed =
    isPublicPage() && !account.boolBookmarkOpen && !account.boolSearchOpen && panelStrip().panels.length === 1;
  document.body.classList.toggle("public-root-closed", isClosed);
}

/** Brings a public collection back to how it began. */
export function resetPublicCollectionView(): void {
  const strip = panelStrip();
  const [root] = strip.panels;
  if (!isPublicPage() || !root) return;
  neighbours.search.close();
  closePanelsAfter(root);
  markOpenRow(root);
  for (const row of root.querySelectorAll(".menuItem.focus")) row.classList.remove("focus", "focus-visible");
  account.currentList = root;
  account.intParent = panelId(root);
  account.boolBookmarkOpen = false;
  syncPublicRootClosedState();
  strip.scrollPort.scrollLeft = 0;
}
