/** Controls a video or audio element in the page, and reports its state to its owner. */
import type { EmbedBuildOptions, PlayerController } from "../types/index.ts";

/**
 * Passes on a controller for the element and reports its events. Returns the function that ends the reports; the
 * element keeps playing.
 */
export function controlMediaElement(
  media: HTMLMediaElement,
  {
    onController,
    onEnded,
    onState,
  }: Pick<EmbedBuildOptions, "onEnded" | "onState"> & Required<Pick<EmbedBuildOptions, "onController">>,
): () => void {
  const listening = new AbortController();
  const { signal } = listening;
  // Each start has at most one end.
  let started = false;
  const report = () => onState?.({ playing: !media.paused && !media.ended });
  media.addEventListener(
    "playing",
    () => {
      started = true;
      report();
    },
    { signal },
  );
  media.addEventListener("pause", report, { signal });
  media.addEventListener(
    "ended",
    () => {
      report();
      if (!started) return;
      started = false;
      onEnded?.();
    },
    { signal },
  );
  onController(controllerOf(media));
  return () => listening.abort();
}

function controllerOf(media: HTMLMediaElement): PlayerController {
  return {
    play() {
      if (media.error) loadAgain(media);
      return media.play();
    },
    pause: () => media.pause(),
    get position() {
      return media.currentTime;
    },
    // Live streams can't be restarted.
    get restart() {
      const { duration, seekable } = media;
      if (!Number.isFinite(duration) || !seekable.length || seekable.start(0) !== 0) return undefined;
      return () => {
        media.currentTime = 0;
      };
    },
    get seek() {
      if (!media.seekable.length) return undefined;
      return (seconds: number) => {
        const { seekable } = media;
        if (!seekable.length) return;
        media.currentTime = Math.min(Math.max(seconds, seekable.start(0)), seekable.end(seekable.length - 1));
      };
    },
  };
}

/** Loads media that have failed, for example because there was no network, and continues at the same position. */
function loadAgain(media: HTMLMediaElement): void {
  const { currentTime } = media;
  media.load();
  media.currentTime = currentTime;
}
