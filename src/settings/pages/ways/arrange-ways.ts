/** In which order somebody sees the ways to use Dovenix: first what fits their browser and system, last what they have. */
import type { Way, WayFamily } from "./ways.ts";

export type RatedWay = Pick<Way, "kind" | "modality" | "priority">;

export interface WaysContext {
  /** The kinds of client that the account has been opened with. */
  readonly used: ReadonlySet<string>;
  /** The kind that this page is; "" for none of them. */
  readonly current: string;
  /** The way that belongs to this browser, if any does. */
  readonly ofBrowser: string;
  readonly userAgent: string;
}

const RECOMMENDED = 2;
const DEMOTED: WayFamily = "developer";

/** Ways that fit a system, and how much that counts. */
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

/** Sorts the ways into those to recommend, the others that are new to somebody, and those that they use. */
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
