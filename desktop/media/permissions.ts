/**
 * What pages may use of the system around them. They are answered at once, without a question to the user, so it counts who
 * asks: our own pages, or a site that one of them has embedded.
 */
import type { MediaAccessPermissionRequest, Session } from "electron";
import { isDesktopAppUrl } from "../pages/index.ts";
import { takeAudioGrant } from "./audio-capture.ts";

const REFUSED: ReadonlySet<string> = new Set([
  // Camera, microphone and display: the application records nothing of what is around it. A page may hear itself.
  "media",
  "display-capture",
  // Other programs are opened by the main process alone, which looks at the address first.
  "openExternal",
]);

/** What players of other sites can't do without. */
const FOR_EVERYBODY: ReadonlySet<string> = new Set(["fullscreen", "mediaKeySystem"]);

function mayHave(permission: string, asker: string): boolean {
  return isDesktopAppUrl(asker) ? !REFUSED.has(permission) : FOR_EVERYBODY.has(permission);
}

/** Answers the frames of a web profile when they ask for a permission, or whether they have it. */
export function registerPermissionRules(profile: Session): void {
  profile.setPermissionCheckHandler((_page, permission, origin) => mayHave(permission, origin));
  profile.setPermissionRequestHandler((page, permission, answer, request) => {
    const { requestingUrl } = request;
    const isGranted =
      permission === "display-capture" &&
      isDesktopAppUrl(requestingUrl) &&
      takeAudioGrant(page, request as MediaAccessPermissionRequest);
    answer(isGranted || mayHave(permission, requestingUrl));
  });
}
