/** Connects the frames of the two services whose players we drive. The builders of these players call it. */
import type { PlayerBridgeOptions } from "./player-bridge.ts";
import { SoundCloudBridge } from "./soundcloud-bridge.ts";
import { YouTubeBridge } from "./youtube-bridge.ts";

/** Takes a frame that is in the page already. The answer ends the connection. */
export function connectPlayerIframe(
  frame: HTMLIFrameElement,
  provider: "youtube" | "soundcloud",
  options: PlayerBridgeOptions = {},
  view: Window = window,
): () => void {
  const Bridge = provider === "youtube" ? YouTubeBridge : SoundCloudBridge;
  const bridge = new Bridge(frame, options, view);
  return () => bridge.detach();
}
