/**
 * Tools around the folder lists: the menus that sort a folder and make new things in it, the work that fills in what links
 * lack while nobody is busy, and dragging by finger. Importing this puts them into the lists.
 */
import "../../core/ui/button-loader.ts";
import { q } from "../../core/q/index.ts";
import { neighbours as syncNeighbours } from "../../server/sync/index.ts";
import { account } from "../account.ts";
import { neighbours } from "../neighbours.ts";
import { stackMenu } from "../stack-menu.ts";
import { backgroundProxy } from "./background-proxy.ts";
import { canUsePrivateProxy } from "./can-use-private-proxy.ts";
import { installCreationMenu } from "./creation-menu.ts";
import { isBackgroundProxyCandidate } from "./site-data-candidates.ts";
import { fillNewLink, takeFollowedPage } from "./site-data-of-link.ts";

export { applyPreparedProxyIcons } from "./apply-site-data.ts";
export { backgroundProxy } from "./background-proxy.ts";
export { backgroundProxyActivityGate } from "./list-activity.ts";
export { neighbours, type PrivateWebsiteDetails } from "./neighbours.ts";
export { attachTouchDrag, type TouchDragOptions } from "./touch-drag.ts";

stackMenu.applyProxySyncResult = takeFollowedPage;
neighbours.siteData.wake = backgroundProxy.wakeBackgroundProxyProcessing;
syncNeighbours.details.loadSiteData = (record, suggestOnly, onDone) => {
  // A title that was given stays. What else the link lacks comes while nobody is busy.
  const isFilledNow = !suggestOnly && !account.key_check && canUsePrivateProxy() && isBackgroundProxyCandidate(record);
  const filled = isFilledNow ? fillNewLink(record) : Promise.resolve();
  filled
    .catch((error: unknown) => console.warn(`No site data for the new item ${record.stack_id}.`, error))
    .finally(onDone);
};
neighbours.installCreationMenu = installCreationMenu;
neighbours.openSortMenu = async (button) => {
  q(button).buttonLoading();
  const { stackSortMenu } = await import("./sort-menu.ts").finally(() => q(button).buttonStopLoading());
  stackSortMenu.open(button);
  if ((await stackSortMenu.waitForClose()) && button.isConnected) q(button).smartFocus();
};
