/** The two places where the folder index can run: a worker, or the page itself. */
import type { ConnectIndex } from "./client.ts";
import type { FolderRecommendationReply } from "./messages.ts";

/** So many milliseconds a turn on the page may take. */
const LONGEST_TURN = 4;

export const connectWorker: ConnectIndex = ({ onError, onReply }) => {
  const worker = new Worker(new URL("./folder-recommendation-worker.ts", import.meta.url), { type: "module" });
  worker.addEventListener("message", ({ data }: MessageEvent<FolderRecommendationReply>) => onReply(data));
  worker.addEventListener("error", (event) => onError(event.error ?? new Error(event.message || "No worker runs.")));
  worker.addEventListener("messageerror", () => onError(new Error("An answer of the worker can't be read.")));
  return { post: (message) => worker.postMessage(message), end: () => worker.terminate() };
};

export const connectPage: ConnectIndex = async ({ onReply }) => {
  const { startPageIndex } = await import("./page-index.ts");
  return startPageIndex(onReply, LONGEST_TURN);
};
