/** Receives messages from providers' frames about being ready and about their height. */
import type { ReadinessRules } from "../types/index.ts";

export interface ReadinessHandlers {
  readiness: ReadinessRules;
  ready(): void;
  resize(height: number): void;
}

/** Longer messages are ignored. */
const MESSAGE_LENGTH = 1_000_000;
const MIN_HEIGHT = 80;
const MAX_HEIGHT = 10_000;

const frames = new Map<HTMLIFrameElement, ReadinessHandlers>();

/** Whether a provider may request this height, in pixels */
export function isUsableHeight(height: unknown): height is number {
  return typeof height === "number" && height >= MIN_HEIGHT && height <= MAX_HEIGHT;
}

/** Listens to the messages of a frame. Returns the function that ends it. */
export function watchIframeReadiness(frame: HTMLIFrameElement, handlers: ReadinessHandlers): () => void {
  if (!frames.size) window.addEventListener("message", onMessage);
  frames.set(frame, handlers);
  return () => {
    frames.delete(frame);
    if (!frames.size) window.removeEventListener("message", onMessage);
  };
}

function onMessage({ data, origin, source }: MessageEvent<unknown>): void {
  for (const [frame, { readiness, ready, resize }] of [...frames]) {
    if (!frame.isConnected || !source || source !== frame.contentWindow || origin !== readiness.origin) continue;
    const message = readMessage(data);
    if (!message) continue;
    const height = readiness.height?.(message);
    const resizes = isUsableHeight(height);
    if (resizes) resize(height);
    if ((resizes && readiness.readyOnResize) || readiness.ready?.(message)) ready();
  }
}

function readMessage(data: unknown): Record<string, unknown> | undefined {
  let message = data;
  if (typeof data === "string") {
    if (data.length > MESSAGE_LENGTH) return undefined;
    try {
      message = JSON.parse(data);
    } catch {
      // Frames send other messages as well.
      return undefined;
    }
  }
  return typeof message === "object" && message ? (message as Record<string, unknown>) : undefined;
}
