/**
 * Which system features pages may use. Requests are answered immediately, without asking the user, so the answer
 * depends on whether they come from our own pages or from an embedded site.
 */
import type { MediaAccessPermissionRequest, Session } from "electron";
import { isDesktopAppUrl } from "../pages/index.ts";
import { consumeAudioGrant } from "./audio-capture.ts";

const REFUSED: ReadonlySet<string> = new Set([
  // Camera, microphone and display: the application never records its surroundings. Pages may only capture their own
  // sound.
  "media",
  "display-capture",
  // Only the main process opens other programs, after checking the address.
  "openExternal",
]);

/** Permissions that players of other sites need */
const FOR_EVERYBODY: ReadonlySet<string> = new Set(["fullscreen", "mediaKeySystem"]);

function mayHave(permission: string, asker: string): boolean {
  return isDesktopAppUrl(asker) ? !REFUSED.has(permission) : FOR_EVERYBODY.has(permission);
}

/** Handles requests for permissions, and checks of whether they are granted, in a session. */
export function registerPermissionRules(profile: Session): void {
  profile.setPermissionCheckHandler((_page, permission, origin) => mayHave(permission, origin));
  profile.setPermissionRequestHandler((page, permission, answer, request) => {
    const { requestingUrl } = request;
    const isGranted =
      permission === "display-capture" &&
      isDesktopAppUrl(requestingUrl) &&
      consumeAudioGrant(page, request as MediaAccessPermissionRequest);
    answer(isGranted || mayHave(permission, requestingUrl));
  });
}
