/** Builds YouTube's player, which the media session controls, and reports the author of the current video. */
import { embedOrigin } from "../../../../shared/protocol/index.ts";
import type { EmbedBuilder } from "../../types/index.ts";
import { connectPlayerIframe } from "../bridges/connect-player-iframe.ts";
import { VideoCredit } from "../bridges/video-credit.ts";
import { serviceUrl } from "../frame-player.ts";
import { fieldAt } from "../message-fields.ts";
import { makeFrame } from "./service-frame.ts";

export const build: EmbedBuilder = (id, options) => {
  const { isCurrent, onState } = options;
  const element = makeFrame(addressOf(id, options.autoplay === true));
  const ended = new AbortController();
  const { signal } = ended;
  return {
    element,
    mount() {
      if (signal.aborted || isCurrent?.() === false) return;
      const credit = onState && new VideoCredit({ onState, ...(isCurrent && { isCurrent }) });
      void credit?.update(id);
      const onVideoData = (data: unknown) => void credit?.update(fieldAt(data, "video_id"));
      const detach = connectPlayerIframe(element, "youtube", { ...options, onVideoData });
      signal.addEventListener("abort", () => {
        detach();
        credit?.destroy();
      });
    },
    destroy: () => ended.abort(),
  };
};

function addressOf(id: string, autoplay: boolean): URL {
  const page = serviceUrl(embedOrigin("youtube"), `embed/${id}`, {
    enablejsapi: "1",
    playsinline: "1",
    autoplay: autoplay ? "1" : "0",
  });
  // The service doesn't accept the application's own scheme. Only the origin is sent, because the path of our pages
  // contains the name of an account.
  if (/^https?:$/.test(location.protocol)) page.searchParams.set("origin", location.origin);
  return page;
}
