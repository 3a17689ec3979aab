/** Turns what an analyser measures into levels that look as the sound feels: a fine spectrum, eight bands and the beat. */

export const BANDS = 8;
/** So many steps, evenly spread over what ears tell apart */
export const SPECTRUM = 96;

const LOWEST = 45;
const HIGHEST = 13_000;
/** Below it nothing shows, in decibels */
const QUIETEST = -82;
const RANGE = 54;
/** High notes carry less power; each octave gets so many decibels back */
const TILT = 3.2;
/** A player that is turned down is drawn as large as a loud one, but noise stays small. */
const LEAST_PEAK = 0.3;
/** Per second: how fast the eye gets used to a quieter sound, and how fast levels fall */
const PEAK_FALL = 0.12;
const LEVEL_FALL = 2.6;
/** The share of the way that a level rises in a sixtieth of a second */
const RISE = 0.55;

/** Large areas brighten with the beat: three times a second at most, or it could harm people. In ms */
const BEAT_GAP = 350;
const BEAT_FADES = 190;
/** A beat has so many times the power of the last second, and can be heard at all. */
const BEAT_STRENGTH = 1.35;
const BEAT_LEAST = 0.15;
const REMEMBERED = 900;
/** The lowest steps of the spectrum, where drums and basses are */
const BASS = 22;

export interface SoundLevels {
  readonly bands: Float32Array;
  readonly spectrum: Float32Array;
  readonly beat: number;
  /** Takes the analyser's decibels of this moment, in ms. */
  measure(decibels: Float32Array, sampleRate: number, time: number): void;
}

/** The part of the analyser's values that one step of the spectrum stands for. */
function stepRange(step: number, count: number, sampleRate: number): [from: number, to: number] {
  const place = (at: number) => (LOWEST * (HIGHEST / LOWEST) ** (at / SPECTRUM) * 2 * count) / sampleRate;
  return [place(step), place(step + 1)];
}

/** The loudest value in the range; between two values of the analyser lies a straight line. */
function readRange(decibels: Float32Array, from: number, to: number): number {
  const at = Math.floor(from);
  const share = from - at;
  let loudest = decibels[at]! * (1 - share) + decibels[at + 1]! * share;
  for (let index = at + 1; index < to; index++) loudest = Math.max(loudest, decibels[index]!);
  return loudest;
}

/** Listens from now on: levels depend on what was heard before. */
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
      peak = Math.max(LEAST_PEAK, peak - PEAK_FALL * seconds);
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
        // What is twice as loud shall look it.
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
