/**
 * Draws the players that run hidden in the main process into the canvases that pages keep for them. The page shares the
 * document with this script but never gets the pictures themselves.
 */
import type { ReceivedSharedTextureData, SharedTexture } from "electron";

/** Draws every frame that the platform's service hands over, until the page goes away. */
export function drawSharedWidgets(frames: Pick<SharedTexture, "setSharedTextureReceiver">): void {
  const canvases = new Map<number, HTMLCanvasElement>();
  const contexts = new WeakMap<HTMLCanvasElement, CanvasRenderingContext2D>();
  const painted = new WeakSet<HTMLCanvasElement>();

  const findCanvas = (token: unknown): HTMLCanvasElement | undefined => {
    if (!Number.isSafeInteger(token)) return undefined;
    const known = canvases.get(token as number);
    if (known?.isConnected) return known;
    canvases.delete(token as number);
    const found = document.querySelector<HTMLCanvasElement>(`canvas[data-shared-widget="${token}"]`);
    if (found) canvases.set(token as number, found);
    return found ?? undefined;
  };

  const contextOf = (canvas: HTMLCanvasElement): CanvasRenderingContext2D | null => {
    // Doesn't wait for the page's own paint.
    const context = contexts.get(canvas) ?? canvas.getContext("2d", { desynchronized: true });
    if (context) contexts.set(canvas, context);
    return context;
  };

  const draw = (canvas: HTMLCanvasElement, frame: VideoFrame) => {
    const { codedWidth: width, codedHeight: height } = frame;
    if (canvas.width !== width || canvas.height !== height) Object.assign(canvas, { width, height });
    const context = contextOf(canvas);
    if (!context) throw new Error("The canvas has no drawing context.");
    context.clearRect(0, 0, width, height);
    context.drawImage(frame, 0, 0, width, height);
    if (painted.has(canvas)) return;
    painted.add(canvas);
    canvas.dispatchEvent(new Event("shared-widget-frame"));
  };

  frames.setSharedTextureReceiver(async ({ importedSharedTexture }: ReceivedSharedTextureData, metadata) => {
    let frame: VideoFrame | undefined;
    try {
      const canvas = findCanvas(metadata?.token);
      if (!canvas) return;
      frame = importedSharedTexture.getVideoFrame();
      draw(canvas, frame);
    } catch (error) {
      console.error("[Dovenix desktop] Widget frame could not be drawn.", error);
    } finally {
      frame?.close();
      importedSharedTexture.release();
    }
  });
}
