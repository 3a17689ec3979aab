/** Films for tests of the player: short ones with a tone, served from another place than the pages. */
import { createServer } from "node:http";
import type { AddressInfo } from "node:net";
import type { Page } from "playwright";
import { onTestFinished } from "vitest";

/** Records a moving picture with a tone for so many seconds. */
export async function recordFilm(page: Page, seconds = 1): Promise<Buffer> {
  const text = await page.evaluate(async (seconds) => {
    const canvas = document.createElement("canvas");
    const brush = canvas.getContext("2d")!;
    const sound = new AudioContext();
    const tone = sound.createOscillator();
    const target = sound.createMediaStreamDestination();
    tone.connect(target);
    tone.start();
    const stream = new MediaStream([...canvas.captureStream(25).getTracks(), ...target.stream.getTracks()]);
    const recorder = new MediaRecorder(stream, { mimeType: "video/webm" });
    const film = new Promise<Blob>((resolve) => {
      recorder.addEventListener("dataavailable", ({ data }) => resolve(data));
    });
    recorder.start();
    for (let step = 0; step < 25 * seconds; step++) {
      brush.fillStyle = `hsl(${step * 4} 60% 50%)`;
      brush.fillRect(0, 0, 300, 150);
      await new Promise((resolve) => setTimeout(resolve, 40));
    }
    recorder.stop();
    await sound.close();
    return String.fromCharCode(...new Uint8Array(await (await film).arrayBuffer()));
  }, seconds);
  return Buffer.from(text, "latin1");
}

/** Serves what lies in the record, also what comes into it later. Answers the address, and which films players have asked for. */
export async function serveFilms(films: Record<string, Buffer>): Promise<{ address: string; asked: string[] }> {
  const asked: string[] = [];
  const server = createServer(({ headers, url = "" }, response) => {
    // The account's server reads the page behind each new link.
    if (headers["sec-fetch-dest"] === "video") asked.push(url);
    const film = films[url];
    response.writeHead(film ? 200 : 404, { "content-type": "video/webm" }).end(film);
  });
  onTestFinished(() => void server.close().closeAllConnections());
  await new Promise<void>((resolve) => server.listen(0, "127.0.0.1", resolve));
  return { address: `http://127.0.0.1:${(server.address() as AddressInfo).port}`, asked };
}
