/** Small glowing points that fly, fade and are gone. */

export interface Spark {
  x: number;
  y: number;
  /** Points a second */
  speedX: number;
  speedY: number;
  /** From 1 when it begins to 0 */
  left: number;
  /** In seconds */
  lasts: number;
  size: number;
}

/** Sparks are as bright as one of so many steps. */
const STEPS = 5;

/** Moves all sparks on, in seconds; `drag` is the share of their speed that a second takes, `lift` pulls them upwards. */
export function moveSparks(sparks: Spark[], elapsed: number, drag: number, lift = 0): void {
  const kept = (1 - drag) ** elapsed;
  let count = 0;
  for (const spark of sparks) {
    spark.left -= elapsed / spark.lasts;
    if (spark.left <= 0) continue;
    spark.speedX *= kept;
    spark.speedY = spark.speedY * kept - lift * elapsed;
    spark.x += spark.speedX * elapsed;
    spark.y += spark.speedY * elapsed;
    sparks[count++] = spark;
  }
  sparks.length = count;
}

/** Draws them in the pen's colour. */
export function drawSparks(pen: CanvasRenderingContext2D, sparks: readonly Spark[], strength = 1): void {
  const paths = Array.from({ length: STEPS }, () => new Path2D());
  for (const { left, size, x, y } of sparks) {
    const path = paths[Math.min(STEPS - 1, Math.floor(left * STEPS))]!;
    const radius = size * (0.4 + 0.6 * left);
    path.moveTo(x + radius, y);
    path.arc(x, y, radius, 0, 2 * Math.PI);
  }
  for (const [step, path] of paths.entries()) {
    pen.globalAlpha = (strength * (step + 1)) / STEPS;
    pen.fill(path);
  }
  pen.globalAlpha = 1;
}
