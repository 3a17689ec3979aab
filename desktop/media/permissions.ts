/** What pages may use of the system around them. They are answered at once, without a question to the user. */
import type { Session } from "electron";

const REFUSED: ReadonlySet<string> = new Set([
  // Camera, microphone and display: the application records nothing of what is around it.
  "media",
  "display-capture",
  // Other programs are opened by the main process alone, which looks at the address first.
  "openExternal",
]);

/** Answers the pages of a web profile when they ask for a permission, or whether they have it. */
export function registerPermissionRules(profile: Session): void {
  profile.setPermissionCheckHandler((_page, permission) => !REFUSED.has(permission));
  profile.setPermissionRequestHandler((_page, permission, answer) => answer(!REFUSED.has(permission)));
}
