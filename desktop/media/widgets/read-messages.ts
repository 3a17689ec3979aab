/** Validates what pages send about hidden players. */
import { isWebAddress } from "../../../shared/bookmarks/index.ts";
import {
  type SharedWidgetCommand,
  type SharedWidgetIdentity,
  type SharedWidgetStatus,
  WIDGET_CAPABILITIES,
  WIDGET_FAILURES,
  WIDGET_SYSTEM_ACTIONS,
} from "../../../shared/desktop/index.ts";
import { playbackProviderKinds } from "../../../shared/protocol/index.ts";
import { readSource } from "../media-owner.ts";

const MAX_ID_LENGTH = 8192;
const MAX_SIDE = 8192;
/** Seconds */
const LAST_PLACE = 10_000_000;
/** The ids of these providers are the addresses of the media */
const STREAMS: ReadonlySet<unknown> = new Set(["directVideo", "hlsVideo", "dashVideo"]);

type Loose = Record<string, unknown>;

function recordOf(sent: unknown): Loose | undefined {
  return typeof sent === "object" && sent && !Array.isArray(sent) ? (sent as Loose) : undefined;
}

function oneOf<Word extends string>(words: readonly Word[], sent: unknown): Word | undefined {
  return words.find((word) => word === sent);
}

function isPlace(value: unknown): value is number {
  return typeof value === "number" && Number.isFinite(value) && value >= 0;
}

/** Returns the player that a page requests, or undefined if it is invalid. */
export function readIdentity(sent: unknown): SharedWidgetIdentity | undefined {
  const source = readSource(sent);
  const { id, provider } = recordOf(sent) ?? {};
  const known = oneOf(playbackProviderKinds, provider);
  if (!source || !known || typeof id !== "string" || !id || id.length > MAX_ID_LENGTH) return undefined;
  return STREAMS.has(known) && !isWebAddress(id) ? undefined : { ...source, provider: known, id };
}

/** Returns the size of the player and whether it is visible. If there is no size, the last one is kept. */
export function readGeometry(sent: unknown): { visible: boolean; width: number; height: number } | undefined {
  const geometry = recordOf(sent);
  if (!geometry) return undefined;
  const side = (value: unknown) => (isPlace(value) ? Math.min(Math.round(value), MAX_SIDE) : 0);
  return { visible: geometry["visible"] === true, width: side(geometry["width"]), height: side(geometry["height"]) };
}

/** Returns a command for a player, or undefined if it is invalid. */
export function readCommand(action: unknown, value: unknown): SharedWidgetCommand | undefined {
  if (action === "play" || action === "pause" || action === "restart") return { action };
  return action === "seek" && isPlace(value) && value <= LAST_PLACE ? { action, value } : undefined;
}

/** Returns the report from a player's page. It embeds other sites, so everything is validated. */
export function readStatus(sent: unknown): SharedWidgetStatus | undefined {
  const status = recordOf(sent);
  if (!status) return undefined;
  if ("systemAction" in status) {
    const systemAction = oneOf(WIDGET_SYSTEM_ACTIONS, status["systemAction"]);
    return systemAction && { systemAction };
  }
  const { attribution, capabilities, failureReason, position } = status;
  const report: SharedWidgetStatus = {};
  for (const name of ["ready", "playing", "blocked"] as const) {
    const value = status[name];
    if (typeof value === "boolean") report[name] = value;
  }
  if (isPlace(position)) report.position = position;
  if (Array.isArray(capabilities))
    report.capabilities = WIDGET_CAPABILITIES.filter((each) => capabilities.includes(each));
  const credit = recordOf(attribution);
  if (credit || attribution === null) report.attribution = credit ?? null;
  if (status["ended"] === true) report.ended = true;
  if (status["fullscreen"] === true) report.fullscreen = true;
  if (status["failed"] === true) {
    report.failed = true;
    report.failureReason = oneOf(WIDGET_FAILURES, failureReason) ?? "provider-error";
  }
  return report;
}
