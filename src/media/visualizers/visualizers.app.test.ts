/** The visualizer in the running application, capturing a video from another host. */
import { expect, it } from "vitest";
import { startApplication } from "../../../tests/application.ts";
import { newDevice, openAccount } from "../../../tests/open-account.ts";
import { recordVideo, serveVideos } from "../../../tests/videos.ts";

// Goes through the whole path: a second device adds the film, the page plays it in a widget, and
// the bars must move. The capture has to end with the playback, and its permission must work only
// once.
it("captures a video from another host while it plays, and nothing without it", async () => {
  const application = await startApplication();
  const { hash, name, page } = await openAccount(application);
  const { address } = await serveVideos({ "/film.webm": await recordVideo(page, { seconds: 3, sound: true }) });
  // Encoded twice, so a slash becomes %252F.
  const value = encodeURIComponent(encodeURIComponent(`${address}/film.webm`));
  const device = newDevice(application);
  await device.post("login", { email: `${name}@example.org`, pass: `${name}'s password` });
  await device.post("new", { parent_id: 0, is_url: "true", nickname: "film", value }, hash);
  // The film was added by another device, so the page is loaded again before it is looked up in
  // the menu.
  await page.reload();
  await page.locator("#menuStack .menuItemTitle", { hasText: "film" }).click();
  // Nothing plays yet, so the request must be refused. `catch(String)` turns the rejection into
  // text that the test can compare.
  const refusal = await page.evaluate(() => dovenixDesktop!.getAudioAnalysisSource().catch(String));
  expect(refusal).toContain("Audio analysis is unavailable for this document.");
  // Wraps `getUserMedia` to record the tracks of each capture. This has to happen before the
  // playback starts, or the first capture would be missed.
  await page.evaluate(() => {
    const tracks: MediaStreamTrack[] = [];
    const { mediaDevices } = navigator;
    const capture = mediaDevices.getUserMedia.bind(mediaDevices);
    mediaDevices.getUserMedia = async (constraints) => {
      const stream = await capture(constraints);
      tracks.push(...stream.getTracks());
      return stream;
    };
    // The film lasts only three seconds and could end before the checks do, so it is looped. Media
    // events don't bubble, which is why the listener uses the capture phase.
    document.addEventListener("playing", ({ target }) => Object.assign(target!, { loop: true }), true);
    Object.assign(window, { tracks });
  });
  // Tracks can't leave the page, so each one is described by a text such as "audio live".
  const tracks = () =>
    page.evaluate(() => {
      const { tracks } = window as unknown as { tracks: MediaStreamTrack[] };
      return tracks.map(({ kind, readyState }) => `${kind} ${readyState}`);
    });
  await page.getByRole("button", { name: "Enable this widget" }).click();
  await page.locator(".media-controls [data-control=play]").first().click();
  await page.locator(".media-controls [data-control=video]").click();

  const bars = page.locator(".media-controls.pinned .media-visualizer > i");
  const highest = () =>
    bars.evaluateAll((all) =>
      Math.max(...all.map((bar) => Number((bar as HTMLElement).style.getPropertyValue("--level")))),
    );
  await expect.poll(highest, { timeout: 10_000 }).toBeGreaterThan(0.5);
  // A single entry proves that there was one capture, and that it has no video track.
  expect(await tracks()).toEqual(["audio live"]);

  await page.locator(".media-controls.pinned [data-control=play]").click();
  // The track ends some time after the click, so this waits. The list still has one entry, so
  // pausing didn't start another capture.
  await expect.poll(tracks).toEqual(["audio ended"]);
  expect(await highest()).toBe(0);

  // A capture can't use the same permission again.
  const again = await page.evaluate(async () => {
    // Both captures use this one id. The first must succeed and the second must be rejected, with
    // the name of the error as the result.
    const id = await dovenixDesktop!.getAudioAnalysisSource();
    const capture = () => {
      const mandatory = { chromeMediaSource: "tab", chromeMediaSourceId: id };
      return navigator.mediaDevices.getUserMedia({ audio: { mandatory } as MediaTrackConstraints });
    };
    const stream = await capture();
    for (const track of stream.getTracks()) track.stop();
    return capture().catch(({ name }) => name);
  });
  expect(again).toBe("NotAllowedError");
});
