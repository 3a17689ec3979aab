/**
 * A player in a hidden window, as the page sees it: a canvas that shows its picture and forwards clicks and keys to it.
 */
import type {
  DovenixDesktop,
  SharedWidgetIdentity,
  SharedWidgetStatus,
  WidgetCapability,
} from "../../../../shared/desktop/index.ts";
import { makeElement } from "../../../core/ui/index.ts";
import type { EmbedBuildOptions, EmbedHandle, MediaAttribution, PlayerController } from "../../types/index.ts";
import { providerName } from "../registry.ts";
import { followPlace } from "./follow-place.ts";
import { forwardInput } from "./forward-input.ts";

/**
 * Opens the player. Resolves with null if it is no longer needed by then; rejects if the desktop application refuses.
 */
export async function createSharedWidgetHost(
  identity: SharedWidgetIdentity,
  options: EmbedBuildOptions,
): Promise<EmbedHandle | null> {
  const bridge = window.dovenixDesktop!;
  const { token } = await bridge.createSharedWidget!(identity, options.autoplay === true);
  if (options.isCurrent?.() === false) {
    bridge.releaseSharedWidget(token);
    return null;
  }
  const canvas = makeElement("canvas", "desktop-media-canvas");
  canvas.dataset["sharedWidget"] = String(token);
  canvas.tabIndex = 0;
  canvas.role = "application";
  canvas.ariaLabel = providerName(identity.provider);
  const ended = new AbortController();
  const player = new HostedPlayer(bridge, token, canvas, options);
  ended.signal.addEventListener(
    "abort",
    bridge.onSharedWidgetState((of, report) => of === token && player.take(report)),
  );
  return {
    element: canvas,
    mount() {
      // Like a frame, the canvas counts as loaded once it shows anything.
      const onPicture = () => canvas.dispatchEvent(new Event("load"));
      canvas.addEventListener("shared-widget-frame", onPicture, { signal: ended.signal });
      followPlace(canvas, (geometry) => bridge.placeSharedWidget(token, geometry), ended.signal);
      forwardInput(canvas, bridge, token, ended.signal);
    },
    destroy() {
      if (ended.signal.aborted) return;
      ended.abort();
      bridge.releaseSharedWidget(token);
    },
  };
}

class HostedPlayer {
  readonly #tell: (action: string, value?: number) => void;
  readonly #canvas: HTMLCanvasElement;
  readonly #options: EmbedBuildOptions;
  #capabilities: readonly WidgetCapability[] = [];
  #position = 0;

  constructor(bridge: DovenixDesktop, token: number, canvas: HTMLCanvasElement, options: EmbedBuildOptions) {
    this.#tell = (action, value) => bridge.controlSharedWidget(token, action, value);
    this.#canvas = canvas;
    this.#options = options;
  }

  take(report: SharedWidgetStatus): void {
    const { attribution, blocked, capabilities, ended, failed, failureReason, fullscreen, playing, position } = report;
    const { onController, onEnded, onFullscreenRequest, onReady, onState, systemTransport } = this.#options;
    this.#position = position ?? this.#position;
    if (capabilities) {
      const had = this.#capabilities.length > 0;
      this.#capabilities = capabilities;
      // The session reads the capabilities each time, so only report when control becomes possible or impossible.
      if (had !== capabilities.length > 0) onController?.(had ? null : this.#controller());
    }
    if (report.ready) onReady?.();
    if (playing !== undefined || blocked || attribution !== undefined) {
      onState?.({
        ...(playing !== undefined && { playing }),
        ...(blocked && { blocked }),
        ...(attribution !== undefined && { attribution: attribution as MediaAttribution | null }),
      });
    }
    if (ended) onEnded?.();
    if (report.systemAction) systemTransport?.(report.systemAction);
    if (fullscreen) onFullscreenRequest?.();
    // After a timeout, the container reports the error itself and leaves the picture visible.
    if (failed && failureReason !== "provider-timeout") this.#canvas.dispatchEvent(new Event("error"));
  }

  #controller(): PlayerController {
    const can = (capability: WidgetCapability) => this.#capabilities.includes(capability);
    const position = () => this.#position;
    const tell = this.#tell;
    return {
      play: () => tell("play"),
      pause: () => tell("pause"),
      retain: () => tell("retain"),
      get position() {
        return position();
      },
      get restart() {
        return can("restart") ? () => tell("restart") : undefined;
      },
      get seek() {
        return can("seek") ? (seconds: number) => tell("seek", seconds) : undefined;
      },
    };
  }
}
