/**
 * The code that runs in every page before its own scripts, and provides the modules that the bridge script requires. As
 * in Electron, the bridge script runs in an isolated world, and whatever it shares with the page is copied. The
 * functions that run in the page are transferred as source text, so they may only use their arguments.
 */
import { connectWorlds } from "./connect-worlds.ts";
import { createWire, type Wire } from "./wire.ts";

/** The name of the bridge script's world in Chromium's debugger */
export const BRIDGE_WORLD = "dovenix-bridge";
/** The functions for messages from that world to the main process, and in the opposite direction */
export const POST_NAME = "postToMainProcess";
export const RECEIVE_NAME = "receiveFromMainProcess";
/** Requests below this path of the page's own origin are synchronous questions to the main process. */
export const QUESTION_PATH = "/.runtime/question/";

/** Messages from a page to the main process */
export type PageMessage =
  | ["send", channel: string, args: unknown[]]
  | ["invoke", id: number, channel: string, args: unknown[]]
  | ["focus", focused: boolean]
  | ["bounds", x: number, y: number, width: number, height: number]
  | ["navigate", address: string]
  | ["audible", audible: boolean]
  | ["error", message: string];

/** Messages from the main process to a page */
export type MainMessage =
  | ["message", channel: string, args: unknown[]]
  | ["answer", id: number, succeeded: boolean, value: unknown]
  | ["watch-keys", watching: boolean]
  /**
   * Without a display, all pages of Chromium believe that they have the focus. A new document is told without an event
   * (`isNews`).
   */
  | ["focus", focused: boolean, isNews: boolean]
  /** The picture of another page as a JPEG file, with data from the main process */
  | ["picture", data: string, args: unknown[]];

/** Synchronous questions of a page */
export type PageQuestion =
  | ["key", input: KeyInput]
  | ["send", channel: string, args: unknown[]]
  | ["display-media"]
  | ["own-sound", token: string];

export interface KeyInput {
  type: "keyDown" | "keyUp";
  key: string;
  code: string;
  isAutoRepeat: boolean;
  isComposing: boolean;
  shift: boolean;
  control: boolean;
  alt: boolean;
  meta: boolean;
  location: number;
}

export interface BridgeOptions {
  /** Known only to the scripts of the runtime */
  secret: string;
  /** What the bridge script sees as `process` */
  process: Record<string, unknown>;
}

/** What the bridge's side of the runtime passes to the page's side, hidden from the page */
interface InternalOffer {
  /** Returns the reason why the display may not be captured. */
  askDisplayMedia(): string;
  /** Returns the reason why the page may not capture its own sound with this token; "" if it may. */
  askOwnSound(token: string): string;
  onFocus(follow: (focused: boolean, isNews: boolean) => void): void;
}

function installPageSide(options: BridgeOptions, connect: typeof connectWorlds): void {
  if (window.top !== window) return;
  const worlds = connect(options.secret, "page", "bridge");
  const freeze = (value: unknown): unknown => {
    if (typeof value !== "object" || value === null || Object.isFrozen(value)) return value;
    Object.freeze(value);
    Object.values(value).forEach(freeze);
    return value;
  };

  const hasFocus = document.hasFocus.bind(document);
  let assigned: boolean | undefined;
  for (const type of ["focus", "blur"]) {
    addEventListener(type, (event) => {
      if (event.isTrusted) assigned = undefined;
    });
  }
  /** Makes the page believe that it has the focus if its window does, and sends the same events as a browser. */
  const followFocus = (focused: boolean, isNews: boolean) => {
    if ((assigned ?? hasFocus()) === focused) return;
    assigned = focused;
    document.hasFocus = () => assigned ?? hasFocus();
    if (!isNews) return;
    const { activeElement } = document;
    const element = activeElement === document.body ? null : activeElement;
    if (focused) dispatchEvent(new FocusEvent("focus"));
    element?.dispatchEvent(new FocusEvent(focused ? "focus" : "blur"));
    element?.dispatchEvent(new FocusEvent(focused ? "focusin" : "focusout", { bubbles: true }));
    if (!focused) dispatchEvent(new FocusEvent("blur"));
  };

  worlds.onOffer = (name, value) => {
    if (name === options.secret) {
      const { askDisplayMedia, askOwnSound, onFocus } = value as InternalOffer;
      onFocus(followFocus);
      const { mediaDevices } = navigator;
      if (!mediaDevices) return;
      const captureDisplay = mediaDevices.getDisplayMedia.bind(mediaDevices);
      const captureDevice = mediaDevices.getUserMedia.bind(mediaDevices);
      mediaDevices.getDisplayMedia = async () => {
        throw new DOMException(askDisplayMedia(), "NotAllowedError");
      };
      // Electron can capture any page by a token. Chromium can only capture the page that asks, and only together with
      // its picture.
      mediaDevices.getUserMedia = async (constraints) => {
        const { mandatory } = Object(constraints?.audio) as { mandatory?: Record<string, unknown> };
        if (mandatory?.["chromeMediaSource"] !== "tab") return captureDevice(constraints);
        const refusal = askOwnSound(String(mandatory["chromeMediaSourceId"]));
        if (refusal) throw new DOMException(refusal, "NotAllowedError");
        const own = { audio: true, video: true, preferCurrentTab: true, selfBrowserSurface: "include" };
        const stream = await captureDisplay(own);
        for (const track of stream.getVideoTracks()) {
          track.stop();
          stream.removeTrack(track);
        }
        return stream;
      };
    } else Object.defineProperty(globalThis, name, { value: freeze(value), enumerable: true });
  };
}

function installBridgeSide(
  options: BridgeOptions,
  connect: typeof connectWorlds,
  wire: Wire,
  names: { post: string; receive: string; question: string },
  runBridgeScript: (require: (name: string) => unknown, process: unknown) => void,
): void {
  if (window.top !== window) return;
  type Listener = (event: object, ...args: unknown[]) => void;
  const world = globalThis as unknown as Record<string, (text: string) => void>;
  const postText = world[names.post]!;
  const post = (message: PageMessage) => postText(wire.encode(message));
  const worlds = connect(options.secret, "bridge", "page");

  const ask = (question: PageQuestion): unknown => {
    const request = new XMLHttpRequest();
    // The page's policy may allow only its own origin. A page that was loaded from a file has none that answers.
    const origin = location.protocol === "file:" ? "https://runtime.localhost" : location.origin;
    request.open("POST", origin + names.question + options.secret, false);
    request.send(wire.encode(question));
    return wire.decode(request.responseText);
  };

  const listeners = new Map<string, { listener: Listener; once: boolean }[]>();
  const calls = new Map<number, { resolve(value: unknown): void; reject(error: unknown): void }>();
  let lastCall = 0;
  const add = (channel: string, listener: Listener, once: boolean) => {
    listeners.set(channel, [...(listeners.get(channel) ?? []), { listener, once }]);
    return ipcRenderer;
  };
  const remove = (channel: string, listener: Listener) => {
    const left = (listeners.get(channel) ?? []).filter((entry) => entry.listener !== listener);
    listeners.set(channel, left);
    return ipcRenderer;
  };
  const ipcRenderer = {
    send: (channel: string, ...args: unknown[]) => post(["send", channel, args]),
    sendSync: (channel: string, ...args: unknown[]) => ask(["send", channel, args]),
    invoke: (channel: string, ...args: unknown[]) =>
      new Promise((resolve, reject) => {
        const id = ++lastCall;
        calls.set(id, { resolve, reject });
        post(["invoke", id, channel, args]);
      }),
    on: (channel: string, listener: Listener) => add(channel, listener, false),
    addListener: (channel: string, listener: Listener) => add(channel, listener, false),
    once: (channel: string, listener: Listener) => add(channel, listener, true),
    off: remove,
    removeListener: remove,
    removeAllListeners: (channel?: string) => {
      if (channel === undefined) listeners.clear();
      else listeners.delete(channel);
      return ipcRenderer;
    },
  };

  let receivePicture: (received: object, ...args: unknown[]) => unknown = () => {};
  // Draw pictures one after the other, so that an older one never replaces a newer one.
  let lastPicture: Promise<unknown> = Promise.resolve();
  const takePicture = (data: string, args: unknown[]) => {
    const bytes = Uint8Array.from(atob(data), (character) => character.charCodeAt(0));
    const reading = createImageBitmap(new Blob([bytes], { type: "image/jpeg" }));
    lastPicture = lastPicture
      .then(async () => {
        const picture = await reading;
        const importedSharedTexture = {
          getVideoFrame: () => new VideoFrame(picture, { timestamp: 0 }),
          release: () => picture.close(),
        };
        await receivePicture({ importedSharedTexture }, ...args);
      })
      .catch(reportError);
  };

  let watchKeys = false;
  let followFocus: (focused: boolean, isNews: boolean) => void = () => {};
  world[names.receive] = (text) => {
    const message = wire.decode(text) as MainMessage;
    if (message[0] === "watch-keys") watchKeys = message[1];
    else if (message[0] === "picture") takePicture(message[1], message[2]);
    else if (message[0] === "focus") followFocus(message[1], message[2]);
    else if (message[0] === "answer") {
      const [, id, succeeded, value] = message;
      const call = calls.get(id);
      calls.delete(id);
      if (succeeded) call?.resolve(value);
      else call?.reject(value);
    } else {
      const [, channel, args] = message;
      for (const { listener, once } of listeners.get(channel) ?? []) {
        if (once) remove(channel, listener);
        // If one listener fails, the others still receive the message.
        try {
          listener({ sender: ipcRenderer, ports: [] }, ...args);
        } catch (error) {
          reportError(error);
        }
      }
    }
  };

  for (const type of ["keydown", "keyup"] as const) {
    addEventListener(
      type,
      (event) => {
        if (!watchKeys || !event.isTrusted) return;
        const { key, code, shiftKey, ctrlKey, altKey, metaKey, location } = event;
        const prevented = ask([
          "key",
          {
            type: type === "keydown" ? "keyDown" : "keyUp",
            key,
            code,
            isAutoRepeat: event.repeat,
            isComposing: event.isComposing,
            shift: shiftKey,
            control: ctrlKey,
            alt: altKey,
            meta: metaKey,
            location,
          },
        ]);
        if (!prevented) return;
        event.preventDefault();
        event.stopImmediatePropagation();
      },
      true,
    );
  }

  // The window object also loses the focus when a frame inside the page gets it. The native window keeps it then.
  const reportFocus = () => post(["focus", document.hasFocus()]);
  addEventListener("focus", reportFocus);
  addEventListener("blur", () => setTimeout(reportFocus));
  addEventListener("resize", () => post(["bounds", screenX, screenY, outerWidth, outerHeight]));

  // Chromium would ask the user to open another program for unknown addresses.
  (globalThis as unknown as { navigation: EventTarget }).navigation.addEventListener("navigate", (event) => {
    const { url } = (event as Event & { destination: { url: string } }).destination;
    if (!event.cancelable || /^(https?|file|blob|data|about|javascript):/i.test(url)) return;
    event.preventDefault();
    post(["navigate", url]);
  });

  const playing = new Set<EventTarget>();
  const followSound = ({ target }: Event) => {
    if (!(target instanceof HTMLMediaElement)) return;
    // A player pauses when it is removed from the page, and only the player itself receives that event.
    for (const type of ["playing", "pause", "ended", "emptied", "volumechange"]) {
      target.addEventListener(type, followSound);
    }
    const before = playing.size > 0;
    if (target.paused || target.muted || target.volume === 0) playing.delete(target);
    else playing.add(target);
    if (playing.size > 0 !== before) post(["audible", playing.size > 0]);
  };
  addEventListener("playing", followSound, true);

  worlds.offer(options.secret, {
    askDisplayMedia: () => String(ask(["display-media"])),
    askOwnSound: (token) => String(ask(["own-sound", token])),
    onFocus: (follow) => {
      followFocus = follow;
    },
  } satisfies InternalOffer);
  const electron = {
    contextBridge: { exposeInMainWorld: (name: string, value: unknown) => worlds.offer(name, value) },
    ipcRenderer,
    webFrame: { setZoomFactor: () => {}, setVisualZoomLevelLimits: () => {} },
    sharedTexture: {
      setSharedTextureReceiver: (receiver: typeof receivePicture) => {
        receivePicture = receiver;
      },
    },
  };
  try {
    runBridgeScript((name) => {
      if (name === "electron") return electron;
      throw new Error(`A bridge script can't load "${name}".`);
    }, options.process);
  } catch (error) {
    post(["error", error instanceof Error ? (error.stack ?? error.message) : String(error)]);
    throw error;
  }
}

/** The script for the page's own world */
export function pageSideSource(options: BridgeOptions): string {
  return `(${installPageSide})(${JSON.stringify(options)}, ${connectWorlds})`;
}

/** The script for the bridge's world, which contains the bridge script */
export function bridgeSideSource(options: BridgeOptions, bridgeScript: string): string {
  const names = { post: POST_NAME, receive: RECEIVE_NAME, question: QUESTION_PATH };
  return `(${installBridgeSide})(${JSON.stringify(options)}, ${connectWorlds}, (${createWire})(), ${JSON.stringify(names)},
    (require, process) => { const module = { exports: {} }; ((exports) => {
${bridgeScript}
    })(module.exports) })`;
}
