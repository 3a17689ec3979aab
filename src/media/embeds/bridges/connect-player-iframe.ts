/** Controls the frames of the two services whose players have an API. Called by the builders of these players. */
import type { PlayerBridgeOptions } from "./player-bridge.ts";
import { SoundCloudBridge } from "./soundcloud-bridge.ts";
import { YouTubeBridge } from "./youtube-bridge.ts";

/** Connects to a frame that is already in the page. Returns the function that ends the connection. */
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
