/** What the controls bar shows of a session */
import { mediaPlayerTagOf, type StackRecord } from "../../../../shared/bookmarks/index.ts";
import { account } from "../../../server/state/index.ts";
import { providerName } from "../../embeds/index.ts";
import type { MediaControlsState } from "../../types/index.ts";
import { attributionFor, canCaptureFrame, frameIconAllowed, hasMediaTag } from "../surface/index.ts";
import type { MediaSession } from "./media-session.ts";

/** `record` is the current bookmark. `brightness` is that of its video, or null where it can't be changed. */
export function barState(
  session: MediaSession,
  record: StackRecord | null,
  floating: boolean,
  brightness: number | null,
): MediaControlsState {
  const { activated, compact, item, partial, pinned, playback, provider, queue, requiredVideo, staged, tracks } =
    session;
  const { editable, upcoming } = tracks;
  const isVideo = session.layout.shape === "video";
  const tag = session.showsTags ? mediaPlayerTagOf(account) : null;
  const title = record?.nickname ?? item.nickname ?? "";
  const folder = record?.parent_id;
  return {
    ...{ activated, pinned, floating, compact, partial, staged, requiredVideo, upcoming, brightness },
    playing: playback.playing,
    playRequested: playback.playRequested,
    blocked: playback.blocked,
    changing: tracks.change?.button ?? null,
    sound: !isVideo,
    stageVisualAvailable: session.stage?.visualAvailable ?? false,
    stageVisual: session.stage?.visual ?? "off",
    frameIcon: isVideo && session.valid && record !== null && frameIconAllowed(record) && canCaptureFrame(session.host),
    brightnessMode: session.brightnessSurface,
    deletableTrack: tracks.deletable,
    tag,
    tagged: Boolean(tag && editable && hasMediaTag(editable, tag)),
    tagDisabled: !editable,
    playbackMode: queue.mode,
    providers: queue.providers,
    loop: queue.loop,
    folderPin: queue.shownPin,
    searchPlayback: queue.search,
    message: session.message,
    folderId: folder ? String(folder) : null,
    mediaTitle: upcoming?.title ?? title,
    mediaUrl: upcoming?.url ?? item.value,
    provider: upcoming?.provider ?? provider,
    providerName: upcoming?.providerName ?? providerName(provider),
    attribution: upcoming ? upcoming.attribution : (session.attribution ?? attributionFor(item.value, title)),
  };
}

/** All data of the bookmark tree that the bar shows, as text for comparing */
export function describeTreeData({ queue }: MediaSession, record: StackRecord | null): string {
  return JSON.stringify([record?.tags, record?.nickname, record?.parent_id, queue.shownPin]);
}
