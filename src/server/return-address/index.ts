/**
 * Returns to an action that requires signing in: an approval, or a request for access to a public collection. Both
 * continue on the accounts page, which finds them in the fragment of its address. Other sign-in pages pass that address
 * on in their query.
 */
import type { ApprovalKind } from "../../../shared/protocol/index.ts";

/** The URL fragments of pending approvals, each followed by the id of the request */
export const APPROVAL_HASHES: Readonly<Record<ApprovalKind, string>> = {
  extension: "#extension-auth/",
  cli: "#cli-auth/",
  raycast: "#raycast-auth/",
  mcp: "#mcp-auth/",
};

export const ACCESS_REQUEST_HASH = "#public-access";

const ACCOUNTS = "/accounts";

/** Whether a URL fragment belongs to a pending request */
export function isWaitingHash(hash: string): boolean {
  return hash === ACCESS_REQUEST_HASH || Object.values(APPROVAL_HASHES).some((start) => hash.startsWith(start));
}

/**
 * Returns the path to open after the sign-in, or "". Only paths of pending requests are accepted, because anyone can
 * write the address.
 */
export function readReturnAddress(address: string): string {
  const path = new URL(address).searchParams.get("return") ?? "";
  return path.startsWith(ACCOUNTS) && isWaitingHash(path.slice(ACCOUNTS.length)) ? path : "";
}

/** Returns the path of a sign-in page that leads back to an address. */
export function withReturnAddress(path: string, returnAddress: string): string {
  return returnAddress ? `${path}?return=${encodeURIComponent(returnAddress)}` : path;
}

/** Returns the path at which the accounts page shows the pending request with this fragment. */
export function waitingPath(hash: string): string {
  return isWaitingHash(hash) ? ACCOUNTS + hash : "";
}
