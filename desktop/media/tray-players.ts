/**
 * The players of all pages, for the tray. Each page numbers its players from 1, so an id is only unique within its
 * page.
 */
import type { WebContents } from "electron";
import type { MediaCommand, MediaPlaybackRecord } from "../../shared/desktop/index.ts";
import { sendToPage } from "../pages/index.ts";
import { onDocumentEnd } from "./follow-page.ts";

export interface MediaTrayController {
  attach(page: WebContents): void;
  /** Sets the state of the page's current player, or null if there is none. */
  report(page: WebContents, sent: unknown): void;
  /** Returns the player that the tray shows, if there is one. */
  snapshot(): MediaPlaybackRecord | undefined;
  isPlaying(page: WebContents): boolean;
  /** Whether the page has reported that its player is paused. Players that can't be controlled report nothing. */
  rests(page: WebContents): boolean;
  /** Pauses or resumes this player, if it is still the page's current one. */
  toggle(record: MediaPlaybackRecord): void;
  /** Call this when a page has become able or unable to show this player in its own window. */
  offer(page: WebContents, id: unknown, available: boolean): void;
  /** Asks the page that offers a player to open it in its own window. Returns false if no page does. */
  openDetached(): boolean;
  /** Asks a page to close its player, as its own button does. Returns false if it has none. */
  close(page: WebContents): boolean;
}

const isId = (id: unknown): id is number => Number.isSafeInteger(id) && (id as number) > 0;

function readPlayback(sent: unknown): MediaPlaybackRecord | undefined {
  const { sessionId, playing, canToggle } = (sent ?? {}) as Record<string, unknown>;
  return isId(sessionId) ? { sessionId, playing: playing === true, canToggle: canToggle === true } : undefined;
}

/**
 * `changed` is called when a player was added, changed or removed. `mayPlay` returns whether no other page has claimed
 * media.
 */
export function createMediaTrayController(
  changed: () => void,
  mayPlay: (page: WebContents) => boolean,
): MediaTrayController {
  /** The player that was started or resumed last is at the end */
  const records = new Map<WebContents, MediaPlaybackRecord>();
  const offers = new Map<WebContents, number>();
  const command = (page: WebContents, sessionId: number, action: MediaCommand["action"]) =>
    sendToPage(page, "onMediaToggle", { sessionId, action });

  return {
    attach(page) {
      onDocumentEnd(page, () => {
        offers.delete(page);
        if (records.delete(page)) changed();
      });
    },
    report(page, sent) {
      const before = records.get(page);
      const record = readPlayback(sent);
      if (!record) {
        if (records.delete(page)) changed();
        return;
      }
      if (record.playing && !before?.playing) records.delete(page);
      records.set(page, record);
      changed();
    },
    snapshot() {
      const newest = [...records.values()].reverse();
      return newest.find(({ playing }) => playing) ?? newest[0];
    },
    isPlaying: (page) => records.get(page)?.playing === true,
    rests: (page) => records.get(page)?.playing === false,
    toggle(record) {
      const [page] = [...records].find(([, current]) => current === record) ?? [];
      if (page && record.canToggle) command(page, record.sessionId, record.playing ? "pause" : "play");
    },
    offer(page, id, available) {
      if (!isId(id)) return;
      if (available) offers.set(page, id);
      else if (offers.get(page) === id) offers.delete(page);
    },
    openDetached() {
      const [page, id] = [...offers].reverse().find(([page]) => mayPlay(page)) ?? [];
      if (!page || id === undefined) return false;
      command(page, id, "open-detached");
      return true;
    },
    close(page) {
      const id = offers.get(page) ?? records.get(page)?.sessionId;
      if (id === undefined) return false;
      command(page, id, "close");
      return true;
    },
  };
}
