/** The parts of the bridge script. It runs next to the pages, so the main process can't import anything from here. */
export { createEmptyPlayerBridge } from "./empty-player-bridge.ts";
export { createMediaMembers } from "./media-members.ts";
export { listen, notice, request, stateSubscription, subscription, tell } from "./messages.ts";
export { createSharedWidgetBridge } from "./shared-widget-bridge.ts";
