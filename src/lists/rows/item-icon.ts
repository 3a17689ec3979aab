/**
 * Loads the picture for an item's `icon` field and shows it in an element. Rows, the details view, the quick bar and
 * documents use this, as `processIcon` of `BookmarksState`.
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

/** Replaced by the build. */
declare const __APP_VERSION__: string;

/** Marks elements that show where a link within the application leads. */
const APP_LINK = "app-link";
/** Encrypted pictures are never shorter than this. */
const MIN_SEALED_LENGTH = 20;

/** Pictures from other servers as data URLs, by their original address. Each is fetched only once per account. */
const proxied = new Map<string, Promise<string>>();
/** The latest request for each element, because an icon may arrive after a different one was requested. */
const requests = new WeakMap<HTMLElement, object>();
/** Local URLs of decrypted icons, by key and name. Also fetched only once, because rows are created all the time. */
const opened = new Map<string, Promise<string | undefined>>();

/** Sets up the icons that the style sheets use, and clears the caches when the account is closed. */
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
 * Shows an icon in an element and resolves with its address, or with nothing if an encrypted icon can't be shown. The
 * picture may still be loading by then. Without an element, only determines the address.
 */
export async function processIcon(
  icon: string,
  element?: HTMLElement,
  record?: StackRecord,
  onFail?: () => void,
): Promise<string | undefined> {
  const target = record && appLinkOf(record);
  const linked = target?.item;
  const isWanted = registerRequest(element);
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
      whenNetworkReturns(() => {
        if (isWanted()) picture.src = address;
      });
    });
    picture.src = address;
  }
  return address;
}

/** Loads an icon again that failed because there was no network. A folder may stay open for weeks. */
function whenNetworkReturns(loadAgain: () => void): void {
  if (!navigator.onLine) window.addEventListener("online", loadAgain, { once: true });
}

/** Removes an element's icon, and cancels one that is still loading. */
export function clearIcon(element: HTMLElement): void {
  registerRequest(element);
  element.classList.remove(APP_LINK);
  element.style.backgroundImage = "";
}

/** Registers a request for an element. Returns a function that tells whether it is still the latest. */
function registerRequest(element: HTMLElement | undefined): () => boolean {
  if (!element) return () => true;
  const own = {};
  requests.set(element, own);
  return () => requests.get(element) === own;
}

/** The target of a link within the open account. Shortcuts with an icon of their own show that one instead. */
function appLinkOf({ icon, is_url, parent_id, value }: StackRecord) {
  // This quick test excludes nearly all addresses.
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
    if (codeOf(error) !== REQUEST_CANCELED) console.warn("An icon from another server could not be loaded.", error);
    return missingIcon;
  }
}

/** A picture from another server as a data URL, or "". Pages never load pictures from other servers directly. */
export function proxiedIcon(address: string): Promise<string> {
  const known = proxied.get(address);
  if (known) return known;
  const icon = fetchProxyIcon(address);
  proxied.set(address, icon);
  // Try again next time.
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
      whenNetworkReturns(() => isWanted() && void showSealedIcon(icon, element, record, isWanted, onFail));
    }
  }
  // Try again next time.
  if (opened.get(key) === opening) opened.delete(key);
  return undefined;
}

/**
 * Loads an encrypted icon. Resolves with its local URL, "" if it can't be decrypted, undefined if the server has none.
 */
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
  if (typeof text !== "string" || text.length < MIN_SEALED_LENGTH) {
    console.warn(`processIcon: invalid icon data for stack_id=${stack_id}`, typeof text, text?.length);
    return "";
  }
  const bytes = await openSealed(text, ete_index);
  guard.requireCurrent();
  if (!(bytes instanceof Uint8Array)) {
    console.warn("Could not decrypt the icon of item", stack_id);
    return "";
  }
  return URL.createObjectURL(new Blob([bytes], { type }));
}
