/**
 * "/qr-scan" would scan the code shown on another device. The application has no camera access, so the link has to be
 * pasted.
 */
import { DEVICE_CODE_PATHS } from "../../../shared/protocol/index.ts";
import { serverAddress } from "../../core/addresses/index.ts";
import { showFieldError } from "../../core/page-plugins/index.ts";
import { forward, markPageReady } from "../../core/routing/index.ts";
import { installDesktopShell } from "../../desktop/index.ts";
import { beginEntrance } from "../accounts/entrance-frame/index.ts";

/** The path of a sign-in link of this server, or "" for anything else */
export function pathOfLink(text: string): string {
  const address = text.trim();
  if (!URL.canParse(address)) return "";
  const { origin, pathname } = new URL(address);
  const isOurs = origin === new URL(serverAddress).origin;
  const isSignIn = Object.values(DEVICE_CODE_PATHS).some((path) => pathname.startsWith(path));
  return isOurs && isSignIn && /^\/[\w-]+\/[\w-]+$/.test(pathname) ? pathname : "";
}

/** The route's action */
export function qrScan(): void {
  installDesktopShell();
  if (!beginEntrance()) return;
  const field = document.querySelector<HTMLInputElement>("#qrScanLink")!;
  document.querySelector("#qrScanForm")!.addEventListener("submit", (event) => {
    event.preventDefault();
    const path = pathOfLink(field.value);
    if (path) forward(path);
    else showFieldError(field, "[[This isn’t a Dovenix sign-in link. Copy the whole link. =qsnoli]]");
  });
  markPageReady();
  field.focus();
}
