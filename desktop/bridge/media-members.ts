/** The members of the bridge object about media: who may play, the detached player, the audio source, shared widgets. */
import { sharedTexture } from "electron";
import {
  type DesktopMediaBridge,
  type MediaOwnershipState,
  type MediaSource,
  SHARED_WIDGETS_ARGUMENT,
  type SubscriptionName,
  type Unsubscribe,
} from "../../shared/desktop/index.ts";
import { ask, deliver, listen, notice, request, stateSubscription, subscription, tell } from "./messages.ts";
import { drawSharedWidgets } from "./shared-widget-frames.ts";

/** A subscription to something that is on or off. */
function flagSubscription(name: SubscriptionName): (callback: (on: boolean) => void) => Unsubscribe {
  return (callback) => listen(name, (on) => callback(on === true));
}

/** Until the main process has said that no other page plays, this one doesn't. */
function subscribeToOwnership(): DesktopMediaBridge["onMediaPlayerBlocked"] {
  const subscribe = stateSubscription("onMediaPlayerBlocked", [true, null], (blocked, source) => [
    blocked === true,
    (source as MediaSource | undefined) ?? null,
  ]);
  let hasNews = false;
  listen("onMediaPlayerBlocked", () => {
    hasNews = true;
  });
  ask("readMediaOwnership").then(
    (answer) => {
      const { blocked, source } = answer as MediaOwnershipState;
      // The answer may be older than the news that came while it was on its way.
      if (!hasNews) deliver("onMediaPlayerBlocked", blocked, source);
    },
    (error) => console.error("[Dovenix desktop] Could not read media ownership.", error),
  );
  return subscribe;
}

/** The compact player's window grows by this much above it while a menu is open; the page leaves the room free. */
export function followMenuSpace(): void {
  listen("mediaMenuSpace", (height) => {
    if (typeof height !== "number" || !Number.isFinite(height) || height < 0) return;
    document.documentElement.style.setProperty("--media-menu-space", `${height}px`);
  });
}

const onStartMediaQueue: DesktopMediaBridge["onStartMediaQueue"] = (callback, watch) => {
  const ends = [
    subscription("onStartMediaQueue")(callback),
    listen("watchMediaQueue", (id) => watch(id as number | null)),
  ];
  tell("mediaQueueReady", true);
  return () => {
    if (ends.length === 0) return;
    for (const end of ends.splice(0)) end();
    tell("mediaQueueReady", false);
  };
};

/** Follows the main process's media events and answers the members for the page. */
export function createMediaMembers(): DesktopMediaBridge {
  followMenuSpace();
  // The platform calls this service an experiment: without it a page lacks these pictures and nothing else.
  if (sharedTexture) drawSharedWidgets(sharedTexture);
  return {
    setMediaActive: (active, scope) => tell("setMediaActive", active === true, scope),
    onMediaPlayerBlocked: subscribeToOwnership(),
    setMediaSource: notice("setMediaSource"),
    requestMediaTrack: request("requestMediaTrack"),
    onMediaTrackRequest: subscription("onMediaTrackRequest"),
    setManagerMediaFolder: notice("setManagerMediaFolder"),
    readManagerMediaFolder: request("readManagerMediaFolder"),
    setManagerMediaSearch: notice("setManagerMediaSearch"),
    onManagerMediaSearch: subscription("onManagerMediaSearch"),

    setMediaPlayback: notice("setMediaPlayback"),
    setTrayPlayer: notice("setTrayPlayer"),
    setPinnedMediaKeys: notice("setPinnedMediaKeys"),
    ...(process.platform === "darwin" && {
      takeMediaKeyTip: request("takeMediaKeyTip"),
      openMediaKeySettings: request("openMediaKeySettings"),
    }),
    onMediaToggle: subscription("onMediaToggle"),
    setEmptyQueueState: notice("setEmptyQueueState"),
    onStartMediaQueue,
    confirmStartMediaQueue: request("confirmStartMediaQueue"),

    detachMediaWindow: (reveal) => tell("detachMediaWindow", reveal === true),
    restoreMediaWindow: notice("restoreMediaWindow"),
    closeMediaWindow: request("closeMediaWindow"),
    openMediaManager: notice("openMediaManager"),
    setMediaFullscreen: (on) => tell("setMediaFullscreen", on === true),
    onMediaStage: flagSubscription("onMediaStage"),
    onMediaCompact: flagSubscription("onMediaCompact"),
    onMediaHover: flagSubscription("onMediaHover"),
    onMediaStandalone: stateSubscription("onMediaStandalone", [false], (standalone) => [standalone === true]),
    onMediaCurtain: subscription("onMediaCurtain"),
    completeMediaCurtain: notice("completeMediaCurtain"),
    onMediaTransition: subscription("onMediaTransition"),
    completeMediaTransition: (id, phase, reducedMotion) =>
      tell("completeMediaTransition", id, phase, reducedMotion === true),
    setMediaWidgetVisible: (visible, layout) => tell("setMediaWidgetVisible", visible === true, layout),
    setMediaMenuHeight: request("setMediaMenuHeight"),
    dragMediaWindow: notice("dragMediaWindow"),

    getAudioAnalysisSource: request("getAudioAnalysisSource"),

    ...(process.argv.includes(SHARED_WIDGETS_ARGUMENT) && { createSharedWidget: request("createSharedWidget") }),
    placeSharedWidget: notice("placeSharedWidget"),
    sendSharedWidgetInput: notice("sendSharedWidgetInput"),
    sharedWidgetScrollable: request("sharedWidgetScrollable"),
    releaseSharedWidget: notice("releaseSharedWidget"),
    controlSharedWidget: notice("controlSharedWidget"),
    onSharedWidgetState: subscription("onSharedWidgetState"),
  };
}
