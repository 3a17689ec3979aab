/** Reads a spectrum at any position. */

/** The highest level between two positions from 0 to 1. Ranges narrower than a step are interpolated. */
export function readLevel(spectrum: Float32Array, from: number, to: number): number {
  const last = spectrum.length - 1;
  const between = (place: number) => {
    const at = Math.min(last, Math.max(0, place));
    const index = Math.floor(at);
    const share = at - index;
    return spectrum[index]! * (1 - share) + spectrum[Math.min(last, index + 1)]! * share;
  };
  const start = from * spectrum.length;
  const end = to * spectrum.length;
  let level = between((start + end - 1) / 2);
  for (let index = Math.ceil(start); index < Math.floor(end); index++) level = Math.max(level, spectrum[index]!);
  return level;
}
