/**
 * What an account is playing, as reported by its pages. They synchronize through this state, and continue at its
 * position.
 */
import {
  type PlaybackAction,
  type PlaybackMode,
  type PlaybackState,
  parseProviderFilter,
  sameList,
} from "../../shared/protocol/index.ts";
import { type Handlers, malformed } from "../call/index.ts";
import type { Database } from "../database/index.ts";
import { type Change, write } from "../write/index.ts";

/** How long a player counts as playing after its last report, because closed pages report nothing, in milliseconds */
const REPORT_TIMEOUT = 30_000;
const STANDARD_MODE: PlaybackMode = "recursive";

interface StoredPlayback {
  state: PlaybackState;
  /** When its player last reported something */
  modified: number;
}

interface Posted {
  mode?: PlaybackMode | undefined;
  loop?: boolean | undefined;
  providers?: string | undefined;
  stack_id?: number | undefined;
  root?: number | undefined;
  position?: string | undefined;
  playing?: boolean | undefined;
}

/** Stored among the account's settings, so that a page receives it when it loads */
function readStored(database: Database, account: number): StoredPlayback | undefined {
  const row = database.one<{ value: string; modified: number }>(
    "SELECT value, modified FROM setting WHERE account = ? AND category = 'media' AND name = 'playback'",
    account,
  );
  return row && { state: JSON.parse(JSON.parse(row.value)), modified: row.modified };
}

function store({ account, database, now }: Change, state: PlaybackState): void {
  database.run(
    `INSERT INTO setting (account, category, name, value, modified) VALUES (?, 'media', 'playback', ?, ?)
     ON CONFLICT DO UPDATE SET value = excluded.value, modified = excluded.modified`,
    account.id,
    // Pages also store it as text in their settings.
    JSON.stringify(JSON.stringify(state)),
    now,
  );
}

/** The location of the item. If it was just deleted, its old location, from which the queue continues. */
function placeOf({ account, database }: Change, stackId: number, held: PlaybackState | undefined) {
  const item = database.one<{ parent_id: number; order_id: number }>(
    "SELECT parent_id, order_id FROM stack WHERE account = ? AND stack_id = ?",
    account.id,
    stackId,
  );
  if (item) return { parent: String(item.parent_id), order: item.order_id };
  return held?.stackId === String(stackId) ? { parent: held.parent, order: held.order } : { parent: null, order: null };
}

const NOTHING = { stackId: null, root: null, parent: null, order: null, position: 0, playing: false } as const;

function nextState(
  change: Change,
  action: Exclude<PlaybackAction, "read">,
  owner: string,
  posted: Posted,
  held: PlaybackState | undefined,
): PlaybackState {
  const { loop = held?.loop ?? false, mode = held?.mode ?? STANDARD_MODE } = posted;
  const providers = posted.providers === undefined ? (held?.providers ?? null) : parseProviderFilter(posted.providers);
  const chosen = { mode, loop, providers, at: Math.max(change.now, (held?.at ?? 0) + 1) };
  if (action === "stop") return { owner, ...NOTHING, ...chosen };
  if (action === "prefs" || action === "partial") {
    // Changing a setting doesn't start playback; "true" would stop the player on another device.
    const playing = (held?.playing ?? false) && (action === "partial" || held?.owner === owner);
    return { ...NOTHING, ...held, owner, ...chosen, playing };
  }
  const { playing = false, position, root, stack_id } = posted;
  if (stack_id === undefined) throw malformed();
  const seconds = Number(position);
  return {
    owner,
    stackId: String(stack_id),
    root: root === undefined ? null : String(root),
    ...placeOf(change, stack_id, held),
    position: Number.isFinite(seconds) && seconds > 0 ? seconds : 0,
    playing: action === "start" || playing,
    ...chosen,
  };
}

/**
 * Whether other pages have to be notified immediately. Every change of the position would fill the log that all windows
 * read.
 */
function needsEvent(state: PlaybackState, held: PlaybackState | undefined): boolean {
  const reported = ["owner", "stackId", "mode", "loop", "playing"] as const;
  if (!held || reported.some((name) => state[name] !== held[name])) return true;
  return state.providers !== held.providers && !sameList(state.providers, held.providers);
}

export const playbackProcedures = {
  mediaPlayback({ action, owner, ...posted }, call) {
    if (action === "read") {
      return { success: "true", mediaPlayback: readStored(call.database, call.account.id)?.state ?? null };
    }
    if (!owner) throw malformed();
    return write(call, (change) => {
      const stored = readStored(change.database, change.account.id);
      const held = stored?.state;
      const playsElsewhere = held?.playing && held.owner !== owner && change.now - stored!.modified < REPORT_TIMEOUT;
      if (action === "report" && playsElsewhere) return { mediaPlayback: held, superseded: true as const };
      const state = nextState(change, action, owner, posted, held);
      store(change, state);
      if (needsEvent(state, held)) {
        change.log({ table: "settings", event_action: "edit", key: "mediaPlayback", value: state });
      }
      return { mediaPlayback: state, ...(action === "start" && { previous: held ?? null }) };
    });
  },
} satisfies Partial<Handlers>;
