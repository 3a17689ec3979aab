/** Small glowing particles that fly and fade away. */

export interface Spark {
  x: number;
  y: number;
  /** In pixels per second */
  speedX: number;
  speedY: number;
  /** The remaining life, from 1 to 0 */
  left: number;
  /** In seconds */
  lasts: number;
  size: number;
}

/**
 * Moves all sparks by `elapsed` seconds. `drag` is the fraction of their speed that they lose per second, `lift`
 * accelerates them upwards.
 */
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

/** Draws the sparks in the pen's color. */
export function drawSparks(pen: CanvasRenderingContext2D, sparks: readonly Spark[], strength = 1): void {
  for (const { left, size, x, y } of sparks) {
    pen.globalAlpha = strength * left;
    pen.beginPath();
    pen.arc(x, y, size * (0.4 + 0.6 * left), 0, 2 * Math.PI);
    pen.fill();
  }
  pen.globalAlpha = 1;
}
