/** What the address of the accounts page requests. It is read once, when the page opens. */
import type { ApprovalKind } from "../../../../shared/protocol/index.ts";
import {
  ACCESS_REQUEST_HASH,
  APPROVAL_HASHES,
  isWaitingHash,
  readReturnAddress,
} from "../../../server/return-address/index.ts";

/**
 * Where the sign-in was started if not in the extension: in the desktop application, in another browser, or in an
 * application on a phone, which shows this page itself
 */
export type LoginOrigin = "" | "desktop" | "browser" | "mobile";

/** A sign-in that has to be approved */
export interface SignInApproval {
  id: string;
  kind: ApprovalKind;
  origin: LoginOrigin;
  /** The global shortcut of the desktop application, from the address */
  hotkey: string;
}

export interface Entrance {
  page: "accounts" | "signInOptions" | "browserLogin";
  /** Without the desktop application. Approvals are only given there. */
  inBrowser: boolean;
  /** In a browser, and nothing else requires the sign-in */
  isPlainBrowser: boolean;
  returnAddress: string;
  hash: string;
  approval?: SignInApproval;
  /** Whether a visitor requests access to a public collection */
  asksForAccess: boolean;
  /** Whether to show the registration */
  registers: boolean;
  /** The account to open according to the address, or "" */
  account: string;
}

const SIGN_UP_HASH = "#sign-up";
const ID = /^[\w-]{32,160}$/;
const ORIGINS: readonly string[] = ["desktop", "browser", "mobile"] satisfies LoginOrigin[];

function readApproval(hash: string): SignInApproval | undefined {
  for (const [kind, start] of Object.entries(APPROVAL_HASHES) as [ApprovalKind, string][]) {
    if (!hash.startsWith(start)) continue;
    const [id = "", query] = hash.slice(start.length).split(/\?(.*)/s);
    if (!ID.test(id) || (query !== undefined && kind !== "extension")) return undefined;
    const parameters = new URLSearchParams(query);
    const origin = parameters.get("origin") ?? "";
    return {
      id,
      kind,
      origin: ORIGINS.includes(origin) ? (origin as LoginOrigin) : "",
      hotkey: parameters.get("hotkey") ?? "",
    };
  }
  return undefined;
}

/** Parses an absolute address. */
export function readEntrance(address: string, inBrowser: boolean): Entrance {
  const { hash, pathname, searchParams } = new URL(address);
  const returnAddress = readReturnAddress(address);
  const isPlainBrowser = inBrowser && !returnAddress && !isWaitingHash(hash);
  const isOptions = /^\/sign-in-options\/?$/.test(pathname);
  const isBrowserLogin = isPlainBrowser && /^\/browser-login\/?$/.test(pathname);
  return {
    page: isOptions ? "signInOptions" : isBrowserLogin ? "browserLogin" : "accounts",
    inBrowser,
    isPlainBrowser,
    returnAddress,
    hash,
    approval: inBrowser ? readApproval(hash) : undefined,
    asksForAccess: inBrowser && hash === ACCESS_REQUEST_HASH,
    registers: hash.startsWith(SIGN_UP_HASH),
    account: searchParams.get("account") ?? "",
  };
}
