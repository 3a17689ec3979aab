/** Analyzes the sound of this page. It is captured only while there are subscribers and the page is visible. */
import type { AudioAnalysisEngine, AudioFrame } from "../types/index.ts";
import { findPageSound, type OpenSound } from "./page-sound.ts";
import { createSoundLevels } from "./sound-levels.ts";

/** Keeps the capture for a moment, so that switching between visualizers doesn't restart it, in ms. */
const LINGER = 600;
/** The delay before capturing again after a failure, doubled each time, in ms */
const RETRY = 3000;
const MAX_RETRY = 60_000;
/** Frames may be slightly early or late, in ms. */
const TOLERANCE = 4;

interface Listener {
  onFrame(frame: AudioFrame): void;
  /** The interval between two calls, in ms */
  gap: number;
  last: number;
}

/** Creates an analysis that opens and closes its sound source as needed. */
export function createAudioAnalysis(open: OpenSound): AudioAnalysisEngine {
  const listeners = new Set<Listener>();
  /** Ends the running capture. */
  let stop: (() => void) | undefined;
  let timer: ReturnType<typeof setTimeout> | undefined;
  let waitUntil = 0;
  let retry = RETRY;

  const end = () => {
    stop?.();
    stop = undefined;
  };
  const follow = () => {
    clearTimeout(timer);
    const wait = waitUntil - performance.now();
    if (document.hidden) end();
    else if (listeners.size === 0) timer = setTimeout(end, LINGER);
    else if (!stop && wait > 0) timer = setTimeout(follow, wait);
    else stop ??= start();
  };

  function start(): () => void {
    let stream: MediaStream | undefined;
    let audio: AudioContext | undefined;
    let frame: number | undefined;
    let isOver = false;
    const stopThis = () => {
      isOver = true;
      if (frame !== undefined) cancelAnimationFrame(frame);
      for (const track of stream?.getTracks() ?? []) track.stop();
      if (audio?.state !== "closed") void audio?.close();
    };
    const startAgain = () => {
      if (isOver) return;
      end();
      waitUntil = performance.now() + retry;
      retry = Math.min(MAX_RETRY, 2 * retry);
      follow();
    };

    const begin = async () => {
      stream = await open();
      if (isOver) return stopThis();
      for (const track of stream.getTracks()) track.addEventListener("ended", startAgain);
      audio = new AudioContext();
      const analyser = new AnalyserNode(audio, { fftSize: 4096, smoothingTimeConstant: 0.2 });
      // Not connected to the output, because the page already plays the sound itself.
      audio.createMediaStreamSource(stream).connect(analyser);
      const decibels = new Float32Array(analyser.frequencyBinCount);
      const levels = createSoundLevels();
      const { sampleRate } = audio;
      const draw = (time: number) => {
        frame = requestAnimationFrame(draw);
        const due = [...listeners].filter(({ gap, last }) => time - last >= gap - TOLERANCE);
        if (due.length === 0) return;
        analyser.getFloatFrequencyData(decibels);
        levels.measure(decibels, sampleRate, time);
        const { bands, beat, spectrum } = levels;
        for (const listener of due) {
          listener.last = time;
          listener.onFrame({ bands, beat, spectrum, time });
        }
      };
      frame = requestAnimationFrame(draw);
      retry = RETRY;
    };
    begin().catch((error: unknown) => {
      // Another window may have started playing in the meantime.
      console.warn("[visualizer] The sound could not be captured.", error);
      startAgain();
    });
    return stopThis;
  }

  return {
    subscribe(onFrame, framesPerSecond = 60) {
      const listener: Listener = { onFrame, gap: 1000 / framesPerSecond, last: 0 };
      if (listeners.size === 0) document.addEventListener("visibilitychange", follow);
      listeners.add(listener);
      follow();
      return () => {
        if (!listeners.delete(listener)) return;
        if (listeners.size === 0) document.removeEventListener("visibilitychange", follow);
        follow();
      };
    },
  };
}

let pageAnalysis: AudioAnalysisEngine | null | undefined;

/** The analysis of this page; null if it can't capture its own sound */
export function getAudioAnalysis(): AudioAnalysisEngine | null {
  if (pageAnalysis === undefined) {
    const open = findPageSound();
    pageAnalysis = open && createAudioAnalysis(open);
  }
  return pageAnalysis;
}
