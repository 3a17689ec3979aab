/**
 * The pinned folder, link or document, which opens together with the lists. For accounts it is stored on the server,
 * for visitors of public collections on their device.
 */
import { FOLDER, locateStackItem } from "../../../shared/bookmarks/index.ts";
import { readDeviceChoice, storageKeyPath, storeDeviceChoice } from "../../core/preferences/index.ts";
import { lang } from "../../core/texts/index.ts";
import { account, followSetting, isPublicPage, saveSetting } from "../../server/state/index.ts";
import { barStackId, labelBarButton, makeBarButton } from "../panels/bar-button.ts";

const SETTING = "pinnedFolder";
const BUTTON = "pinButton";

/** The id of the pinned item, or 0 */
export function getPinnedFolderId(): number {
  return wholeId(isPublicPage() ? readDeviceChoice(deviceKey()) : account.settings.ui?.[SETTING]);
}

export function hasPinnedFolder(): boolean {
  return getPinnedFolderId() > 0;
}

/** Opens the pinned item. Resolves with false if there is none. */
export async function openPinnedFolder(): Promise<boolean> {
  const id = getPinnedFolderId();
  const record = id ? locateStackItem(account.stack, id)?.item : undefined;
  if (!record) return false;
  await account.proc.search.openStack!(record, record.is_url === FOLDER, { details: true });
  return true;
}

/** Pins an item. 0 removes the pin. */
export function setPinnedFolderId(id: number): void {
  if (isPublicPage()) storeDeviceChoice(deviceKey(), id ? String(id) : null);
  else void saveSetting(SETTING, id);
  updatePinnedFolderButtons();
}

/** Adds the pin button to a bar. `isCurrent` returns whether the bar still belongs to the open item. */
export function addPinButton(bar: HTMLElement, isCurrent: () => boolean): void {
  const button = makeBarButton("pin", "");
  button.classList.add(BUTTON);
  bar.append(button);
  updatePinButton(button);
  button.addEventListener("click", (event) => {
    event.stopPropagation();
    if (!isCurrent()) return;
    const id = barStackId(button);
    setPinnedFolderId(id === getPinnedFolderId() ? 0 : id);
  });
}

/** Updates the pins when another window changes them, for the life of the page. */
export function installPins(): void {
  followSetting(SETTING, updatePinnedFolderButtons, new AbortController().signal);
}

/** Updates the pin buttons of all panels. */
function updatePinnedFolderButtons(): void {
  for (const button of document.querySelectorAll<HTMLElement>(`.${BUTTON}`)) updatePinButton(button);
}

function updatePinButton(button: HTMLElement): void {
  const id = barStackId(button);
  const isPinned = id > 0 && id === getPinnedFolderId();
  button.classList.toggle("pinned", isPinned);
  button.classList.toggle("toggled", isPinned);
  button.ariaPressed = String(isPinned);
  const isFolder = locateStackItem(account.stack, id)?.item.is_url === FOLDER;
  const [folder, item] = isPinned
    ? ["[[Unpin folder =lstpn2]]", "[[Unpin =lstpn4]]"]
    : ["[[Pin folder: opens when Dovenix starts =lstpn1]]", "[[Pin: opens when Dovenix starts =lstpn3]]"];
  labelBarButton(button, lang(isFolder ? folder : item));
}

function wholeId(value: unknown): number {
  const id = Number(value);
  return Number.isInteger(id) && id > 0 ? id : 0;
}

/** Each collection has its own key. */
function deviceKey(): string {
  return `dovenix_public_pinned_folder_${account.web_feed_id || storageKeyPath() || "root"}`;
}
