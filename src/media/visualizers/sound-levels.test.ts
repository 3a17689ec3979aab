/*
 * Feeds artificial spectra to the sound levels, without any audio device, and checks what the
 * visualizers would receive. A pure tone stands for music, and a simulated clock of sixty frames
 * per second replaces real time, so the results don't depend on the machine. Each run creates its
 * own levels, because they carry state from frame to frame.
 */
import { expect, it } from "vitest";
import { createSoundLevels, SPECTRUM } from "./sound-levels.ts";

const RATE = 48_000;
/**
 * Half of the analysis size of 4096, as in the real capture.
 */
const BINS = 2048;

/** An analyser's result for a pure tone: a peak in silence */
function tone(frequency: number, decibels: number): Float32Array {
  const heard = new Float32Array(BINS).fill(Number.NEGATIVE_INFINITY);
  // A bin is about 11.7 Hz wide, so 60 Hz falls into bin 5.
  const bin = Math.round((frequency * 2 * BINS) / RATE);
  for (const at of [bin - 1, bin, bin + 1]) heard[at] = decibels;
  return heard;
}

/** Listens for a while, sixty times per second. */
function listen(seconds: number, soundAt: (time: number) => Float32Array) {
  const levels = createSoundLevels();
  const beats: number[] = [];
  let before = 0;
  for (let time = 0; time < seconds * 1000; time += 1000 / 60) {
    levels.measure(soundAt(time), RATE, time);
    // The value only decreases after a beat, so any rise is a new one.
    if (levels.beat > before) beats.push(time);
    before = levels.beat;
  }
  return { levels, beats };
}

it("shows low notes on the left and high ones on the right, quiet music as large as loud music, and nothing for silence", () => {
  for (const [frequency, loudness, band] of [
    [60, -25, 0],
    [60, -45, 0],
    [700, -40, 3],
    [9000, -50, 7],
  ] as const) {
    const { levels } = listen(5, () => tone(frequency, loudness));
    const loudest = levels.bands.indexOf(Math.max(...levels.bands));
    expect([frequency, loudness, loudest]).toEqual([frequency, loudness, band]);
    expect(Math.max(...levels.spectrum)).toBeGreaterThan(0.8);
  }
  const { levels } = listen(1, () => new Float32Array(BINS).fill(Number.NEGATIVE_INFINITY));
  expect([...levels.spectrum]).toEqual(Array(SPECTRUM).fill(0));
});

it("detects beats, at most three per second", () => {
  // Jumps to its loudest at each hit, then falls by one decibel every 6 ms.
  const drum = (each: number) => (time: number) => tone(60, -25 - (time % each) / 6);
  // Hits at 0, 500 and so on up to 4500 ms make ten. Ending before 5000 ms avoids an eleventh.
  expect(listen(4.9, drum(500)).beats).toHaveLength(10);
  // Over eight hits per second, far more than may be reported. Each beat must come more than a
  // second after the third one before it; the first three compare with -5000 and pass.
  const { beats } = listen(10, drum(120));
  for (const [index, time] of beats.entries()) expect(time - (beats[index - 3] ?? -5000)).toBeGreaterThan(1000);
  // Without this, detecting nothing at all would pass too.
  expect(beats.length).toBeGreaterThan(5);
});
