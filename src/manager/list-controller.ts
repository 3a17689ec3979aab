/** Connects a visit of the page with its lists: makes moves of items move their rows, and loads the account. */
import { listHooks } from "../lists/index.ts";
import { AppState } from "../server/state/index.ts";
import { makeAccountBox } from "./account-box.ts";
import { loadAccountLists } from "./account-load.ts";
import { bindLoadState } from "./load-state.ts";
import { placeItemAndRow } from "./place-item-and-row.ts";

/** Starts the first load, which continues until the lists are there or the visit ends. */
export function installListController(visit: AbortSignal): void {
  AppState.bookmarks.alterStackOrder = placeItemAndRow;
  listHooks.makeHead = () => makeAccountBox(visit);
  const load = () => void loadAccountLists(visit);
  bindLoadState(load, visit);
  load();
}
