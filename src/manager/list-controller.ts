/** Connects one visit of the page with its lists: moves of items move their rows too, and the account is loaded. */
import { listHooks } from "../lists/index.ts";
import { AppState } from "../server/state/index.ts";
import { makeAccountBox } from "./account-box.ts";
import { loadAccountLists } from "./account-load.ts";
import { bindLoadState } from "./load-state.ts";
import { placeItemAndRow } from "./place-item-and-row.ts";

/** Starts the first load; it goes on until the lists are there or the visit ends. */
export function installListController(visit: AbortSignal): void {
  AppState.bookmarks.alterStackOrder = placeItemAndRow;
  listHooks.makeHead = () => makeAccountBox(visit);
  const load = () => void loadAccountLists(visit);
  bindLoadState(load, visit);
  load();
}
