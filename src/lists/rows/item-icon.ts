/**
 * Turns the `icon` field of an item into a picture that an element can show. Rows, the details view, the quick bar and
 * documents show icons through it, as `processIcon` of `BookmarksState`.
 */

import { LINK, QUICK_BAR_ID, type StackRecord, TEXT_DOCUMENT } from "../../../shared/bookmarks/index.ts";
import { type AnswerOf, isYes } from "../../../shared/protocol/index.ts";
import appLinkGlyph from "../../assets/app-link.svg";
import documentGlyph from "../../assets/document.svg";
import missingIcon from "../../assets/missing-site.svg";
import { pageOrigin, serverAddress } from "../../core/addresses/index.ts";
import { codeOf, REQUEST_CANCELED } from "../../core/errors/index.ts";
import { cssUrl } from "../../core/images/index.ts";
import { imageMimeTypes } from "../../desktop/index.ts";
import { fetchProxyIcon } from "../../encryption/index.ts";
import { createReadGuard, guardedFetch } from "../../server/requests/index.ts";
import {
  account,
  canServerReadPages,
  openSealed,
  resolveAppLink,
  safeExternalResourceUrl,
} from "../../server/state/index.ts";

/** The build writes it in. */
declare const __APP_VERSION__: string;

/** On elements that show where a link within the application leads. */
const APP_LINK = "app-link";
/** A sealed picture is never this short. */
const SHORTEST_SEALED = 20;

/** Pictures of other servers as data addresses, by their own. Each is fetched once for an account. */
const proxied = new Map<string, Promise<string>>();
/** The latest wish for each element: an icon that arrives after another one was asked for is too late. */
const wishes = new WeakMap<HTMLElement, object>();
/** Local addresses of opened icons, by key and name. Each is fetched once for an account as well: rows come and go all day. */
const opened = new Map<string, Promise<string | undefined>>();

/** Readies the glyphs that the styles use, and forgets an account's pictures with it. */
export function installItemIcons(): void {
  const { style } = document.documentElement;
  style.setProperty("--app-icon-document", cssUrl(documentGlyph));
  style.setProperty("--app-icon-link", cssUrl(appLinkGlyph));
  account.setUnloading(() => {
    proxied.clear();
    for (const icon of opened.values()) icon.then((address = "") => URL.revokeObjectURL(address)).catch(() => {});
    opened.clear();
  });
}

/**
 * Shows an icon and answers its address, which may still be loading; nothing when a sealed one can't be shown. Without an
 * element it only answers.
 */
export async function processIcon(
  icon: string,
  element?: HTMLElement,
  record?: StackRecord,
  onFail?: () => void,
): Promise<string | undefined> {
  const target = record && appLinkOf(record);
  const linked = target?.item;
  const isWanted = wish(element);
  if (linked?.is_url === TEXT_DOCUMENT && linked.icon) return processIcon(linked.icon, element, linked, onFail);
  element?.classList.toggle(APP_LINK, Boolean(target));
  if (target) {
    const glyph = linked?.is_url === TEXT_DOCUMENT ? documentGlyph : appLinkGlyph;
    if (element) show(element, glyph);
    return glyph;
  }
  if (!icon) return missingIcon;
  if (element && record?.ete_index) return showSealedIcon(icon, element, record, isWanted, onFail);

  const address = await addressOf(icon);
  if (element) {
    const picture = new Image();
    picture.addEventListener("load", () => isWanted() && show(element, address));
    picture.addEventListener("error", () => {
      if (!isWanted()) return;
      onFail?.();
      show(element, missingIcon);
    });
    picture.src = address;
  }
  return address;
}

/** Takes an element's icon away, also one that is still loading. */
export function clearIcon(element: HTMLElement): void {
  wish(element);
  element.classList.remove(APP_LINK);
  element.style.backgroundImage = "";
}

/** Notes that an element is to show another icon. Answers a test of whether that still holds. */
function wish(element: HTMLElement | undefined): () => boolean {
  if (!element) return () => true;
  const own = {};
  wishes.set(element, own);
  return () => wishes.get(element) === own;
}

/** Where a link within the open account leads. A shortcut with an icon of its own shows that one. */
function appLinkOf({ icon, is_url, parent_id, value }: StackRecord) {
  // Few addresses hold it, and there are many.
  if (is_url !== LINK || !value.includes("#~/") || (parent_id === QUICK_BAR_ID && icon)) return null;
  return resolveAppLink(value);
}

function show(element: HTMLElement, address: string): void {
  if (element instanceof HTMLImageElement) element.src = address;
  else element.style.backgroundImage = cssUrl(address);
}

async function addressOf(icon: string): Promise<string> {
  if (!/^(?:https?:)?\/\//i.test(icon)) return (icon.startsWith("/") ? serverAddress : `${pageOrigin}/`) + icon;
  const allowProxy = canServerReadPages();
  try {
    return (await safeExternalResourceUrl(icon, { allowProxy, proxy: proxiedIcon })) || missingIcon;
  } catch (error) {
    if (codeOf(error) !== REQUEST_CANCELED) console.warn("An icon of another server could not be fetched.", error);
    return missingIcon;
  }
}

/** A picture of another server as a data address, or "": pages load nothing from there themselves. */
export function proxiedIcon(address: string): Promise<string> {
  const known = proxied.get(address);
  if (known) return known;
  const icon = fetchProxyIcon(address);
  proxied.set(address, icon);
  // Asked again next time.
  icon.catch(() => proxied.delete(address));
  return icon;
}

async function showSealedIcon(
  icon: string,
  element: HTMLElement,
  record: StackRecord,
  isWanted: () => boolean,
  onFail?: () => void,
): Promise<string | undefined> {
  const [, extension = ""] = icon.split(".");
  const type = imageMimeTypes.get(extension);
  if (!type) throw new Error(`Icons of the type "${extension}" can't be shown.`);
  const key = `${record.ete_index} ${icon}`;
  const opening = opened.get(key) ?? openIcon(record, type);
  opened.set(key, opening);
  try {
    const address = await opening;
    if (address) {
      if (isWanted()) show(element, address);
      return address;
    }
    if (address === "") onFail?.();
  } catch (error) {
    if (codeOf(error) !== REQUEST_CANCELED) {
      console.warn(`processIcon failed for stack_id=${record.stack_id} icon=${icon}`, error);
      onFail?.();
    }
  }
  // Asked again next time.
  if (opened.get(key) === opening) opened.delete(key);
  return undefined;
}

/** Fetches a sealed icon and answers its local address: "" when it can't be opened, nothing when the server has none. */
async function openIcon({ ete_index = 0, stack_id }: StackRecord, type: string): Promise<string | undefined> {
  const guard = createReadGuard();
  const body = { proc: "get_icon", stack_id, force_text: account.key_check ? 1 : 0, app_version: __APP_VERSION__ };
  const response = await guardedFetch(account.url(), { body });
  const answer = (await response.json()) as AnswerOf<"get_icon">;
  if (!isYes(answer.success)) {
    console.warn("The server has no icon for item", stack_id, answer);
    return undefined;
  }
  const text = "text" in answer ? answer.text : undefined;
  if (typeof text !== "string" || text.length < SHORTEST_SEALED) {
    console.warn(`processIcon: invalid icon data for stack_id=${stack_id}`, typeof text, text?.length);
    return "";
  }
  const bytes = await openSealed(text, ete_index);
  guard.requireCurrent();
  if (!(bytes instanceof Uint8Array)) {
    console.warn("The icon could not be opened of item", stack_id);
    return "";
  }
  return URL.createObjectURL(new Blob([bytes], { type }));
}
