/** The spring for everything that follows a target: scrolling, zooming, rows that make room, and dragged rows. */

/**
 * The exact motion of a critically damped spring: it reaches its target without overshooting, and the result doesn't
 * depend on the length of the steps. Time is in seconds, velocity in units per second. Returns the new position and
 * velocity.
 */
export function dampToward(
  position: number,
  velocity: number,
  target: number,
  time: number,
  rate = 18,
): [position: number, velocity: number] {
  const distance = position - target;
  const drive = velocity + rate * distance;
  const decay = Math.exp(-rate * time);
  return [target + (distance + drive * time) * decay, (velocity - rate * drive * time) * decay];
}
