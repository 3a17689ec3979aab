/**
 * The quick-add route, "/save/" and an address in Base64url: keeps the address on this device and opens an account. The
 * manager page offers it for adding once the account has loaded.
 */

import { AUTO_FORWARD_PATH, type AutoForwardAnswer } from "../../../shared/protocol/index.ts";
import { serverAddress } from "../../core/addresses/index.ts";
import { hard_message } from "../../core/notices/index.ts";
import { currentPath, forward, type RouteParams, routeInPlace } from "../../core/routing/index.ts";
import { localStorageArea } from "../../core/storage/index.ts";
import { lang } from "../../core/texts/index.ts";
import { isAccountHash } from "../../server/last-account/index.ts";
import { request, requestServices } from "../../server/requests/index.ts";
import { keepModality, keepWaitingAddress } from "../../server/waiting/index.ts";

/** In the query, under the name "modality": the link was made by a button for adding pages. */
const QUICK_ADD = "quick-add";

/** A route that needs nothing done. */
export async function add(): Promise<void> {}

/** The route's action. */
export async function save(_routeParams: RouteParams, routeMatches: readonly string[]): Promise<void> {
  const left = new AbortController();
  document.body.addEventListener("unload", () => left.abort(), { once: true });

  try {
    const address = decodeAddress(routeMatches[1] ?? "");
    await keepWaitingAddress(address).catch((error: unknown) => {
      localStorageArea.handleError(error);
      throw error;
    });
  } catch (error) {
    requestServices().markPageReady?.();
    const text = lang("[[This address could not be saved. Please try again. =qadd01]]");
    // Nothing else is on the page.
    hard_message(text, { priority: "P0", category: "page-load", error, onClose: () => forward("/accounts") });
    return;
  }
  if (new URL(currentPath()).searchParams.get("modality") === QUICK_ADD) keepModality(QUICK_ADD);

  await request<string>({
    url: serverAddress + AUTO_FORWARD_PATH,
    cross: true,
    settleOnMaintenance: true,
    signal: left.signal,
    success: (answer) => leadTo(accountPath(answer)),
    failure: () => left.signal.aborted || leadTo("/accounts"),
  });
}

function decodeAddress(segment: string): string {
  const base64 = segment.split("?")[0]!.replaceAll("-", "+").replaceAll("_", "/");
  // Padding may be missing: nobody needs it here.
  const bytes = Uint8Array.from(atob(base64), (character) => character.charCodeAt(0));
  return new TextDecoder().decode(bytes);
}

function accountPath(answer: string): string {
  try {
    const { account } = JSON.parse(answer) as AutoForwardAnswer;
    return isAccountHash(account) ? `/${account}` : "/accounts";
  } catch (error) {
    console.error("Could not parse autoforward response.", error);
    return "/accounts";
  }
}

/** Goes on in this step of the history, so that a step back doesn't add the address again. */
function leadTo(path: string): void {
  history.replaceState({ path }, "", path);
  routeInPlace(path);
}
