/**
 * Sorts the ways of using Dovenix for the user: first those that fit their browser and system, last those they already
 * use.
 */
import type { Way, WayFamily } from "./ways.ts";

export type RatedWay = Pick<Way, "kind" | "modality" | "priority">;

export interface WaysContext {
  /** The kinds of clients with which the account has been opened */
  readonly used: ReadonlySet<string>;
  /** The kind of this page, or "" */
  readonly current: string;
  /** The one for this browser, if there is one */
  readonly ofBrowser: string;
  readonly userAgent: string;
}

const RECOMMENDED = 2;
const DEMOTED: WayFamily = "developer";

/** Ways that fit an operating system, with their score */
const SYSTEMS: readonly (readonly [modality: string, userAgent: RegExp, points: number])[] = [
  ["desktop-mac", /Macintosh|Mac OS X/i, 25],
  ["desktop-windows", /Windows/i, 25],
  ["mobile-ios", /Macintosh|Mac OS X|iPhone|iPad|iPod/i, 12],
  ["mobile-android", /Windows|Android/i, 12],
];

export interface ArrangedWays<Rated> {
  readonly recommended: readonly Rated[];
  readonly available: readonly Rated[];
  readonly used: readonly Rated[];
}

/** Sorts the ways into recommended ones, others that the user hasn't tried, and those they already use. */
export function arrangeWays<Rated extends RatedWay>(ways: readonly Rated[], context: WaysContext): ArrangedWays<Rated> {
  const isUsed = ({ modality }: RatedWay) => context.used.has(modality) || modality === context.current;
  const usedKinds = new Set(ways.filter(isUsed).map(({ kind }) => kind));
  const scores = new Map(ways.map((way) => [way, scoreOf(way, usedKinds, context)]));
  const ordered = [...ways].sort((one, other) => scores.get(other)! - scores.get(one)!);
  const others = ordered.filter((way) => !isUsed(way));
  return {
    recommended: others.slice(0, RECOMMENDED),
    available: others.slice(RECOMMENDED),
    used: ordered.filter(isUsed),
  };
}

function scoreOf({ kind, modality, priority }: RatedWay, usedKinds: ReadonlySet<string>, context: WaysContext): number {
  const points = [
    modality === context.current && 35,
    modality === context.ofBrowser && 30,
    ...SYSTEMS.map(([fitting, pattern, value]) => modality === fitting && pattern.test(context.userAgent) && value),
    usedKinds.has(kind) && -35,
    kind === DEMOTED && -25,
  ];
  return points.reduce<number>((sum, value) => sum + Number(value), priority);
}
