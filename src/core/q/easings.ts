/** Easing curves for animated values */

type Curve = "Quad" | "Cubic" | "Quart" | "Quint" | "Sine" | "Expo" | "Circ" | "Elastic" | "Back" | "Bounce";
export type EasingName = "linear" | `ease${"In" | "Out" | "InOut"}${Curve}`;

/**
 * Returns the value after `time` of a change that starts at `start` and lasts `duration`. Only Back uses `overshoot`.
 */
export type Easing = (time: number, start: number, change: number, duration: number, overshoot?: number) => number;

const OVERSHOOT = 1.70158;

function bounceOut(progress: number): number {
  const bounces: [end: number, middle: number, height: number][] = [
    [1 / 2.75, 0, 0],
    [2 / 2.75, 1.5 / 2.75, 0.75],
    [2.5 / 2.75, 2.25 / 2.75, 0.9375],
    [Number.POSITIVE_INFINITY, 2.625 / 2.75, 0.984375],
  ];
  const [, middle, height] = bounces.find(([end]) => progress < end)!;
  return 7.5625 * (progress - middle) ** 2 + height;
}

/** The first part of each curve, for a progress from 0 to 1. `isHalf` is set for the first half of an InOut curve. */
const beginnings: Record<Curve, (progress: number, isHalf: boolean, overshoot: number) => number> = {
  Quad: (progress) => progress ** 2,
  Cubic: (progress) => progress ** 3,
  Quart: (progress) => progress ** 4,
  Quint: (progress) => progress ** 5,
  Sine: (progress) => 1 - Math.cos((progress * Math.PI) / 2),
  Expo: (progress) => 2 ** (10 * (progress - 1)),
  Circ: (progress) => 1 - Math.sqrt(1 - progress ** 2),
  Elastic: (progress, isHalf) => {
    const period = isHalf ? 0.45 : 0.3;
    return -(2 ** (10 * (progress - 1))) * Math.sin(((progress - 1 - period / 4) * 2 * Math.PI) / period);
  },
  Back: (progress, isHalf, overshoot) => {
    const strength = isHalf ? overshoot * 1.525 : overshoot;
    return progress ** 2 * ((strength + 1) * progress - strength);
  },
  Bounce: (progress) => 1 - bounceOut(1 - progress),
};

/** Creates an easing from a function of the progress from 0 to 1. Start and end are exact, whatever the rounding. */
function easing(way: (progress: number, overshoot: number) => number): Easing {
  return (time, start, change, duration, overshoot = OVERSHOOT) => {
    const progress = time / duration;
    if (progress === 0) return start;
    return progress === 1 ? start + change : start + change * way(progress, overshoot);
  };
}

function formsOf([name, begin]: [string, (typeof beginnings)[Curve]]): [string, Easing][] {
  return [
    [`easeIn${name}`, easing((progress, overshoot) => begin(progress, false, overshoot))],
    [`easeOut${name}`, easing((progress, overshoot) => 1 - begin(1 - progress, false, overshoot))],
    [
      `easeInOut${name}`,
      easing((progress, overshoot) =>
        progress < 0.5 ? begin(2 * progress, true, overshoot) / 2 : 1 - begin(2 - 2 * progress, true, overshoot) / 2,
      ),
    ],
  ];
}

/** The easings by name */
export const easings = Object.fromEntries([
  ["linear", easing((progress) => progress)],
  ...Object.entries(beginnings).flatMap(formsOf),
]) as Record<EasingName, Easing>;
