/** The actions of the controls bar's buttons for their session. */
import { EMOJI_TAGS, type EmojiTag, encodeFolderId, mediaPlayerTagOf } from "../../../../shared/bookmarks/index.ts";
import { parseProviderFilter, playbackModes } from "../../../../shared/protocol/index.ts";
import type { PanelStrip } from "../../../lists/index.ts";
import { account, saveSetting, sendSettings } from "../../../server/state/index.ts";
import { isMediaPlayerBlocked } from "../../embeds/index.ts";
import type { MediaControlsActions, PlaybackModeChoice } from "../../types/index.ts";
import { findQueueItem, lastOpenFolderId, providerChoices } from "../queue/index.ts";
import { isFolderOrderMode, readFolderOrder, sameList, savePlaybackPreferences } from "../state/index.ts";
import { applyVideoBrightness, offerFrameIcon, saveVideoBrightness, toggleMediaTag } from "../surface/index.ts";
import { describePin, playbackFolders } from "./folder-pin.ts";
import type { MediaSession } from "./media-session.ts";
import { pageSessions } from "./page-sessions.ts";
import { readSearchPlayback, SEARCH_SETTINGS } from "./search-playback.ts";
import { desktopBridge } from "./session-window.ts";

/** How long a closing window waits for the server to receive its state, in ms */
const MAX_REPORT_TIME = 1000;

const isTag = (tag: string): tag is EmojiTag => Object.hasOwn(EMOJI_TAGS, tag);

/** The actions for a session's bar. Actions that this window doesn't support are missing. */
export function sessionActions(session: MediaSession): MediaControlsActions {
  const { playback, queue, tracks } = session;
  const desktop = desktopBridge();
  const save = (chosen: Parameters<typeof savePlaybackPreferences>[0]) =>
    savePlaybackPreferences(chosen, window, session.account);
  /** Call this when the order has changed: cancels a track that was chosen by the old order. */
  const follow = (animate = true) => {
    tracks.cancel();
    session.update(animate);
  };
  const isInline = () => !session.pinned && !session.compact && session.attached;

  function playbackMode(choice: PlaybackModeChoice): void {
    const { mode: before } = queue;
    let mode = choice;
    if (choice === "folders") {
      mode = isFolderOrderMode(before) ? before : readFolderOrder(window, session.account);
    } else if (choice === "thisFolder") {
      const isThis = before === "folder" || before === "folderShuffle";
      mode = isThis ? before : readFolderOrder(window, session.account, true);
    }
    const next = playbackModes.find((each) => each === mode);
    if (!session.valid || session.partial || !next || next === before) return;
    const keepsLoop = before === "repeatTrack" || (before !== "off" && queue.loop);
    queue.setMode(next);
    queue.loop = next === "repeatTrack" || (next !== "off" && keepsLoop);
    queue.chosen.add("mode");
    save({ mode: next, loop: queue.loop, folderOrder: isFolderOrderMode(next) ? next : before });
    playback.report("prefs");
    follow();
  }

  /** Closes the player permanently. It stays in its row if that still exists. */
  function close(): void {
    if (session.disposed || session.compact || !session.pinned) return;
    const isBusy = tracks.isRunning || playback.attempt !== null;
    // A partially controlled player can't be paused.
    const stays = !isBusy && !session.partial && session.valid && session.attached;
    void playback.stopForGood();
    if (!stays) {
      session.endInRow();
      return;
    }
    session.pinned = session.wantsFloating = false;
    session.update();
  }

  async function closeWindow(): Promise<void> {
    if (session.disposed) return;
    if (session.compact) {
      const told = playback.stopForGood();
      await Promise.race([told, new Promise((resolve) => setTimeout(resolve, MAX_REPORT_TIME))]);
      if (await desktop?.closeMediaWindow?.()) session.endInRow();
      else session.update();
      return;
    }
    if (!session.pinned || !session.floating) {
      close();
      return;
    }
    if (!session.valid) {
      session.dispose();
      return;
    }
    session.wantsFloating = false;
    session.videoDismissed = session.requiredVideo;
    // Some players must not play while they are invisible.
    if (session.requiredVideo && playback.playing && !session.attached) await playback.toggle(true);
    session.update();
  }

  /** Shows the upcoming or the current track in the lists. */
  async function openLocation(): Promise<void> {
    const { options, root, scope } = session;
    const { upcoming } = tracks;
    const entry = upcoming ? { stack_id: upcoming.id, value: upcoming.url } : session.item;
    const id = String(entry.stack_id);
    const isAvailable = () => {
      const { current } = pageSessions;
      const isFollowed = session.disposed && current?.valid && current.root === root;
      const isOpen = session.valid || (isFollowed && String(current.item.stack_id) === id);
      return Boolean(isOpen) && account.url() === scope && findQueueItem(account.stack, root, entry) !== null;
    };
    if (!isAvailable()) return;
    const isCompact = session.compact;
    await options.beforeNavigate?.();
    if (!isAvailable()) return;
    if (isCompact) desktop?.openMediaManager?.(`#~/${encodeFolderId(Number(id))}`);
    else await options.navigate?.(findQueueItem(account.stack, root, entry)!, isAvailable, false);
  }

  async function searchTag(tag: string): Promise<void> {
    const isMeant = () => tracks.editable !== null && isTag(tag) && tag === mediaPlayerTagOf(account);
    if (!isMeant()) return;
    const { hash } = account;
    await session.options.beforeNavigate?.();
    if (!isMeant() || account.unloading || account.hash !== hash) return;
    if (session.compact) desktop?.openMediaManager?.(`#player-tag/${tag}`);
    else await account.proc.search.openQuery?.(`tags:${EMOJI_TAGS[tag as EmojiTag]}`);
  }

  return {
    previous: () => tracks.previous(isInline()),
    play: () => playback.toggle(),
    next: () => tracks.go(1, "next", { inline: isInline() }),
    closeControls: close,
    closeWindow,
    pin() {
      if (isMediaPlayerBlocked()) return;
      if (session.pinned && !session.attached) {
        void playback.stopForGood();
        session.dispose();
        return;
      }
      session.pinned = !session.pinned;
      if (session.pinned) session.activate();
      else session.wantsFloating = false;
      session.update();
    },
    video() {
      const { floating, pinned, requiredVideo } = session;
      if (isMediaPlayerBlocked() || (pinned && requiredVideo && floating)) return;
      if (!floating) {
        session.pinned = true;
        session.activate();
      }
      session.wantsFloating = !floating;
      session.update(true, true);
    },
    location: openLocation,
    ...(desktop?.detachMediaWindow && {
      detach() {
        if (!session.valid || isMediaPlayerBlocked()) return;
        if (session.compact) {
          desktop.restoreMediaWindow?.();
          return;
        }
        session.activate(false);
        desktop.detachMediaWindow?.();
      },
    }),
    ...(session.stage && {
      fullscreen: () => session.toggleFullscreen(),
      stageVisualizer: () => session.stage?.toggleVisual(),
      stageVisualizerFull: () => session.stage?.toggleVisualFull(),
    }),
    frameIcon() {
      const stack = session.valid ? session.currentItem() : null;
      if (!stack) return;
      return offerFrameIcon({
        host: session.host,
        stack,
        current: () => session.valid && session.currentItem() === stack,
        onError: (message) => session.say(message),
      });
    },
    brightness(value, commit) {
      const { brightnessSurface } = session;
      if (!brightnessSurface || !session.valid) return;
      applyVideoBrightness(session.host, value);
      if (!commit) return;
      saveVideoBrightness(session.storage, brightnessSurface, value);
      session.update(false);
    },
    deleteTrack: (track) => tracks.delete(track),
    seek: (seconds) => playback.seekBy(seconds),
    playbackMode,
    loop() {
      if (!session.valid || session.partial) return;
      if (queue.mode === "off") playbackMode("repeatTrack");
      else if (queue.mode === "repeatTrack") playbackMode("off");
      else {
        queue.loop = !queue.loop;
        save({ loop: queue.loop });
        playback.report("prefs");
        session.update();
      }
    },
    providers(filter) {
      const providers = parseProviderFilter([...filter]);
      if (!session.valid || session.partial || !providers || sameList(providers, queue.providers)) return;
      queue.setProviders(providers);
      queue.chosen.add("providers");
      save({ providers });
      playback.report("prefs");
      follow();
    },
    providerChoices: () => providerChoices(session.consent()),
    async searchOption(option) {
      if (!session.valid || session.partial || !queue.search) return;
      const saved = saveSetting(SEARCH_SETTINGS[option], readSearchPlayback()[option] ? 0 : 1);
      if (option === "shuffle") queue.searchShuffle = null;
      follow(false);
      void sendSettings();
      await saved;
      session.update(false);
    },
    playbackFolders() {
      const strip = document.querySelector<PanelStrip>("#menuStack");
      const openId = session.standalone ? desktop?.readManagerMediaFolder?.() : lastOpenFolderId(strip);
      return playbackFolders(session.root, openId ?? null);
    },
    pinFolder(folderId) {
      if (!session.valid || !isFolderOrderMode(queue.mode) || folderId === (queue.pin?.id ?? null)) return;
      const pin = folderId === null ? null : describePin(account.stack, session.root, folderId);
      if (pin && !pin.isReached) return;
      queue.pin = pin;
      queue.shuffle = null;
      queue.chosen.add("pin");
      follow(false);
    },
    async chooseTag(tag) {
      if (!tracks.editable || !isTag(tag) || tag === mediaPlayerTagOf(account)) return;
      const saved = saveSetting("mediaPlayerTag", tag);
      session.update(false);
      void sendSettings();
      await saved;
      session.update(false);
    },
    searchTag,
    async toggleTag() {
      const record = tracks.editable;
      if (!record) return;
      await toggleMediaTag(record, mediaPlayerTagOf(account), () => {
        session.update(false);
        account.proc.search.refreshSearch?.();
      });
    },
    openManager() {
      if (session.valid && session.compact) desktop?.openMediaManager?.(undefined);
    },
    drag(phase, event) {
      if (session.staged) session.stage?.drag(phase, event);
      else desktop?.dragMediaWindow?.(phase);
    },
    resetDrag() {
      if (session.staged) session.stage?.reset();
    },
    error: (error) => session.fail(error),
  };
}
