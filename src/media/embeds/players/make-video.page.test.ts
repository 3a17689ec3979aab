import { expect, it } from "vitest";
import { makeVideo } from "./make-video.ts";

it("plays all videos at the volume that was last chosen in one of them", async () => {
  const [shown, changed] = [makeVideo(), makeVideo()];
  const heard = new Promise((resolve) => changed.addEventListener("volumechange", resolve));
  Object.assign(changed, { volume: 0.25, muted: true });
  await heard;
  expect(makeVideo()).toMatchObject({ volume: 0.25, muted: true });
  shown.dispatchEvent(new Event("play"));
  expect(shown).toMatchObject({ volume: 0.25, muted: true });
});
