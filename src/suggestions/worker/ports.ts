/** The two places in which the folder index can run: a worker, or the page itself */
import type { ConnectIndex } from "./client.ts";
import type { FolderRecommendationReply } from "./messages.ts";

/** The maximum duration of a turn in the page, in milliseconds */
const MAX_TURN_TIME = 4;

export const connectWorker: ConnectIndex = ({ onError, onReply }) => {
  const worker = new Worker(new URL("./folder-recommendation-worker.ts", import.meta.url), { type: "module" });
  worker.addEventListener("message", ({ data }: MessageEvent<FolderRecommendationReply>) => onReply(data));
  worker.addEventListener("error", (event) =>
    onError(event.error ?? new Error(event.message || "The worker could not be started.")),
  );
  worker.addEventListener("messageerror", () => onError(new Error("A response of the worker can't be read.")));
  return { post: (message) => worker.postMessage(message), end: () => worker.terminate() };
};

export const connectPage: ConnectIndex = async ({ onReply }) => {
  const { startPageIndex } = await import("./page-index.ts");
  return startPageIndex(onReply, MAX_TURN_TIME);
};
