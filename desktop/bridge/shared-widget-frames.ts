/**
 * Draws the players that run in hidden windows of the main process into canvases of the page. The page shares the
 * document with this script, but never receives the pictures themselves.
 */
import type { ReceivedSharedTextureData, SharedTexture } from "electron";

/** Draws every frame that Electron provides, until the page is closed. */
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
    // Draws without waiting for the page to be painted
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
