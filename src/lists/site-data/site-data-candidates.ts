/** Chooses the link whose page is read next. */

import { childrenInOrder, isPublicItem, LINK, type StackRecord } from "../../../shared/bookmarks/index.ts";
import { account, isAppFolderLink } from "../../server/state/index.ts";
import { isOpenInPanel } from "../panels/panel-kinds.ts";
import { folderPanels, panelId } from "../panels/panels.ts";

/** The first link of the open lists that still lacks its site data, from left to right and from top to bottom. */
export function nextBackgroundProxyRecord(visited: WeakSet<StackRecord>): StackRecord | undefined {
  const panels = folderPanels().filter((panel) => !panel.classList.contains("webfeed-list"));
  for (const folderId of new Set(panels.map(panelId))) {
    for (const record of childrenInOrder(account.stack, folderId)) {
      if (record.parse_date || visited.has(record) || isPending(record)) continue;
      if (isBackgroundProxyCandidate(record)) return record;
    }
  }
  return undefined;
}

/** Whether a link may get its site data in the background. */
export function isBackgroundProxyCandidate(record: StackRecord): boolean {
  const { ete_index, is_url, objWebFeed, parse_date, stack_id, value, web_data_id, webfeed_source } = record;
  return (
    is_url === LINK &&
    !parse_date &&
    /^(?:https?:)?\/\//i.test(value) &&
    Boolean(account.key_check || web_data_id) &&
    Number(ete_index ?? 0) === Number(account.ete_index ?? 0) &&
    !(objWebFeed || webfeed_source || isPublicItem(record)) &&
    // Somebody looks at it, and gets its data there.
    !isOpenInPanel(stack_id) &&
    !isAppFolderLink(value)
  );
}

/** Whether the server is at the link's page already, or done with it. Forgets what was noted for an earlier address. */
function isPending(record: StackRecord): boolean {
  const { _proxyPending: pending, value, web_data_id } = record;
  if (!pending) return false;
  if (pending.value === value && pending.web_data_id === Number(web_data_id)) return true;
  delete record._proxyPending;
  return false;
}
