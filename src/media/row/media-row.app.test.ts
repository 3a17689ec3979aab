/** How a film that somebody saved plays in its link's details, in the application. */
import { createServer } from "node:http";
import type { AddressInfo } from "node:net";
import type { Page } from "playwright";
import { expect, it, onTestFinished } from "vitest";
import { newDevice, openAccount } from "../../../tests/open-account.ts";

/** Records a second of a moving picture. */
async function recordFilm(page: Page): Promise<Buffer> {
  const text = await page.evaluate(async () => {
    const canvas = document.createElement("canvas");
    const brush = canvas.getContext("2d")!;
    const recorder = new MediaRecorder(canvas.captureStream(25), { mimeType: "video/webm" });
    const film = new Promise<Blob>((resolve) => {
      recorder.addEventListener("dataavailable", ({ data }) => resolve(data));
    });
    recorder.start();
    for (let step = 0; step < 25; step++) {
      brush.fillStyle = `hsl(${step * 14} 60% 50%)`;
      brush.fillRect(0, 0, 300, 150);
      await new Promise((resolve) => setTimeout(resolve, 40));
    }
    recorder.stop();
    return String.fromCharCode(...new Uint8Array(await (await film).arrayBuffer()));
  });
  return Buffer.from(text, "latin1");
}

/** Serves what lies in the record, from another place than the pages. */
async function serve(files: Record<string, Buffer>): Promise<{ address: string; asked: string[] }> {
  const asked: string[] = [];
  const server = createServer(({ headers, url = "" }, response) => {
    // The account's server reads the page behind each new link.
    if (headers["sec-fetch-dest"] === "video") asked.push(url);
    const file = files[url];
    response.writeHead(file ? 200 : 404, { "content-type": "video/webm" }).end(file);
  });
  onTestFinished(() => void server.close().closeAllConnections());
  await new Promise<void>((resolve) => server.listen(0, "127.0.0.1", resolve));
  return { address: `http://127.0.0.1:${(server.address() as AddressInfo).port}`, asked };
}

it("asks before a film loads, plays it, and finds one that comes later", async () => {
  const { application, hash, name, page } = await openAccount();
  const files: Record<string, Buffer> = { "/harbour.webm": await recordFilm(page) };
  const { address, asked } = await serve(files);
  const device = newDevice(application);
  await device.post("login", { email: `${name}@example.org`, pass: `${name}'s password` });
  for (const title of ["harbour", "ferry"]) {
    const value = encodeURIComponent(encodeURIComponent(`${address}/${title}.webm`));
    await device.post("new", { parent_id: 0, is_url: "true", nickname: title, value }, hash);
  }
  await page.reload();

  await page.locator("#menuStack .menuItemTitle", { hasText: "harbour" }).click();
  await page.getByRole("heading", { name: "Show this video here?" }).waitFor();
  expect(asked).toEqual([]);
  await page.getByRole("button", { name: "Enable this widget" }).click();
  const video = page.locator("video[src$='harbour.webm']");
  await video.evaluate((film: HTMLVideoElement) => {
    // At its end the next film would follow.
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
