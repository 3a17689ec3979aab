/** The easing curves of the panel strip */

/** Keeps a value between two bounds. If they cross, the lower bound wins. */
export function clamp(value: number, low: number, high: number): number {
  return Math.max(low, Math.min(value, high));
}

/** Returns the elapsed share of a duration, from 0 to 1. Without a duration, returns 1. */
export function progress(elapsed: number, duration: number): number {
  return duration > 0 ? clamp(elapsed / duration, 0, 1) : 1;
}

export function easeOutCubic(share: number): number {
  return 1 - (1 - share) ** 3;
}

/** The number of bisection steps, which is enough for more digits than a screen can show */
const ROUNDS = 24;

/** Returns the value at `t` of the CSS curve `cubic-bezier(x1, y1, x2, y2)`. */
export function cubicBezierEase(t: number, x1: number, y1: number, x2: number, y2: number): number {
  if (t <= 0 || t >= 1) return clamp(t, 0, 1);
  let low = 0;
  let high = 1;
  for (let round = 0; round < ROUNDS; round++) {
    const middle = (low + high) / 2;
    if (along(middle, x1, x2) < t) low = middle;
    else high = middle;
  }
  return along((low + high) / 2, y1, y2);
}

/** Returns one coordinate of the curve from 0 to 1 with these control points. */
function along(s: number, first: number, second: number): number {
  const rest = 1 - s;
  return 3 * rest * rest * s * first + 3 * rest * s * s * second + s ** 3;
}
