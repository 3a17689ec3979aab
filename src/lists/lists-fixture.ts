/** For page tests: an account with its lists on the page */
import "../core/styles/base.css";
import { makeStackMap } from "../../shared/bookmarks/placement.ts";
import { FOLDER, LINK, type StackRecord, TEXT_DOCUMENT } from "../../shared/bookmarks/stack-record.ts";
import { installBookmarks } from "../bookmarks/index.ts";
import { installPagePlugins } from "../core/page-plugins/index.ts";
import { installTestServices } from "../server/requests/request-fixture.ts";
import { account } from "../server/state/index.ts";
import { installLists, listHooks, loadMenu, registerPanelKind, startPath } from "./index.ts";
import { listOf, panelStrip, rowId } from "./panels/panels.ts";
import { definePanelStrip } from "./strip/index.ts";

installPagePlugins();
installBookmarks();
installLists();

/** Returns a link, or another item if the fields say so. */
export function item(stack_id: number, parent_id: number, order_id: number, fields: Partial<StackRecord> = {}) {
  const texts = { nickname: `Item ${stack_id}`, value: `https://example.org/${stack_id}`, icon: "" };
  return { stack_id, parent_id, order_id, is_url: LINK, ete_index: 0, ...texts, ...fields } as StackRecord;
}

export function folder(stack_id: number, parent_id: number, order_id: number): StackRecord {
  return item(stack_id, parent_id, order_id, { is_url: FOLDER, value: "" });
}

export function links(parentId: number, firstId: number, count: number): StackRecord[] {
  return Array.from({ length: count }, (_, index) => item(firstId + index, parentId, index + 1));
}

/** Opens an account with these items. Subsystems that build on the lists are missing unless the test adds them. */
export async function openLists(records: readonly StackRecord[], state: Partial<typeof account> = {}): Promise<void> {
  installTestServices();
  for (const hook of Object.keys(listHooks)) delete listHooks[hook as keyof typeof listHooks];
  for (const kind of [LINK, TEXT_DOCUMENT] as const) registerPanelKind(kind, undefined);
  document.body.className = "";
  document.body.innerHTML = '<dovenix-panel-strip id="menuStack"></dovenix-panel-strip>';
  history.replaceState(null, "", location.pathname);
  definePanelStrip();
  Object.assign(account, {
    hash: "a".repeat(30),
    layout: "user",
    name: "Marlene Voss",
    key_check: "",
    settings: { config: {}, ui: {} },
    stack: makeStackMap(records),
    sync: 1,
    web_feeds: {},
    web_feed_can_write: false,
    unloading: false,
    ...state,
  });
  startPath(state.intParent);
  await loadMenu(true);
}

export function row(id: number): HTMLElement {
  return document.querySelector<HTMLElement>(`#menuStack .menuItem.stack_id_${id}`)!;
}

/** The ids of the folders, links and documents in the open panels */
export const openPanels = () => panelStrip().panels.map((panel) => Number(panel.getAttribute("parent_id")));
export const rowsOf = (panel: HTMLElement) =>
  [...listOf(panel).querySelectorAll(":scope > .menuItem")].map((each) => rowId(each));

/** Clicks a row as a user would. */
export function click(id: number, keys: MouseEventInit = {}): void {
  row(id).dispatchEvent(new MouseEvent("click", { bubbles: true, cancelable: true, detail: 1, ...keys }));
}
