/**
 * The route for adding a page, "/save/" followed by an address in Base64url. It stores the address on this device and
 * opens an account. Once that has loaded, the manager page offers to add the address.
 */
import { AUTO_FORWARD_PATH, type AutoForwardAnswer } from "../../../shared/protocol/index.ts";
import { serverAddress } from "../../core/addresses/index.ts";
import { hard_message } from "../../core/notices/index.ts";
import { currentPath, forward, type RouteParams, routeInPlace } from "../../core/routing/index.ts";
import { localStorageArea } from "../../core/storage/index.ts";
import { lang } from "../../core/texts/index.ts";
import { isAccountHash } from "../../server/last-account/index.ts";
import { request, requestServices } from "../../server/requests/index.ts";
import { storeModality, storeWaitingAddress } from "../../server/waiting/index.ts";

/** The value of the query parameter "modality" if a bookmarklet has created the link */
const QUICK_ADD = "quick-add";

/** A route without an action */
export async function add(): Promise<void> {}

/** The route's action */
export async function save(_routeParams: RouteParams, routeMatches: readonly string[]): Promise<void> {
  const left = new AbortController();
  document.body.addEventListener("unload", () => left.abort(), { once: true });

  try {
    const address = decodeAddress(routeMatches[1] ?? "");
    await storeWaitingAddress(address).catch((error: unknown) => {
      localStorageArea.handleError(error);
      throw error;
    });
  } catch (error) {
    requestServices().markPageReady?.();
    const text = lang("[[This address could not be saved. Please try again. =qadd01]]");
    // The page is otherwise empty.
    hard_message(text, { priority: "P0", category: "page-load", error, onClose: () => forward("/accounts") });
    return;
  }
  if (new URL(currentPath()).searchParams.get("modality") === QUICK_ADD) storeModality(QUICK_ADD);

  await request<string>({
    url: serverAddress + AUTO_FORWARD_PATH,
    cross: true,
    settleOnMaintenance: true,
    signal: left.signal,
    success: (answer) => continueAt(accountPath(answer)),
    failure: () => left.signal.aborted || continueAt("/accounts"),
  });
}

function decodeAddress(segment: string): string {
  const base64 = segment.split("?")[0]!.replaceAll("-", "+").replaceAll("_", "/");
  // Missing padding is no problem.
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

/** Replaces the current step of the history, so that going back doesn't add the address again. */
function continueAt(path: string): void {
  history.replaceState({ path }, "", path);
  routeInPlace(path);
}
