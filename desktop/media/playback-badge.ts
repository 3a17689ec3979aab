/** The small triangle in the tray icon that shows that media is playing. */

export interface Bitmap {
  /** Four bytes per pixel, the last one alpha */
  bitmap: Buffer;
  width: number;
  height: number;
}

/** The opacity of pixels at the triangle's edge is calculated from a grid with this many points per side. */
const SAMPLES = 4;

/**
 * Returns a wider copy of an icon with the triangle at its upper right, white if `light` is set and black otherwise.
 */
export function playbackBadge(source: Buffer, width: number, height: number, light: boolean): Bitmap {
  const badgeWidth = Math.max(5, Math.round(height / 3));
  const badgeHeight = Math.min(height, badgeWidth + 2);
  const wider = width + 1 + badgeWidth;
  const bitmap = Buffer.alloc(wider * height * 4);
  for (let y = 0; y < height; y++) source.copy(bitmap, y * wider * 4, y * width * 4, (y + 1) * width * 4);

  /** Whether a point is inside the triangle, which points to the right */
  const covers = (x: number, y: number) => x / badgeWidth <= 1 - Math.abs((2 * y) / badgeHeight - 1);
  for (let y = 0; y < badgeHeight; y++) {
    for (let x = 0; x < badgeWidth; x++) {
      let covered = 0;
      for (let sample = 0; sample < SAMPLES ** 2; sample++) {
        const pointX = x + ((sample % SAMPLES) + 0.5) / SAMPLES;
        const pointY = y + (Math.floor(sample / SAMPLES) + 0.5) / SAMPLES;
        if (covers(pointX, pointY)) covered++;
      }
      const alpha = Math.round((255 * covered) / SAMPLES ** 2);
      const color = light ? alpha : 0;
      bitmap.set([color, color, color, alpha], (y * wider + width + 1 + x) * 4);
    }
  }
  return { bitmap, width: wider, height };
}
