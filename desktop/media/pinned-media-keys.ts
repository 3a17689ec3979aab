/**
 * The media keys of the keyboard while a player is pinned. They are registered as global shortcuts then, so that the
 * page's own media session doesn't receive them and each press has only one effect.
 */
import type { GlobalShortcut, WebContents } from "electron";
import type { MediaCommand } from "../../shared/desktop/index.ts";
import { sendToPage } from "../pages/index.ts";
import { onDocumentEnd } from "./follow-page.ts";

const KEYS = {
  MediaPlayPause: "toggle",
  MediaNextTrack: "next",
  MediaPreviousTrack: "previous",
} as const satisfies Record<string, MediaCommand["action"]>;
type Key = keyof typeof KEYS;

export interface PinnedMediaKeys {
  attach(page: WebContents): void;
  /**
   * Assigns the keys to the page's player with this id, or releases them. A player that can't `toggle` only receives
   * "next" and "previous".
   */
  set(page: WebContents, id: unknown, pinned: boolean, toggle: boolean): void;
  /** Tries again to register keys that another program was using. */
  retryUnavailable(): void;
  /** Registers the keys again after the application has released all shortcuts but continues to run. */
  renew(): void;
}

/** Doesn't register any keys until a player is pinned. */
export function createPinnedMediaKeys(shortcuts: Pick<GlobalShortcut, "register" | "unregister">): PinnedMediaKeys {
  /** The last one receives the keys */
  let holders: { page: WebContents; id: number; toggle: boolean }[] = [];
  const registered = new Set<Key>();

  const press = (key: Key) => {
    const holder = holders.at(-1);
    if (holder) sendToPage(holder.page, "onMediaToggle", { sessionId: holder.id, action: KEYS[key], hardware: true });
  };
  const isTaken = (key: Key) => {
    try {
      return shortcuts.register(key, () => press(key));
    } catch (error) {
      console.warn("The system has no such media key.", error);
      return false;
    }
  };
  const follow = () => {
    const holder = holders.at(-1);
    for (const key of Object.keys(KEYS) as Key[]) {
      const isWanted = holder !== undefined && (key !== "MediaPlayPause" || holder.toggle);
      if (isWanted && !registered.has(key) && isTaken(key)) registered.add(key);
      else if (!isWanted && registered.delete(key)) shortcuts.unregister(key);
    }
  };

  return {
    attach(page) {
      onDocumentEnd(page, () => {
        holders = holders.filter((holder) => holder.page !== page);
        follow();
      });
    },
    set(page, id, pinned, toggle) {
      if (typeof id !== "number" || !Number.isSafeInteger(id)) return;
      holders = holders.filter((holder) => holder.page !== page || holder.id !== id);
      if (pinned) holders.push({ page, id, toggle });
      follow();
    },
    retryUnavailable: follow,
    renew() {
      registered.clear();
      follow();
    },
  };
}
