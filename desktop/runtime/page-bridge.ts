/**
 * What the runtime puts into a page before every script of its own: the modules that the bridge script asks for. As on
 * the platform, the bridge script runs in a world of its own, and what it shares with the page is copied. The functions
 * that run in the page travel there as source text, so they use nothing outside themselves but their arguments.
 */
import { createWire, type Wire } from "./wire.ts";

/** The world of the bridge script, as Chromium's debugger names it. */
export const BRIDGE_WORLD = "dovenix-bridge";
/** The function by which that world speaks to the main process, and the one by which it is spoken to. */
export const POST_NAME = "postToMainProcess";
export const RECEIVE_NAME = "receiveFromMainProcess";
/** Below this path of a page's own origin the main process answers questions that can't wait. */
export const QUESTION_PATH = "/.runtime/question/";

/** What a page tells the main process. */
export type PageMessage =
  | ["send", channel: string, args: unknown[]]
  | ["invoke", id: number, channel: string, args: unknown[]]
  | ["focus", focused: boolean]
  | ["bounds", x: number, y: number, width: number, height: number]
  | ["navigate", address: string]
  | ["audible", audible: boolean]
  | ["error", message: string];

/** What the main process tells a page. */
export type MainMessage =
  | ["message", channel: string, args: unknown[]]
  | ["answer", id: number, succeeded: boolean, value: unknown]
  | ["watch-keys", watching: boolean]
  /** Without a display Chromium leaves all its pages focused; a document that just begins is told without an event. */
  | ["focus", focused: boolean, isNews: boolean]
  /** A picture of another page, as the text of a JPEG file, and what the main process says with it. */
  | ["picture", data: string, args: unknown[]];

/** What a page asks while it waits. */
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
  /** Known to the runtime's own scripts alone. */
  secret: string;
  /** The page process as the bridge script sees it. */
  process: Record<string, unknown>;
}

/** Carries calls between the page's world and the bridge script's; both sides run it. */
interface Worlds {
  /** Hands a copy of a value to the other side; functions in it can be called from there. */
  offer(name: string, value: unknown): void;
  onOffer: (name: string, value: unknown) => void;
}

/** What the bridge's side of the runtime offers to the page's side, out of the page's sight. */
interface InternalOffer {
  /** Answers why the display may not be captured. */
  askDisplayMedia(): string;
  /** Answers why the page may not hear itself by this token; nothing when it may. */
  askOwnSound(token: string): string;
  onFocus(follow: (focused: boolean, isNews: boolean) => void): void;
}

function connectWorlds(secret: string, here: string, there: string): Worlds {
  // Taken before any page script could replace them.
  const { dispatchEvent, addEventListener, CustomEvent } = globalThis;
  const Reference = WeakRef;
  /** What the other side can call, for as long as it holds the proxy. */
  const functions = new Map<number, (...args: unknown[]) => unknown>();
  const numbers = new WeakMap<object, number>();
  const proxies = new Map<number, WeakRef<(...args: unknown[]) => unknown>>();
  const waiting = new Map<number, { resolve(value: unknown): void; reject(error: unknown): void }>();
  let last = 0;
  let answer: [succeeded: boolean, value: unknown] = [true, undefined];

  const tell = (...message: unknown[]) => {
    dispatchEvent.call(globalThis, new CustomEvent(secret + there, { detail: message }));
  };
  const dropped = new FinalizationRegistry<number>((id) => {
    // The same function may have come again since.
    if (proxies.get(id)?.deref()) return;
    proxies.delete(id);
    tell("drop", id);
  });

  // Functions and promises become numbers under the secret key; the rest is copied by the event itself.
  const pack = (value: unknown, seen = new Map<unknown, unknown>()): unknown => {
    if (typeof value === "function") {
      let id = numbers.get(value);
      if (!id) {
        id = ++last;
        numbers.set(value, id);
      }
      functions.set(id, value as (...args: unknown[]) => unknown);
      return { [secret]: "function", id };
    }
    if (typeof value === "symbol") throw new TypeError("An object could not be cloned: a symbol.");
    if (typeof value !== "object" || value === null) return value;
    if (value instanceof Promise) {
      const id = ++last;
      value.then(
        (result) => tell("settle", id, true, pack(result)),
        (error) => tell("settle", id, false, pack(error)),
      );
      return { [secret]: "promise", id };
    }
    const known = seen.get(value);
    if (known) return known;
    if (Array.isArray(value)) {
      const copy: unknown[] = [];
      seen.set(value, copy);
      for (const entry of value) copy.push(pack(entry, seen));
      return copy;
    }
    if (Object.prototype.toString.call(value) !== "[object Object]") return value;
    const copy: Record<string, unknown> = {};
    seen.set(value, copy);
    for (const [key, entry] of Object.entries(value)) copy[key] = pack(entry, seen);
    return copy;
  };

  const unpack = (value: unknown, seen = new Set<unknown>()): unknown => {
    if (typeof value !== "object" || value === null || seen.has(value)) return value;
    seen.add(value);
    const record = value as Record<string, unknown>;
    const id = Number(record["id"]);
    if (record[secret] === "promise") {
      return new Promise((resolve, reject) => {
        waiting.set(id, { resolve, reject });
      });
    }
    if (record[secret] === "function") {
      let proxy = proxies.get(id)?.deref();
      if (!proxy) {
        proxy = (...args: unknown[]) => {
          answer = [false, new Error("An object could not be cloned.")];
          tell("call", id, pack(args));
          const [succeeded, result] = answer;
          if (succeeded) return result;
          throw result;
        };
        proxies.set(id, new Reference(proxy));
        dropped.register(proxy, id);
      }
      return proxy;
    }
    if (Array.isArray(value)) {
      value.forEach((entry, index) => {
        value[index] = unpack(entry, seen);
      });
    } else if (Object.prototype.toString.call(value) === "[object Object]") {
      for (const key of Object.keys(record)) record[key] = unpack(record[key], seen);
    }
    return value;
  };

  const worlds: Worlds = { offer: (name, value) => tell("offer", name, pack(value)), onOffer: () => {} };
  addEventListener.call(globalThis, secret + here, (event) => {
    // Copied once for this world; reading it again would copy it again.
    const message = (event as CustomEvent).detail as unknown[] | null;
    if (!message) return;
    const [kind, id, first, second] = message as [string, number, unknown, unknown];
    if (kind === "offer") worlds.onOffer(String(id), unpack(first));
    else if (kind === "return") answer = [Boolean(id), unpack(first)];
    else if (kind === "drop") functions.delete(id);
    else if (kind === "settle") {
      const promise = waiting.get(id);
      waiting.delete(id);
      if (first) promise?.resolve(unpack(second));
      else promise?.reject(unpack(second));
    } else if (kind === "call") {
      try {
        tell("return", true, pack(functions.get(id)?.(...(unpack(first) as unknown[]))));
      } catch (error) {
        tell("return", false, pack(error));
      }
    }
  });
  return worlds;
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
  /** Has the page see the focus that its window has, with the events that a browser sends for it. */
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
      // The platform captures a page by a token. Chromium captures the one that asks, and only together with its picture.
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
    // The page's policy may allow no other origin than its own; a page from a file has none that answers.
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
  // One after the other, so that none overtakes a newer one.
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
        // One failing listener must not keep the message from the others.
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

  // The focus also leaves the window object when a frame inside the page takes it; the native window then keeps it.
  const tellFocus = () => post(["focus", document.hasFocus()]);
  addEventListener("focus", tellFocus);
  addEventListener("blur", () => setTimeout(tellFocus));
  addEventListener("resize", () => post(["bounds", screenX, screenY, outerWidth, outerHeight]));

  // Chromium would ask the user to open another program for addresses that it doesn't know.
  (globalThis as unknown as { navigation: EventTarget }).navigation.addEventListener("navigate", (event) => {
    const { url } = (event as Event & { destination: { url: string } }).destination;
    if (!event.cancelable || /^(https?|file|blob|data|about|javascript):/i.test(url)) return;
    event.preventDefault();
    post(["navigate", url]);
  });

  const playing = new Set<EventTarget>();
  const followSound = ({ target }: Event) => {
    if (!(target instanceof HTMLMediaElement)) return;
    // A player that leaves the page pauses, and only the player itself hears of it.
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

/** The script for the page's own world. */
export function pageSideSource(options: BridgeOptions): string {
  return `(${installPageSide})(${JSON.stringify(options)}, ${connectWorlds})`;
}

/** The script for the bridge's world, with the bridge script inside. */
export function bridgeSideSource(options: BridgeOptions, bridgeScript: string): string {
  const names = { post: POST_NAME, receive: RECEIVE_NAME, question: QUESTION_PATH };
  return `(${installBridgeSide})(${JSON.stringify(options)}, ${connectWorlds}, (${createWire})(), ${JSON.stringify(names)},
    (require, process) => { const module = { exports: {} }; ((exports) => {
${bridgeScript}
    })(module.exports) })`;
}
