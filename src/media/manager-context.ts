/** What the player needs to know about the manager's lists while none of its items is open there */
import { viewsOf } from "../details/view/index.ts";
import { navigateToItem, type PanelStrip } from "../lists/index.ts";
import type { MediaHostContext } from "./player/session/index.ts";
import type { AccountGuard } from "./player/state/index.ts";

export function managerStrip(): PanelStrip | null {
  return document.querySelector<PanelStrip>("#menuStack");
}

export function makeHostContext(view: AccountGuard, startup = false): MediaHostContext {
  return {
    view,
    startup,
    root: () => managerStrip()?.querySelector(":scope > .menuList")?.getAttribute("parent_id") ?? null,
    beforeNavigate: () => Promise.all(viewsOf().map((details) => details.flushDetails())),
    navigate: navigateToItem,
  };
}
