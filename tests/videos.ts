/** Short videos for tests of the player, served from another origin than the pages. */
import { createServer } from "node:http";
import type { AddressInfo } from "node:net";
import type { Page } from "playwright";
import { onTestFinished } from "vitest";

export interface VideoOptions {
  /** One by default */
  seconds?: number;
  /** With a tone */
  sound?: boolean;
}

/** Records a video. */
export async function recordVideo(page: Page, { seconds = 1, sound = false }: VideoOptions = {}): Promise<Buffer> {
  const record = async ({ seconds, sound }: Required<VideoOptions>) => {
    const canvas = document.createElement("canvas");
    const brush = canvas.getContext("2d")!;
    const tracks = canvas.captureStream(25).getTracks();
    if (sound) {
      const context = new AudioContext();
      const tone = context.createOscillator();
      const target = context.createMediaStreamDestination();
      tone.connect(target);
      tone.start();
      tracks.push(...target.stream.getTracks());
    }
    const recorder = new MediaRecorder(new MediaStream(tracks), { mimeType: "video/webm" });
    const film = new Promise<Blob>((resolve) => {
      recorder.addEventListener("dataavailable", ({ data }) => resolve(data));
    });
    recorder.start();
    for (let step = 0; step < 25 * seconds; step++) {
      brush.fillStyle = `hsl(${step * 14} 60% 50%)`;
      brush.fillRect(0, 0, 300, 150);
      await new Promise((resolve) => setTimeout(resolve, 40));
    }
    recorder.stop();
    const bytes = new Uint8Array(await (await film).arrayBuffer());
    return Array.from(bytes, (byte) => String.fromCharCode(byte)).join("");
  };
  return Buffer.from(await page.evaluate(record, { seconds, sound }), "latin1");
}

/**
 * Serves the files in a record, including those that are added later. Returns the address, and the files that players
 * have requested.
 */
export async function serveVideos(videos: Record<string, Buffer>): Promise<{ address: string; requested: string[] }> {
  const requested: string[] = [];
  const server = createServer(({ headers, url = "" }, response) => {
    // The account server also reads the page behind each new link, which isn't counted.
    if (headers["sec-fetch-dest"] === "video" || headers.origin) requested.push(url);
    const video = videos[url];
    const type = url.endsWith(".webm") ? "video/webm" : "video/mp4";
    response.writeHead(video ? 200 : 404, { "content-type": type, "access-control-allow-origin": "*" }).end(video);
  });
  onTestFinished(() => void server.close().closeAllConnections());
  await new Promise<void>((resolve) => server.listen(0, "127.0.0.1", resolve));
  return { address: `http://127.0.0.1:${(server.address() as AddressInfo).port}`, requested };
}
