/**
 * Plays an MPEG-DASH stream: natively if the browser supports it, otherwise with a library that is loaded on first use.
 */
import type { EmbedBuilder } from "../../types/index.ts";
import { canPlayNatively } from "../stream-sources.ts";
import { makeVideo } from "./make-video.ts";

export const build: EmbedBuilder = async (address, { isCurrent }) => {
  if (canPlayNatively("dash", address)) return { element: makeVideo(address) };
  const { MediaPlayer, supportsMediaSource } = await loadLibrary();
  if (isCurrent?.() === false) return null;
  if (!supportsMediaSource()) throw new Error("This browser can't play DASH streams.");

  const element = makeVideo();
  const player = MediaPlayer().create();
  // A video can continue without subtitles and without the exact time.
  const { TIMED_TEXT_ERROR_ID_PARSE_CODE, TIME_SYNC_FAILED_ERROR_CODE } = MediaPlayer.errors;
  const harmless: readonly unknown[] = [TIMED_TEXT_ERROR_ID_PARSE_CODE, TIME_SYNC_FAILED_ERROR_CODE];
  player.on("error", ({ error }) => {
    if (typeof error === "object" && harmless.includes(error.code)) return;
    console.warn("A stream can't be played.", error);
    element.dispatchEvent(new Event("error"));
  });
  player.initialize(element, undefined, false);
  // Otherwise the library would ask a third-party server for the time.
  player.clearDefaultUTCTimingSources();
  player.attachSource(address);
  let isOver = false;
  return {
    element,
    destroy() {
      if (isOver) return;
      isOver = true;
      player.destroy();
    },
  };
};

function loadLibrary(): Promise<typeof import("dashjs")> {
  // Otherwise the library would search the page's markup for players twice a second, permanently.
  Object.assign(globalThis, { dashjs: { skipAutoCreate: true } });
  return import("dashjs");
}
