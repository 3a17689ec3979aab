/**
 * Downloads of pages: the main process can choose the path of each one, otherwise the user is asked. Without a test
 * nobody could answer, so Chromium saves them itself.
 */
import { copyFileSync, mkdtempSync, rmSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import type { Chromium } from "./chromium.ts";
import { askSavePath } from "./dialogs.ts";
import { createEvent, RuntimeEmitter } from "./events.ts";
import { frames } from "./open-pages.ts";
import { fromStandIn } from "./scheme.ts";
import { session } from "./session.ts";

class DownloadItem extends RuntimeEmitter {
  readonly #address: string;
  readonly #name: string;
  #path = "";

  constructor(address: string, name: string) {
    super("a download", ["done", "updated"]);
    this.#address = address;
    this.#name = name;
  }

  getURL(): string {
    return this.#address;
  }

  getFilename(): string {
    return this.#name;
  }

  /** Empty until the main process or the user has chosen a path */
  getSavePath(): string {
    return this.#path;
  }

  setSavePath(path: string): void {
    this.#path = path;
  }
}

/** Handles all downloads as long as Chromium is running. */
export async function watchDownloads({ session: cdp, ended }: Chromium): Promise<void> {
  if (!process.send) return;
  const folder = mkdtempSync(join(tmpdir(), "dovenix-downloads-"));
  process.once("exit", () => rmSync(folder, { recursive: true, force: true }));
  /**
   * Called when a download has arrived or failed, by Chromium's id of the download, which is also the name of its file
   */
  const arrivals = new Map<string, (isWhole: boolean) => void>();

  const take = async (frameId: string, guid: string, item: DownloadItem) => {
    const arrived = new Promise<boolean>((resolve) => arrivals.set(guid, resolve));
    const event = createEvent();
    session.defaultSession.emit("will-download", event, item, frames.get(frameId)?.contents);
    if (!event.defaultPrevented && !item.getSavePath()) item.setSavePath((await askSavePath(item.getFilename())) ?? "");
    const isWanted = !event.defaultPrevented && item.getSavePath() !== "";
    if (isWanted) item.emit("updated", createEvent(), "progressing");
    else await cdp.send("Browser.cancelDownload", { guid }).catch(() => {});
    const isWhole = isWanted && (await arrived);
    arrivals.delete(guid);
    if (isWhole) copyFileSync(join(folder, guid), item.getSavePath());
    item.emit("done", createEvent(), isWhole ? "completed" : isWanted ? "interrupted" : "cancelled");
  };

  cdp.on("Browser.downloadWillBegin", ({ frameId, guid, url, suggestedFilename }) => {
    take(frameId, guid, new DownloadItem(fromStandIn(url), suggestedFilename)).catch((error) => {
      console.error("[Chromium runtime] A download failed:", error);
    });
  });
  cdp.on("Browser.downloadProgress", ({ guid, state }) => {
    if (state !== "inProgress") arrivals.get(guid)?.(state === "completed");
  });
  void ended.then(() => rmSync(folder, { recursive: true, force: true }));
  await cdp.send("Browser.setDownloadBehavior", {
    behavior: "allowAndName",
    downloadPath: folder,
    eventsEnabled: true,
  });
}
