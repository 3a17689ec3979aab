/** The visualizer in the running application, which hears a film of another host. */
import { createServer } from "node:http";
import type { AddressInfo } from "node:net";
import type { Page } from "playwright";
import { expect, it, onTestFinished } from "vitest";
import { startApplication } from "../../../tests/application.ts";
import { newDevice, openAccount } from "../../../tests/open-account.ts";

/** Three seconds of a chord in a black picture */
async function recordFilm(page: Page): Promise<Buffer> {
  const text = await page.evaluate(async () => {
    const audio = new AudioContext();
    const target = audio.createMediaStreamDestination();
    for (const frequency of [110, 440, 1760]) {
      const tone = new OscillatorNode(audio, { frequency, type: "sawtooth" });
      tone.connect(new GainNode(audio, { gain: 0.2 })).connect(target);
      tone.start();
    }
    const canvas = document.createElement("canvas");
    const brush = canvas.getContext("2d")!;
    const stream = new MediaStream([...canvas.captureStream(25).getTracks(), ...target.stream.getTracks()]);
    const recorder = new MediaRecorder(stream, { mimeType: "video/webm" });
    const film = new Promise<Blob>((resolve) => {
      recorder.addEventListener("dataavailable", ({ data }) => resolve(data));
    });
    recorder.start();
    for (let step = 0; step < 75; step++) {
      brush.fillRect(0, 0, step, step);
      await new Promise((resolve) => setTimeout(resolve, 40));
    }
    recorder.stop();
    return String.fromCharCode(...new Uint8Array(await (await film).arrayBuffer()));
  });
  return Buffer.from(text, "latin1");
}

async function serve(film: Buffer): Promise<string> {
  const server = createServer((_request, response) => {
    response.writeHead(200, { "content-type": "video/webm" }).end(film);
  });
  onTestFinished(() => void server.close().closeAllConnections());
  await new Promise<void>((resolve) => server.listen(0, "127.0.0.1", resolve));
  return `http://127.0.0.1:${(server.address() as AddressInfo).port}/film.webm`;
}

it("hears a film of another host while it plays, and nothing without it", async () => {
  const application = await startApplication();
  const { hash, name, page } = await openAccount(application);
  const value = encodeURIComponent(encodeURIComponent(await serve(await recordFilm(page))));
  const device = newDevice(application);
  await device.post("login", { email: `${name}@example.org`, pass: `${name}'s password` });
  await device.post("new", { parent_id: 0, is_url: "true", nickname: "film", value }, hash);
  await page.reload();
  await page.locator("#menuStack .menuItemTitle", { hasText: "film" }).click();
  const refusal = await page.evaluate(() => dovenixDesktop!.getAudioAnalysisSource().catch(String));
  expect(refusal).toContain("Audio analysis is unavailable for this document.");
  await page.evaluate(() => {
    const tracks: MediaStreamTrack[] = [];
    const { mediaDevices } = navigator;
    const capture = mediaDevices.getUserMedia.bind(mediaDevices);
    mediaDevices.getUserMedia = async (constraints) => {
      const stream = await capture(constraints);
      tracks.push(...stream.getTracks());
      return stream;
    };
    document.addEventListener("playing", ({ target }) => Object.assign(target!, { loop: true }), true);
    Object.assign(window, { tracks });
  });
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
  expect(await tracks()).toEqual(["audio live"]);

  await page.locator(".media-controls.pinned [data-control=play]").click();
  await expect.poll(tracks).toEqual(["audio ended"]);
  expect(await highest()).toBe(0);

  // What was granted once isn't granted again.
  const again = await page.evaluate(async () => {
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
