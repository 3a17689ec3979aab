/** Lets the page that plays hear itself, for its visualizer: one capture for each grant, of its own sound alone. */
import type { MediaAccessPermissionRequest, WebContents } from "electron";
import { mediaOwner } from "./services.ts";
import { audioSource } from "./widgets/index.ts";

/** The platform forgets its token after the same time. In ms */
const GRANT_LASTS = 10_000;

/** When each page's grant ends */
const grants = new WeakMap<WebContents, number>();

/** Answers the token with which the page may capture its sound once. */
export function grantAudioCapture(page: WebContents): string {
  if (!mediaOwner.owns(page)) throw new Error("Audio analysis is unavailable for this document.");
  const token = audioSource(page).getMediaSourceId(page);
  if (!token) throw new Error("Audio source could not be registered.");
  grants.set(page, Date.now() + GRANT_LASTS);
  return token;
}

/** Whether this capture is the one that was granted; a second one isn't. */
export function takeAudioGrant(page: WebContents, request: MediaAccessPermissionRequest): boolean {
  const { isMainFrame, mediaTypes } = request;
  if (!isMainFrame || mediaTypes?.length !== 1 || mediaTypes[0] !== "audio") return false;
  const end = grants.get(page) ?? 0;
  grants.delete(page);
  return Date.now() < end && mediaOwner.owns(page);
}
