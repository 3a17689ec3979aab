/** Drives a film or a recording that the page itself plays, and tells its owner how it goes. */
import type { EmbedBuildOptions, PlayerController } from "../types/index.ts";

/** Hands over the element's controller and reports its events. The answer ends the reports; the element plays on. */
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
    play: () => media.play(),
    pause: () => media.pause(),
    get position() {
      return media.currentTime;
    },
    // Streams that are live can't begin anew.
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
