/** Plays an MPEG-DASH stream: by itself where the browser can, with a library elsewhere, which is loaded for the first one. */
import type { EmbedBuilder } from "../../types/index.ts";
import { canPlayNatively } from "../stream-sources.ts";
import { makeVideo } from "./make-video.ts";

export const build: EmbedBuilder = async (address, { isCurrent }) => {
  if (canPlayNatively("dash", address)) return { element: makeVideo(address) };
  const { MediaPlayer, supportsMediaSource } = await loadLibrary();
  if (isCurrent?.() === false) return null;
  if (!supportsMediaSource()) throw new Error("This browser plays no DASH streams.");

  const element = makeVideo();
  const player = MediaPlayer().create();
  // Films go on without their subtitles, and without the exact time.
  const { TIMED_TEXT_ERROR_ID_PARSE_CODE, TIME_SYNC_FAILED_ERROR_CODE } = MediaPlayer.errors;
  const harmless: readonly unknown[] = [TIMED_TEXT_ERROR_ID_PARSE_CODE, TIME_SYNC_FAILED_ERROR_CODE];
  player.on("error", ({ error }) => {
    if (typeof error === "object" && harmless.includes(error.code)) return;
    console.warn("A stream doesn't play.", error);
    element.dispatchEvent(new Event("error"));
  });
  player.initialize(element, undefined, false);
  // The library would ask a server of its own choice what time it is.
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
  // Otherwise it looks for players in the page's markup, twice a second and for good.
  Object.assign(globalThis, { dashjs: { skipAutoCreate: true } });
  return import("dashjs");
}
