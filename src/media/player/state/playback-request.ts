/** Sends the state of the page's player to the server and adopts the answer. */
import {
  EVERY_PROVIDER,
  type PlaybackAction,
  type PlaybackAnswer,
  type PlaybackState,
  type PostOf,
} from "../../../../shared/protocol/index.ts";
import { canceledRequestError } from "../../../core/errors/index.ts";
import { callProcedure } from "../../../server/requests/index.ts";
import { account } from "../../../server/state/index.ts";
import type { AccountGuard } from "./account-guard.ts";
import { applyRemotePlayback } from "./playback-state.ts";

export type PlaybackPayload = Partial<Omit<PlaybackState, "at">>;

/** The fields of a request */
function playbackPost(action: PlaybackAction, payload: PlaybackPayload): PostOf<"mediaPlayback"> {
  const { loop, mode, owner = "", playing, position = 0, providers, root, stackId } = payload;
  // Optional values that the payload lacks are left out. `loop` is compared with undefined because
  // false must be sent as 0. An empty provider list joins to an empty text, which EVERY_PROVIDER
  // replaces. The stack id "0" is a non-empty text, so its position is sent too.
  return {
    action,
    owner,
    // A function, so the value is read when it is called, not when this object is built.
    sync: () => account.sync,
    ...(mode && { mode }),
    ...(loop !== undefined && { loop: loop ? 1 : 0 }),
    ...(providers && { providers: providers.join() || EVERY_PROVIDER }),
    ...(stackId && {
      stack_id: stackId,
      ...(root && { root }),
      position: String(Math.round(position * 10) / 10),
      playing: playing ? 1 : 0,
    }),
  };
}

/** Sends a request. Rejects if it fails or the account has been closed. */
export async function sendPlaybackRequest(
  guard: AccountGuard,
  action: PlaybackAction,
  payload: PlaybackPayload,
  signal?: AbortSignal,
): Promise<PlaybackAnswer> {
  const requireCurrent = () => {
    if (!guard.isCurrent()) throw canceledRequestError("Playback account changed.");
  };
  requireCurrent();
  const answer = await callProcedure("mediaPlayback", playbackPost(action, payload), {
    url: guard.url,
    ofAccount: true,
    appliesEvents: action !== "read",
    ...(signal && { signal }),
  });
  // The account can change during the await. Without this second check, an answer for the old
  // account would be written into the shared `account` after another one has opened.
  requireCurrent();
  if (answer.success !== "true") throw new Error("The server has refused a playback state.");
  // The answer to a read is returned without being adopted.
  if (action !== "read") applyRemotePlayback(account, answer.mediaPlayback);
  return answer;
}
