/** Plays a saved video in its link's details, in the application. */
import { readFileSync } from "node:fs";
import { expect, it, onTestFinished } from "vitest";
import { newDevice, type OpenAccount, openAccount } from "../../../tests/open-account.ts";
import { mockServices } from "../../../tests/providers/index.ts";
import { recordVideo, serveVideos } from "../../../tests/videos.ts";

/**
 * The files of a DASH stream: initialization segment, media segments and manifest. The video lasts one second, in
 * segments of exactly a quarter. A recording made here would have irregular segments, depending on the load of the
 * machine, and would stop where they differ from the manifest.
 */
function streamFiles(): Record<string, Buffer> {
  const film = readFileSync(new URL("film.mp4", import.meta.url));
  const files: Record<string, Buffer> = {};
  const pieces: Buffer[][] = [[]];
  for (let at = 0; at < film.length; ) {
    const end = at + film.readUInt32BE(at);
    const name = film.toString("latin1", at + 4, at + 8);
    if (name === "moof") pieces.push([]);
    pieces.at(-1)!.push(film.subarray(at, end));
    at = end;
  }
  const names = pieces.map((boxes, index) => {
    files[`/${index}.mp4`] = Buffer.concat(boxes);
    return `${index}.mp4`;
  });
  const [head, ...rest] = names;
  files["/harbour.mpd"] = Buffer.from(`<MPD xmlns="urn:mpeg:dash:schema:mpd:2011" type="static"
    mediaPresentationDuration="PT1S" minBufferTime="PT1S" profiles="urn:mpeg:dash:profile:isoff-main:2011">
    <Period><AdaptationSet mimeType="video/mp4"><Representation id="1" bandwidth="500000" codecs="vp09.00.10.08">
      <SegmentList timescale="1000" duration="250"><Initialization sourceURL="${head}"/>
        ${rest.map((name) => `<SegmentURL media="${name}"/>`).join("")}
      </SegmentList></Representation></AdaptationSet></Period></MPD>`);
  return files;
}

/** Saves links, the last one on top, and makes the page show them. */
async function saveLinks({ application, hash, name, page }: OpenAccount, links: Record<string, string>): Promise<void> {
  const device = newDevice(application);
  await device.post("login", { email: `${name}@example.org`, pass: `${name}'s password` });
  for (const [nickname, url] of Object.entries(links)) {
    const value = encodeURIComponent(encodeURIComponent(url));
    await device.post("new", { parent_id: 0, is_url: "true", nickname, value }, hash);
  }
  await page.reload();
}

it("asks before a video loads, plays it, and finds one that is added later", async () => {
  const account = await openAccount();
  const { page } = account;
  const files: Record<string, Buffer> = { "/harbour.webm": await recordVideo(page) };
  const { address, requested } = await serveVideos(files);
  await saveLinks(account, { harbour: `${address}/harbour.webm`, ferry: `${address}/ferry.webm` });

  await page.locator("#menuStack .menuItemTitle", { hasText: "harbour" }).click();
  await page.getByRole("heading", { name: "Show this video here?" }).waitFor();
  expect(requested).toEqual([]);
  await page.getByRole("button", { name: "Enable this widget" }).click();
  const video = page.locator("video[src$='harbour.webm']");
  await video.evaluate((film: HTMLVideoElement) => {
    // Otherwise the next video would follow at the end.
    film.loop = true;
    return film.play();
  });
  await expect.poll(() => video.evaluate((film: HTMLVideoElement) => film.currentTime)).toBeGreaterThan(0.2);
  await video.evaluate((film: HTMLVideoElement) => film.pause());

  await page.locator("#menuStack .menuItemTitle", { hasText: "ferry" }).click();
  await page.getByText("The player didn’t load.").waitFor();
  files["/ferry.webm"] = files["/harbour.webm"]!;
  await page.getByRole("button", { name: "Try again" }).click();
  const late = page.locator("video[src$='ferry.webm']");
  await expect.poll(() => late.evaluate((film: HTMLVideoElement) => film.readyState)).toBeGreaterThan(0);
});

it("plays a DASH stream with a library that is only loaded then", async () => {
  const account = await openAccount();
  const { page } = account;
  const { address, requested } = await serveVideos(streamFiles());
  await saveLinks(account, { harbour: `${address}/harbour.mpd` });
  const scripts = () =>
    page.evaluate(
      () => performance.getEntriesByType("resource").filter(({ name }) => name.includes("/dash.all")).length,
    );

  await page.locator("#menuStack .menuItemTitle", { hasText: "harbour" }).click();
  await page.getByRole("heading", { name: "Show this stream here?" }).waitFor();
  expect([await scripts(), requested]).toEqual([0, []]);
  await page.getByRole("button", { name: "Enable this widget" }).click();
  const film = page.locator("video[src^='blob:']");
  const position = () => film.evaluate(({ currentTime, seeking }: HTMLVideoElement) => !seeking && currentTime);
  await film.evaluate((film: HTMLVideoElement) => {
    film.loop = true;
    void film.play();
  });
  await expect.poll(position).toBeGreaterThan(0.1);
  expect(await scripts()).toBe(1);
  await film.evaluate((film: HTMLVideoElement) => {
    film.pause();
    film.currentTime = 0.5;
  });
  await expect.poll(position).toBe(0.5);
});

it("opens a player's links outside, and keeps its buttons usable while it waits", async () => {
  const account = await openAccount();
  const { application, page } = account;
  await mockServices(page, { tiktok: "rude" });
  onTestFinished(() => page.unrouteAll({ behavior: "ignoreErrors" }));
  await saveLinks(account, {
    dance: "https://www.tiktok.com/@ann/video/123",
    clip: "https://streamable.com/ab12c",
  });
  const open = async (title: string) => {
    await page.locator("#menuStack .menuItemTitle", { hasText: title }).click();
    await page.getByRole("button", { name: "Enable this widget" }).click();
  };

  await open("clip");
  await page.locator(".embed-thumbnail").getByRole("button", { name: "Play" }).click();
  await page.locator("iframe[src='https://streamable.com/e/ab12c?autoplay=1']").waitFor();

  await open("dance");
  await page.locator(".linkDetails").getByRole("button", { name: "Play in the player" }).click();
  await application.control.forgetCalls();
  await page.frameLocator("iframe[title=TikTok]").getByRole("link").click();
  await expect
    .poll(async () => JSON.stringify(await application.control.calls()))
    .toContain("https://example.org/from-a-player");
});
