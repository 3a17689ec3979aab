/** Lets the playing page capture its own sound for its visualizer, once for each grant. */
import type { MediaAccessPermissionRequest, WebContents } from "electron";
import { mediaOwner } from "./services.ts";
import { audioSource } from "./widgets/index.ts";

/** Electron's token expires after the same time. In milliseconds */
const GRANT_LIFE = 10_000;

/** When each page's grant expires */
const grants = new WeakMap<WebContents, number>();

/** Returns the token with which the page may capture its sound once. */
export function grantAudioCapture(page: WebContents): string {
  if (!mediaOwner.owns(page)) throw new Error("Audio analysis is unavailable for this document.");
  const token = audioSource(page).getMediaSourceId(page);
  if (!token) throw new Error("Audio source could not be registered.");
  grants.set(page, Date.now() + GRANT_LIFE);
  return token;
}

/** Whether this capture was granted. Each grant is only valid once. */
export function consumeAudioGrant(page: WebContents, request: MediaAccessPermissionRequest): boolean {
  const { isMainFrame, mediaTypes } = request;
  if (!isMainFrame || mediaTypes?.length !== 1 || mediaTypes[0] !== "audio") return false;
  const end = grants.get(page) ?? 0;
  grants.delete(page);
  return Date.now() < end && mediaOwner.owns(page);
}
