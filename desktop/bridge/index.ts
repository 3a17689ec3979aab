/** What the bridge script is made of. It runs beside the pages: the main process takes nothing from here. */
export { createEmptyPlayerBridge } from "./empty-player-bridge.ts";
export { createMediaMembers } from "./media-members.ts";
export { listen, notice, request, stateSubscription, subscription, tell } from "./messages.ts";
export { createSharedWidgetBridge } from "./shared-widget-bridge.ts";
