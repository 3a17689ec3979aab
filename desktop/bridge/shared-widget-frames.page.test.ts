/*
 * Checks in a real page how received frames get to a canvas, using frames of one color and a
 * receiver that is captured and called by hand. The token in a frame's metadata selects the canvas
 * with the same number in its data attribute. Each frame has to be released, whether it was drawn,
 * had no canvas or failed.
 */
import { expect, it, vi } from "vitest";
import { drawSharedWidgets } from "./shared-widget-frames.ts";

type Receiver = (received: object, metadata?: unknown) => Promise<void>;

/** Returns a single-color frame like those from the main process. */
function texture(color: string, width: number, height: number) {
  const picture = new OffscreenCanvas(width, height);
  const context = picture.getContext("2d")!;
  context.fillStyle = color;
  context.fillRect(0, 0, width, height);
  const frame = new VideoFrame(picture, { timestamp: 0 });
  const release = vi.fn();
  return { importedSharedTexture: { getVideoFrame: () => frame, release }, frame, release };
}

function addCanvas(token: number) {
  const canvas = document.createElement("canvas");
  canvas.dataset["sharedWidget"] = String(token);
  document.body.append(canvas);
  const painted = vi.fn();
  canvas.addEventListener("shared-widget-frame", painted);
  return { canvas, painted };
}

const colorOf = (canvas: HTMLCanvasElement) => [...canvas.getContext("2d")!.getImageData(1, 1, 1, 1).data];

it("draws each frame into the canvas that currently shows its player, and releases it", async () => {
  let receive: Receiver = async () => {};
  drawSharedWidgets({
    setSharedTextureReceiver(receiver) {
      receive = receiver as Receiver;
    },
  });
  const first = addCanvas(7);
  const red = texture("#f00", 8, 6);
  await receive(red, { token: 7 });
  await receive(texture("#00f", 4, 4), { token: 7 });
  // The canvas has taken the size of the second frame, 4 by 4 instead of 8 by 6, and two frames
  // have caused only one event.
  expect([first.canvas.width, first.canvas.height, first.painted.mock.calls.length]).toEqual([4, 4, 1]);
  expect(colorOf(first.canvas)).toEqual([0, 0, 255, 255]);
  // The format of a closed VideoFrame is null, so the frame was closed as well as released.
  expect([red.release.mock.calls.length, red.frame.format]).toEqual([1, null]);

  first.canvas.remove();
  const lost = texture("#0f0", 4, 4);
  // First no canvas has this token, then the metadata is missing. Both calls must still release
  // the texture.
  await receive(lost, { token: 7 });
  await receive(lost);
  expect(lost.release).toHaveBeenCalledTimes(2);
  const second = addCanvas(7);
  await receive(texture("#0f0", 4, 4), { token: 7 });
  expect([second.painted.mock.calls.length, colorOf(second.canvas)]).toEqual([1, [0, 255, 0, 255]]);
  // A closed frame can't be drawn. The error must be logged once instead of rejecting, and the
  // third release must still happen.
  lost.frame.close();

  const log = vi.spyOn(console, "error").mockImplementation(() => {});
  await receive(lost, { token: 7 });
  expect([log.mock.calls.length, lost.release.mock.calls.length]).toEqual([1, 3]);
  log.mockRestore();
  second.canvas.remove();
});
