/** The media members of the bridge object: who may play, the detached player, the audio source and shared widgets. */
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

/** Returns a subscription to something that is on or off. */
function flagSubscription(name: SubscriptionName): (callback: (on: boolean) => void) => Unsubscribe {
  return (callback) => listen(name, (on) => callback(on === true));
}

/** The page counts as blocked until the main process has said that no other page is playing. */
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
      // If there was a message in the meantime, it is newer than this answer.
      if (!hasNews) deliver("onMediaPlayerBlocked", blocked, source);
    },
    (error) => console.error("[Dovenix desktop] Could not read media ownership.", error),
  );
  return subscribe;
}

/**
 * Sets how much taller the compact player's window has become to make room for an open menu. The page leaves this space
 * free.
 */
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

/** Listens to the main process's media events and returns the members for the page. */
export function createMediaMembers(): DesktopMediaBridge {
  followMenuSpace();
  // This is an experimental feature of Electron. Without it, only these pictures are missing.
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
