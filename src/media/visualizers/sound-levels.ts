/**
 * Converts an analyser's measurements to levels that match what people hear: a fine spectrum, eight bands and the beat.
 */

export const BANDS = 8;
/** The number of steps, evenly distributed over the audible frequencies */
export const SPECTRUM = 96;

const LOWEST = 45;
const HIGHEST = 13_000;
/** Quieter sounds aren't shown, in decibels. */
const QUIETEST = -82;
const RANGE = 54;
/** High notes have less power, so each octave is amplified by this many decibels. */
const TILT = 3.2;
/** Music at a low volume is drawn as large as loud music, but noise stays small. */
const MIN_PEAK = 0.3;
/** Per second: how fast the scale adapts to quieter sound, and how fast levels fall */
const PEAK_FALL = 0.12;
const LEVEL_FALL = 2.6;
/** How much of the difference a level rises in a sixtieth of a second */
const RISE = 0.55;

/** Large areas flash with the beat. More than three flashes per second could trigger seizures. In ms */
const BEAT_GAP = 350;
const BEAT_FADES = 190;
/** A beat has this many times the average power of the last second, and must be audible. */
const BEAT_STRENGTH = 1.35;
const BEAT_LEAST = 0.15;
const REMEMBERED = 900;
/** The lowest steps of the spectrum, with drums and bass */
const BASS = 22;

export interface SoundLevels {
  readonly bands: Float32Array;
  readonly spectrum: Float32Array;
  readonly beat: number;
  /** Processes the analyser's current values in decibels. `time` is in ms. */
  measure(decibels: Float32Array, sampleRate: number, time: number): void;
}

/** The range of the analyser's values that corresponds to one step of the spectrum */
function stepRange(step: number, count: number, sampleRate: number): [from: number, to: number] {
  const place = (at: number) => (LOWEST * (HIGHEST / LOWEST) ** (at / SPECTRUM) * 2 * count) / sampleRate;
  return [place(step), place(step + 1)];
}

/** The highest value in the range, with linear interpolation between two values */
function readRange(decibels: Float32Array, from: number, to: number): number {
  const at = Math.floor(from);
  const share = from - at;
  let loudest = decibels[at]! * (1 - share) + decibels[at + 1]! * share;
  for (let index = at + 1; index < to; index++) loudest = Math.max(loudest, decibels[index]!);
  return loudest;
}

/** Creates a new series of measurements. Levels depend on the previous ones. */
export function createSoundLevels(): SoundLevels {
  const spectrum = new Float32Array(SPECTRUM);
  const bands = new Float32Array(BANDS);
  let last = 0;
  let peak = 1;
  let usualPower = 0;
  let lastPower = 0;
  let beat = 0;
  let lastBeat = Number.NEGATIVE_INFINITY;

  const findBeat = (power: number, isHeard: boolean, time: number, elapsed: number) => {
    beat *= Math.exp(-elapsed / BEAT_FADES);
    const isStrong = isHeard && power > lastPower && power > usualPower * BEAT_STRENGTH;
    usualPower += (power - usualPower) * (1 - Math.exp(-elapsed / REMEMBERED));
    lastPower = power;
    if (!isStrong || time - lastBeat < BEAT_GAP) return;
    beat = 1;
    lastBeat = time;
  };

  return {
    bands,
    spectrum,
    get beat() {
      return beat;
    },
    measure(decibels, sampleRate, time) {
      const elapsed = Math.min(100, Math.max(0, time - last));
      last = time;
      const seconds = elapsed / 1000;
      const rise = 1 - (1 - RISE) ** (seconds * 60);
      const octaves = Math.log2(HIGHEST / LOWEST) / SPECTRUM;
      let loudest = 0;
      let power = 0;
      let loudestBass = 0;
      peak = Math.max(MIN_PEAK, peak - PEAK_FALL * seconds);
      for (let step = 0; step < SPECTRUM; step++) {
        const [from, to] = stepRange(step, decibels.length, sampleRate);
        const measured = readRange(decibels, from, to);
        const value = (measured + TILT * octaves * step - QUIETEST) / RANGE;
        const heard = Number.isFinite(value) ? Math.min(1.2, Math.max(0, value)) : 0;
        loudest = Math.max(loudest, heard);
        if (step < BASS) {
          power += 10 ** (measured / 10);
          loudestBass = Math.max(loudestBass, heard);
        }
        // Sounds that seem twice as loud must look twice as large.
        const level = Math.min(1, heard / Math.max(peak, loudest)) ** 2.3;
        const before = spectrum[step]!;
        spectrum[step] =
          level > before ? before + (level - before) * rise : Math.max(level, before - LEVEL_FALL * seconds);
      }
      peak = Math.max(peak, loudest);
      findBeat(power, loudestBass > BEAT_LEAST, time, elapsed);
      const width = SPECTRUM / BANDS;
      for (let band = 0; band < BANDS; band++) {
        let sum = 0;
        let most = 0;
        for (let step = band * width; step < (band + 1) * width; step++) {
          sum += spectrum[step]!;
          most = Math.max(most, spectrum[step]!);
        }
        bands[band] = (sum / width + most) / 2;
      }
    },
  };
}
