/**
 * The way back to what waits for a sign-in: an approval, or the request for access to a public collection. Both wait on the
 * accounts page, named by the fragment of its address; other pages of the sign-in carry that address as their query.
 */
import type { ApprovalKind } from "../../../shared/protocol/index.ts";

/** The fragments under which approvals wait; each is followed by the id of the request. */
export const APPROVAL_HASHES: Readonly<Record<ApprovalKind, string>> = {
  extension: "#extension-auth/",
  cli: "#cli-auth/",
  raycast: "#raycast-auth/",
  mcp: "#mcp-auth/",
};

export const ACCESS_REQUEST_HASH = "#public-access";

const ACCOUNTS = "/accounts";

/** Whether something waits under a fragment. */
export function isWaitingHash(hash: string): boolean {
  return hash === ACCESS_REQUEST_HASH || Object.values(APPROVAL_HASHES).some((start) => hash.startsWith(start));
}

/** The path to go back to after the sign-in, or "". Other paths than these don't count, wherever the address comes from. */
export function readReturnAddress(address: string): string {
  const path = new URL(address).searchParams.get("return") ?? "";
  return path.startsWith(ACCOUNTS) && isWaitingHash(path.slice(ACCOUNTS.length)) ? path : "";
}

/** The path of a sign-in page that leads back there. */
export function withReturnAddress(path: string, returnAddress: string): string {
  return returnAddress ? `${path}?return=${encodeURIComponent(returnAddress)}` : path;
}

/** The path under which the accounts page shows what waits under a fragment. */
export function waitingPath(hash: string): string {
  return isWaitingHash(hash) ? ACCOUNTS + hash : "";
}
