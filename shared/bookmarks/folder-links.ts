/**
 * Links to folders, both as the fragment of a page's address ("#~/" and the folder's code) and as a full address that
 * works anywhere. The functions that read links accept any text, and return null, 0 or "" if it isn't such a link.
 */
import { locateStackItem } from "./placement.ts";
import { FOLDER, isPublicItem, ROOT_ID, type StackMap, type StackRecord } from "./stack-record.ts";

const MAX_ID = 4294967295;
/** The digits of folder codes. Existing links depend on their order. */
const ALPHABET = "0123456789abcdefghijklmnopqrstuvwxyzABCDEFGHIJKLMNOPQRSTUVWXYZ";
const ACCOUNT = /^[0-9a-z]{30}$/;

/** The contents of the fragment of a document's full-screen page */
export interface FolderLinkHash {
  id: number;
  /** The fragment to return to, or "" */
  previous: string;
  /** The folder from which the link was opened; 0 is the root */
  origin?: number;
}

export interface AppFolderUrl {
  account: string;
  folderId: number;
}

export interface AppFolderLinkTarget extends AppFolderUrl {
  /** The linked folder. Null if an item is linked, or if the folder was deleted. */
  folder: StackRecord | null;
  /** The folders from the root to the linked folder, or to the folder that contains the item */
  path: StackRecord[];
  /** The linked link or document */
  item?: StackRecord;
}

/** Returns a folder's code, or "" for an invalid id. */
export function encodeFolderId(id: number | string): string {
  let rest = Number(id);
  if (!Number.isInteger(rest) || rest < 1 || rest > MAX_ID) return "";
  let code = "";
  for (; rest > 0; rest = Math.floor(rest / 62)) code = ALPHABET[rest % 62] + code;
  return code;
}

/** Returns the id for a code after "#~/" or "~/", or 0. */
export function decodeFolderToken(token: string): number {
  const code = /^#?~\/([0-9A-Za-z]+)$/.exec(token)?.[1] ?? "";
  let id = 0;
  for (const digit of code) {
    id = id * 62 + ALPHABET.indexOf(digit);
    if (id > MAX_ID) return 0;
  }
  return id;
}

/** Returns the fragment for a full-screen page that also contains the way back, or "" for an invalid id. */
export function buildFolderLinkHash(
  folderId: number | string,
  previousHash: string,
  originId?: number | string | null,
): string {
  const code = encodeFolderId(folderId);
  if (!code) return "";
  const origin = String(originId) === "0" ? "0" : encodeFolderId(originId ?? "");
  return `#~/${code}?full=1&previous=${encodeURIComponent(previousHash)}${origin && `&origin=${origin}`}`;
}

/** Parses the result of `buildFolderLinkHash`. */
export function parseFolderLinkHash(hash: string): FolderLinkHash | null {
  const [, token = "", query = ""] = /^(#~\/[0-9A-Za-z]+)\?(.+)$/s.exec(hash) ?? [];
  const id = decodeFolderToken(token);
  const fields = new URLSearchParams(query);
  if (!id || fields.get("full") !== "1") return null;
  const previous = fields.get("previous") ?? "";
  const link: FolderLinkHash = { id, previous: previous.startsWith("#") ? previous : "" };
  const origin = fields.get("origin") ?? "";
  const originId = decodeFolderToken(`~/${origin}`);
  if (origin === "0" || originId) link.origin = originId;
  return link;
}

/** Replaces the fragment of the page's address without adding an entry to the history. */
export function replaceLocationHash(hash: string): void {
  history.replaceState(history.state, "", hash || `${location.pathname}${location.search}`);
}

/** Returns the account and the folder in an address of the application. */
export function parseAppFolderUrl(address: string, appAddress: string): AppFolderUrl | null {
  if (!URL.canParse(address) || !URL.canParse(appAddress)) return null;
  const { protocol, origin, username, password, pathname, hash } = new URL(address);
  if (!/^https?:$/.test(protocol) || origin !== new URL(appAddress).origin || username || password) return null;
  const account = /^\/([0-9a-z]{30})\/?$/.exec(pathname)?.[1];
  const folderId = decodeFolderToken(hash);
  return account && folderId ? { account, folderId } : null;
}

/** Returns the address that opens a folder from anywhere. */
export function buildAppFolderUrl(folderId: number | string, account: string, appAddress: string): string {
  const code = encodeFolderId(folderId);
  const { protocol, origin } = new URL(appAddress);
  if (!code || !ACCOUNT.test(account) || !/^https?:$/.test(protocol)) {
    throw new Error("Cannot create a link without a valid folder and account.");
  }
  return `${origin}/${account}#~/${code}`;
}

export interface ResolveOptions {
  /** The address of the application */
  appUrl: string;
  /** The hash of the open account */
  account: string;
  stacks: StackMap;
  /** Also accept addresses of links and documents */
  allowItems?: boolean;
}

/** Returns the folder or item that an address leads to, or null if it isn't an address of the open account. */
export function resolveAppFolderUrl(
  address: string,
  { appUrl, account, stacks, allowItems = false }: ResolveOptions,
): AppFolderLinkTarget | null {
  const link = parseAppFolderUrl(address, appUrl);
  if (!link || link.account !== account) return null;
  // Items of other users' collections don't belong to the account.
  const find = (id: number) => {
    const found = locateStackItem(stacks, id);
    return found && !isPublicItem(found.item) ? found : null;
  };

  const linked = allowItems ? find(link.folderId) : null;
  const item = linked && linked.item.is_url !== FOLDER ? linked.item : undefined;
  const path: StackRecord[] = [];
  for (let id = item ? linked!.parentId : link.folderId; id !== ROOT_ID; ) {
    const found = find(id);
    // The folder or one of its parents was deleted, or they contain each other.
    if (found?.item.is_url !== FOLDER || path.includes(found.item)) return { ...link, folder: null, path: [] };
    path.unshift(found.item);
    id = found.parentId;
  }
  return item ? { ...link, item, folder: null, path } : { ...link, folder: path.at(-1) ?? null, path };
}
