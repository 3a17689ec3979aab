import { beforeEach, expect, it } from "vitest";
import { canCaptureFrame, captureFrame, findPicture, longestRun } from "./frame-picture.ts";

let host: HTMLElement;

/** A video of this size in which the picture fills a part; its left half is red, its right half green */
function paint(width: number, height: number, picture: readonly [number, number, number, number]): void {
  host.innerHTML = `<div class="linkDetailsEmbed"><canvas width="${width}" height="${height}"></canvas></div>`;
  const context = host.querySelector("canvas")!.getContext("2d")!;
  context.fillRect(0, 0, width, height);
  const [x, y, w, h] = picture;
  context.fillStyle = "red";
  context.fillRect(x, y, w / 2, h);
  context.fillStyle = "lime";
  context.fillRect(x + w / 2, y, w / 2, h);
}

/** The side length of the icon, and the colors of its corners */
async function icon(): Promise<unknown[]> {
  const picture = await createImageBitmap((await captureFrame(host))!);
  const canvas = new OffscreenCanvas(picture.width, picture.height);
  const context = canvas.getContext("2d")!;
  context.drawImage(picture, 0, 0);
  const last = picture.width - 1;
  const colors = [
    [0, 0],
    [last, 0],
    [0, last],
    [last, last],
  ].map(([x, y]) =>
    [...context.getImageData(x!, y!, 1, 1).data.slice(0, 3)].map((part) => (part > 200 ? 1 : 0)).join(""),
  );
  return [picture.width, picture.height, ...colors];
}

beforeEach(() => {
  host = document.createElement("div");
});

it("cuts a square out of the picture between black bars", async () => {
  paint(1920, 1080, [0, 140, 1920, 800]);
  expect(await icon()).toEqual([512, 512, "100", "010", "100", "010"]);
  paint(640, 480, [200, 0, 240, 480]);
  expect(await icon()).toEqual([240, 240, "100", "010", "100", "010"]);
  paint(400, 300, [0, 0, 0, 0]);
  expect(await icon()).toEqual([300, 300, "000", "000", "000", "000"]);
});

it("uses the whole picture of a dark scene with a light in it", () => {
  const data = new Uint8ClampedArray(100 * 100 * 4);
  for (let y = 40; y < 50; y++) data.fill(255, (y * 100 + 40) * 4, (y * 100 + 60) * 4);
  expect(findPicture({ data, width: 100, height: 100 })).toBeNull();
  expect([longestRun(6, (at) => at !== 2 && at !== 5), longestRun(4, (at) => at !== 1 && at !== 3)]).toEqual([
    ...[
      [0, 2],
      [0, 1],
    ],
  ]);
});

it("returns no picture before there is one", async () => {
  host.innerHTML = "<video></video>";
  expect([canCaptureFrame(host), await captureFrame(host)]).toEqual([false, null]);
  paint(10, 10, [0, 0, 10, 10]);
  expect(canCaptureFrame(host)).toBe(true);
});
