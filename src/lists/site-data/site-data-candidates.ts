/** Decides which link's web page is read next. */
import { childrenInOrder, isPublicItem, LINK, type StackRecord } from "../../../shared/bookmarks/index.ts";
import { account, isAppFolderLink } from "../../server/state/index.ts";
import { isOpenInPanel } from "../panels/panel-kinds.ts";
import { folderPanels, panelId } from "../panels/panels.ts";

/** Returns the first link in the open lists that still lacks site data, from left to right and top to bottom. */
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

/** Whether a link can get its site data in the background */
export function isBackgroundProxyCandidate(record: StackRecord): boolean {
  const { ete_index, is_url, objWebFeed, parse_date, stack_id, value, web_data_id, webfeed_source } = record;
  return (
    is_url === LINK &&
    !parse_date &&
    /^(?:https?:)?\/\//i.test(value) &&
    Boolean(account.key_check || web_data_id) &&
    Number(ete_index ?? 0) === Number(account.ete_index ?? 0) &&
    !(objWebFeed || webfeed_source || isPublicItem(record)) &&
    // Open links load their data in the details.
    !isOpenInPanel(stack_id) &&
    !isAppFolderLink(value)
  );
}

/** Whether the server is already reading the link's page, or has finished. Removes a note about an earlier address. */
function isPending(record: StackRecord): boolean {
  const { _proxyPending: pending, value, web_data_id } = record;
  if (!pending) return false;
  if (pending.value === value && pending.web_data_id === Number(web_data_id)) return true;
  delete record._proxyPending;
  return false;
}
