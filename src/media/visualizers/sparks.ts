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
  for (const { left, size, x, y } of sparks) {
    pen.globalAlpha = strength * left;
    pen.beginPath();
    pen.arc(x, y, size * (0.4 + 0.6 * left), 0, 2 * Math.PI);
    pen.fill();
  }
  pen.globalAlpha = 1;
}
