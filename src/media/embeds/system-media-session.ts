/** Connects the page's current player with the system's media controls and media keys. */

/** The actions that the owner supports. Others aren't offered. */
export type SystemMediaHandlers = Partial<Record<"play" | "pause" | "next" | "previous" | "toggle", () => unknown>>;

export interface SystemMediaClaim {
  /** Releases the controls, unless another player has claimed them since. */
  (): void;
  isCurrent(): boolean;
}

const KEYS: Readonly<Record<string, keyof SystemMediaHandlers>> = {
  MediaPlayPause: "toggle",
  MediaPlay: "play",
  MediaPause: "pause",
  MediaTrackNext: "next",
  MediaTrackPrevious: "previous",
};

const ACTIONS = [
  ["play", "play"],
  ["pause", "pause"],
  ["nexttrack", "next"],
  ["previoustrack", "previous"],
] as const satisfies readonly (readonly [MediaSessionAction, keyof SystemMediaHandlers])[];

/** Only one at a time; the last one that asks gets it. */
let currentOwner: object | null = null;

function systemSession(): MediaSession | undefined {
  return navigator.mediaSession;
}

function install(owner: object, handlers: SystemMediaHandlers): void {
  for (const [action, name] of ACTIONS) {
    setAction(action, handlers[name] ? () => void (currentOwner === owner && handlers[name]?.()) : null);
  }
}

function setAction(action: MediaSessionAction, handler: MediaSessionActionHandler | null): void {
  try {
    systemSession()?.setActionHandler(action, handler);
  } catch (error) {
    console.warn("The system doesn't know this media control:", action, error);
  }
}

function release(owner: object): void {
  if (currentOwner !== owner) return;
  currentOwner = null;
  for (const [action] of ACTIONS) setAction(action, null);
  setState("none");
}

function setState(state: MediaSessionPlaybackState): void {
  const session = systemSession();
  if (session && session.playbackState !== state) session.playbackState = state;
}

/** Gives the system's controls and the media keys to a player. */
export function claimSystemMediaSession(
  owner: object,
  handlers: SystemMediaHandlers,
  playing = false,
): SystemMediaClaim {
  currentOwner = owner;
  install(owner, handlers);
  setState(playing ? "playing" : "paused");
  const isCurrent = () => currentOwner === owner;
  const listening = new AbortController();
  const onKey = (event: KeyboardEvent) => {
    const name = KEYS[event.key] ?? KEYS[event.code];
    const handler = name && handlers[name];
    if (!isCurrent() || !handler || event.defaultPrevented) return;
    event.preventDefault();
    event.stopPropagation();
    // Holding a key triggers the action only once.
    if (!event.repeat) handler();
  };
  // Runs before the page's own shortcuts.
  window.addEventListener("keydown", onKey, { capture: true, signal: listening.signal });
  return Object.assign(
    () => {
      listening.abort();
      release(owner);
    },
    { isCurrent },
  );
}

/** Tells the system whether the owner is playing. Does nothing if another player has the controls. */
export function setSystemPlaybackState(owner: object, playing: boolean): void {
  if (currentOwner === owner) setState(playing ? "playing" : "paused");
}

/**
 * Makes an element without a session claim the system's controls whenever it plays. Returns the function that ends it.
 */
export function bindMediaElementSession(media: HTMLMediaElement): () => void {
  if (!systemSession()) return () => {};
  const listening = new AbortController();
  const { signal } = listening;
  const play = () =>
    media.play().catch((error: unknown) => console.error("The system's controls could not start the player.", error));
  const onPlaying = () => {
    currentOwner = media;
    install(media, { play, pause: () => media.pause() });
    setState("playing");
  };
  media.addEventListener("playing", onPlaying, { signal });
  media.addEventListener("pause", () => currentOwner === media && setState("paused"), { signal });
  media.addEventListener("ended", () => currentOwner === media && setState("none"), { signal });
  return () => {
    listening.abort();
    release(media);
  };
}
