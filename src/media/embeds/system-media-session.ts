/** Connects the player that has the page's sound with the system's media controls and the keys for them. */

/** What the owner can do. What is missing isn't offered. */
export type SystemMediaHandlers = Partial<Record<"play" | "pause" | "next" | "previous" | "toggle", () => unknown>>;

export interface SystemMediaClaim {
  /** Gives the controls back, unless somebody else has them by now. */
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

/** One at a time; whoever comes last has them. */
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
    // A key that is held acts once.
    if (!event.repeat) handler();
  };
  // Ahead of the page's own keys.
  window.addEventListener("keydown", onKey, { capture: true, signal: listening.signal });
  return Object.assign(
    () => {
      listening.abort();
      release(owner);
    },
    { isCurrent },
  );
}

/** Tells the system whether the owner plays. Of anybody else it does nothing. */
export function setSystemPlaybackState(owner: object, playing: boolean): void {
  if (currentOwner === owner) setState(playing ? "playing" : "paused");
}

/** Has an element that nobody drives take the system's controls whenever it plays. The answer ends that. */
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
