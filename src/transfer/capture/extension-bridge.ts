/**
 * The bridge to our browser extension, for pages that run in it: offers to save a captured page, reports the account's
 * bookmarks, and requests what only an extension can do. `feature.ts` loads it if there is an extension.
 */
import { QUICK_BAR_ID, type StackMap, type StackRecord, trimPageDataForSave } from "../../../shared/bookmarks/index.ts";
import { loadAddHelper } from "../../add-helper/index.ts";
import { reportClientError } from "../../core/error-reports/index.ts";
import { q } from "../../core/q/index.ts";
import { syncStorageArea } from "../../core/storage/index.ts";
import { lang } from "../../core/texts/index.ts";
import { fetchProxyIcon, wholeTreeDecrypted } from "../../encryption/index.ts";
import { hasFolderHash, hasPinnedFolder } from "../../lists/index.ts";
import {
  account,
  canEditItems,
  canServerReadPages,
  isOn,
  isPublicPage,
  onAccountChange,
} from "../../server/state/index.ts";
import { draftFromExtractedPageData, type LocatedDraft } from "../../suggestions/index.ts";
import { CaptureBar } from "./capture-bar.ts";
import { type CapturedPageData, canBeBookmarked } from "./captured-page.ts";
import { extensionRuntime, onExtensionMessage, openTab, sendExtensionMessage } from "./extension-runtime.ts";
import { findBookmarkByUrl } from "./find-bookmark.ts";
import { PageIconFinder } from "./page-icon-finder.ts";
import { saveCapturedPage } from "./save-captured-page.ts";

export { isChrome, isFirefox } from "./extension-runtime.ts";

/** On the device: the folder that opens with the extension, as its parent's id, "," and its own id */
const START_FOLDER = "extension-start-folder";
/** The delay until the lists can open a folder. All times are in milliseconds. */
const OPEN_DELAY = 100;
const SLIDE_DELAY = 500;
/** Combines many changes into one message, because it contains the whole tree. */
const SEND_DELAY = 1000;

/** The captured page, with its bar and the search for its icon */
interface Capture {
  page: CapturedPageData;
  bar: CaptureBar;
  iconLoad: Promise<void>;
}

let active: Capture | null = null;
/** The user has opened the extension on a page that is already a bookmark, so no other folder opens. */
let isBookmarked = false;

const pause = (time: number) => new Promise((resolve) => setTimeout(resolve, time));

/** Offers to save the page on which the extension was opened. If it isn't known, opens the remembered folder. */
export async function on_bm_ready(page?: CapturedPageData): Promise<void> {
  await queue_extension_bookmark(page);
  const isWanted = isOn(account.settings.extension?.["reopenStartFolder"]);
  if (!isWanted || isBookmarked || hasFolderHash() || hasPinnedFolder()) return;
  try {
    const ids = ((await syncStorageArea.get(START_FOLDER)) ?? "").split(",").map(Number);
    const [parent_id, stack_id] = ids;
    if (ids.length === 2) await account.proc.search.openStack?.({ parent_id: parent_id!, stack_id: stack_id! }, true);
  } catch (error) {
    syncStorageArea.handleError(error);
  }
}

/** Offers to save a captured page. If it is already a bookmark, shows that in its folder. */
export async function queue_extension_bookmark(captured?: CapturedPageData): Promise<void> {
  if (!captured || !canBeBookmarked(captured.url) || !canEditItems()) return;
  const page = { ...captured, ...trimPageDataForSave({ ...captured }) };
  // The addresses of an encrypted account are decrypted step by step.
  await wholeTreeDecrypted();
  const known = checkIfUrlIsBookmarked(page.url);
  // A shortcut on the quick bar has no row in the lists.
  if (known && known.parent_id !== QUICK_BAR_ID) {
    isBookmarked = true;
    finishActiveBookmarkCapture();
    await pause(OPEN_DELAY);
    await account.proc.search.openStack?.(known, false, { details: true });
    return;
  }
  finishActiveBookmarkCapture();
  const bar = new CaptureBar(page, {
    onClose: finishActiveBookmarkCapture,
    onEdit: () => void editCapture(),
    onSave() {
      void saveCapturedPage(page);
      finishActiveBookmarkCapture();
    },
  });
  const capture = { page, bar, iconLoad: loadCaptureBarIcon(page, bar) };
  active = capture;
  setTimeout(() => capture === active && bar.show(), SLIDE_DELAY);
}

/** Finds the icon of a captured page, which can also be saved without one. */
async function loadCaptureBarIcon(page: CapturedPageData, bar: CaptureBar): Promise<void> {
  try {
    if (page.passoff) {
      bar.setLoading(true);
      const finder = new PageIconFinder(page.passoff, { allowServerProxy: canServerReadPages(), fetchProxyIcon });
      const found = await finder.getIcon(["proxy", "tab"]);
      if (found && "icon" in found) page.faviconBase64 = found.icon.icon;
    }
  } catch (error) {
    console.warn("The icon of a captured page could not be found.", error);
  }
  bar.settle(page.faviconBase64);
}

/** The captured page as the draft of a new bookmark, with its icon; null if it isn't offered any more */
export async function getActiveBookmarkCaptureDraft(): Promise<LocatedDraft | null> {
  const capture = active;
  await capture?.iconLoad;
  return capture && capture === active ? draftFromExtractedPageData(capture.page) : null;
}

/** Withdraws the offer. */
export function finishActiveBookmarkCapture(): void {
  active?.bar.remove();
  active = null;
}

/** Opens the form for new bookmarks with the captured page. */
async function editCapture(): Promise<void> {
  const draft = await getActiveBookmarkCaptureDraft();
  if (!draft) return;
  const form = await loadAddHelper();
  finishActiveBookmarkCapture();
  await form.open({ initialDraft: draft, skipUrlEntry: true });
}

export function checkIfUrlIsBookmarked(address: string): StackRecord | false {
  return findBookmarkByUrl(account.stack, address);
}

/** Remembers the folder that opens with the extension, or forgets it. */
export function set_start_stack(item: Pick<StackRecord, "parent_id" | "stack_id">, clear = false): void {
  const value = clear ? "" : `${item.parent_id},${item.stack_id}`;
  syncStorageArea.set(START_FOLDER, value).catch(syncStorageArea.handleError);
}

/** On a collection's page, the extension must not learn anything about the visitor. */
function accountHash(): string | null {
  return isPublicPage() ? null : account.hash;
}

/** Makes the extension show whether the page in the current tab is a bookmark. */
export function check_icon(objStacks?: StackMap): void {
  if (objStacks) send({ action: "checkIcon", accountHash: accountHash(), objStacks });
}

/** Sends the account's items to the extension. */
export function send_to_background(objStacks?: StackMap): void {
  if (objStacks) send({ action: "updatePageData", accountHash: accountHash(), result: { objStacks } });
  else console.error("There are no items to send to the extension.");
}

export function update_stack_list(): void {
  if (account.stack) send_to_background(account.stack);
}

/** Sets whether new tabs show the extension. */
export function set_new_tab_override_state(boolOn: boolean): void {
  if (typeof boolOn === "boolean") send({ action: "setNewTabOverrideState", boolOn });
  else console.error("The state of new tabs has to be true or false.", boolOn);
}

function send(message: Parameters<typeof sendExtensionMessage>[0]): void {
  sendExtensionMessage(message).catch((error: unknown) => console.error("The extension could not be notified.", error));
}

export function get_extension_display_settings(): Promise<unknown> {
  return sendExtensionMessage({ action: "getExtensionDisplaySettings" });
}

export async function set_extension_display_settings(settings: object = {}): Promise<unknown> {
  return (await sendExtensionMessage({ action: "setExtensionDisplaySettings", settings })) || { openInTab: false };
}

/** Makes the extension save a bookmark's web page on this device. Resolves with the key of the snapshot. */
export async function getOfflineSnapshot({ stack_id }: Pick<StackRecord, "stack_id">): Promise<string> {
  if (!account.featureFlags["snapshotFeature"]) throw new Error("Snapshot feature is disabled");
  const reply = await sendExtensionMessage({ action: "getOfflineSnapshot", stack_id, user_hash: account.hash });
  const { key, success } = (reply ?? {}) as { key?: unknown; success?: unknown };
  if (!success || typeof key !== "string" || !key) throw new Error("Snapshot failed or no key returned");
  return key;
}

/** The address of a file inside the extension */
export function get_corrected_path(path: string): string {
  return extensionRuntime()?.getURL(path) ?? path;
}

/** Continues in a tab, which doesn't close when the user clicks elsewhere. */
export function open_tab(): Promise<void> {
  return open_url_and_close(get_corrected_path("index.html"));
}

export async function open_url_and_close(url: string): Promise<void> {
  await openTab(url);
  window.close();
}

/** The browser closes the extension's popup as soon as a file has to be selected. */
export function incompatibilityWarning(): void {
  const text = "[[The browser closes this popup as soon as you choose a file. It works in a tab. =capupl]]";
  q("body").prompt(lang(text), {
    title: lang("[[File uploading unsupported in the extension popup! =d5nzms]]"),
    buttons: [
      [lang("[[Close =d6a062]]"), null, "dark", "close"],
      [lang("[[Open in tab =scwh6o]]"), () => void open_tab(), "submit"],
    ],
  });
}

/** Pages of the application aren't in a popup. */
export function isRunningInExtensionPopup(): boolean {
  return false;
}

/** Receives captured pages and errors of the extension's background worker, and reports changes to it. */
export function connectExtension(visit: AbortSignal): void {
  onExtensionMessage((message) => {
    const { details, type } = (message ?? {}) as { type?: unknown; details?: Record<string, unknown> };
    if (type === "capturedPage") void on_bm_ready(details as CapturedPageData | undefined);
    else if (type === "error") {
      console.error("The extension's worker has failed.", details);
      void reportClientError({ ...details, kind: "service_worker_error" });
    } else if (type === "unhandledrejection") {
      const reason = details?.["reason"];
      console.error("The extension's worker has failed.", reason);
      const text = typeof reason === "string" ? reason : "";
      void reportClientError({ kind: "service_worker_unhandled_rejection", error: reason, message: text });
    }
  }, visit);
  let telling: number | undefined;
  onAccountChange(
    "items",
    () => {
      clearTimeout(telling);
      telling = window.setTimeout(update_stack_list, SEND_DELAY);
    },
    visit,
  );
  visit.addEventListener("abort", () => clearTimeout(telling), { once: true });
  visit.addEventListener("abort", finishActiveBookmarkCapture, { once: true });
}
