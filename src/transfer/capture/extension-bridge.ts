/**
 * The page's side of our browser extension, for pages that run in it: offers a page that the extension has captured, tells it what the
 * account holds, and asks it for what only an extension can do. Loaded by `feature.ts` where there is an extension.
 */
import { QUICK_BAR_ID, type StackMap, type StackRecord, trimPageDataForSave } from "../../../shared/bookmarks/index.ts";
import { loadAddHelper } from "../../add-helper/index.ts";
import { reportClientError } from "../../core/error-reports/index.ts";
import { q } from "../../core/q/index.ts";
import { syncStorageArea } from "../../core/storage/index.ts";
import { lang } from "../../core/texts/index.ts";
import { fetchProxyIcon, wholeTreeOpen } from "../../encryption/index.ts";
import { hasFolderHash, hasPinnedFolder } from "../../lists/index.ts";
import {
  account,
  canEditItems,
  canServerReadPages,
  isOn,
  isPublicPage,
  onAccountChange,
} from "../../server/state/index.ts";
import { draftFromExtractedPageData, type FiledDraft } from "../../suggestions/index.ts";
import { CaptureBar } from "./capture-bar.ts";
import { type CapturedPageData, canBeBookmarked } from "./captured-page.ts";
import { extensionRuntime, onExtensionMessage, openTab, sendExtensionMessage } from "./extension-runtime.ts";
import { findBookmarkByUrl } from "./find-bookmark.ts";
import { PageIconFinder } from "./page-icon-finder.ts";
import { saveCapturedPage } from "./save-captured-page.ts";

export { isChrome, isFirefox } from "./extension-runtime.ts";

/** On the device: the folder that opens with the extension, as its parent's id, "," and its own. */
const START_FOLDER = "extension-start-folder";
/** The lists take a moment until they can follow. All times are in milliseconds. */
const OPENS_AFTER = 100;
const SLIDES_AFTER = 500;
/** Many changes make one message, which holds the whole tree. */
const TOLD_AFTER = 1000;

/** The page whose bar is there, with the bar and the search for its icon. */
interface Capture {
  page: CapturedPageData;
  bar: CaptureBar;
  iconLoad: Promise<void>;
}

let active: Capture | null = null;
/** Somebody came here from a page that they have already: no other folder opens in its place. */
let isBookmarked = false;

const pause = (time: number) => new Promise((resolve) => setTimeout(resolve, time));

/** Offers the page from which the extension was opened; without one that is known, opens the remembered folder. */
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

/** Offers a captured page for saving. One that is bookmarked already is shown where it lies. */
export async function queue_extension_bookmark(captured?: CapturedPageData): Promise<void> {
  if (!captured || !canBeBookmarked(captured.url) || !canEditItems()) return;
  const page = { ...captured, ...trimPageDataForSave({ ...captured }) };
  // The addresses of an encrypted account open one after the other.
  await wholeTreeOpen();
  const known = checkIfUrlIsBookmarked(page.url);
  // A shortcut on the quick bar has no row that could be shown.
  if (known && known.parent_id !== QUICK_BAR_ID) {
    isBookmarked = true;
    finishActiveBookmarkCapture();
    await pause(OPENS_AFTER);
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
  setTimeout(() => capture === active && bar.show(), SLIDES_AFTER);
}

/** Finds the icon of a captured page. A page without one can be saved, too. */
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

/** The captured page as the beginning of a new bookmark, with its icon; null when it isn't offered any more. */
export async function getActiveBookmarkCaptureDraft(): Promise<FiledDraft | null> {
  const capture = active;
  await capture?.iconLoad;
  return capture && capture === active ? draftFromExtractedPageData(capture.page) : null;
}

/** Takes the offer away. */
export function finishActiveBookmarkCapture(): void {
  active?.bar.remove();
  active = null;
}

/** Opens the form for new bookmarks with the captured page in it. */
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

/** Remembers the folder that is to open with the extension, or forgets it. */
export function set_start_stack(item: Pick<StackRecord, "parent_id" | "stack_id">, clear = false): void {
  const value = clear ? "" : `${item.parent_id},${item.stack_id}`;
  syncStorageArea.set(START_FOLDER, value).catch(syncStorageArea.handleError);
}

/** On the page of a collection the extension learns nothing of the visitor. */
function accountHash(): string | null {
  return isPublicPage() ? null : account.hash;
}

/** Has the extension show whether the open tab is bookmarked. */
export function check_icon(objStacks?: StackMap): void {
  if (objStacks) send({ action: "checkIcon", accountHash: accountHash(), objStacks });
}

/** Tells the extension which items the account holds. */
export function send_to_background(objStacks?: StackMap): void {
  if (objStacks) send({ action: "updatePageData", accountHash: accountHash(), result: { objStacks } });
  else console.error("There are no items to tell the extension of.");
}

export function update_stack_list(): void {
  if (account.stack) send_to_background(account.stack);
}

/** Chooses whether the extension is what new tabs show. */
export function set_new_tab_override_state(boolOn: boolean): void {
  if (typeof boolOn === "boolean") send({ action: "setNewTabOverrideState", boolOn });
  else console.error("New tabs are overridden or not.", boolOn);
}

function send(message: Parameters<typeof sendExtensionMessage>[0]): void {
  sendExtensionMessage(message).catch((error: unknown) => console.error("The extension has not heard.", error));
}

export function get_extension_display_settings(): Promise<unknown> {
  return sendExtensionMessage({ action: "getExtensionDisplaySettings" });
}

export async function set_extension_display_settings(settings: object = {}): Promise<unknown> {
  return (await sendExtensionMessage({ action: "setExtensionDisplaySettings", settings })) || { openInTab: false };
}

/** Has the extension keep a bookmark's page on this device. Resolves with the key under which the snapshot lies. */
export async function getOfflineSnapshot({ stack_id }: Pick<StackRecord, "stack_id">): Promise<string> {
  if (!account.featureFlags["snapshotFeature"]) throw new Error("Snapshot feature is disabled");
  const reply = await sendExtensionMessage({ action: "getOfflineSnapshot", stack_id, user_hash: account.hash });
  const { key, success } = (reply ?? {}) as { key?: unknown; success?: unknown };
  if (!success || typeof key !== "string" || !key) throw new Error("Snapshot failed or no key returned");
  return key;
}

/** The extension's own address of a file that it brings along. */
export function get_corrected_path(path: string): string {
  return extensionRuntime()?.getURL(path) ?? path;
}

/** Goes on in a tab, which stays when somebody clicks elsewhere. */
export function open_tab(): Promise<void> {
  return open_url_and_close(get_corrected_path("index.html"));
}

export async function open_url_and_close(url: string): Promise<void> {
  await openTab(url);
  window.close();
}

/** The browser closes the popup of the extension as soon as it asks for a file. */
export function incompatibilityWarning(): void {
  const text = "[[The browser closes this popup as soon as you choose a file. In a tab it works. =capupl]]";
  q("body").prompt(lang(text), {
    title: lang("[[File uploading unsupported in the extension popup! =d5nzms]]"),
    buttons: [
      [lang("[[Close =d6a062]]"), null, "dark", "close"],
      [lang("[[Open in tab =scwh6o]]"), () => void open_tab(), "submit"],
    ],
  });
}

/** Pages of the application lie in no popup. */
export function isRunningInExtensionPopup(): boolean {
  return false;
}

/** Hears what the extension sends, captured pages and errors of its background worker, and tells it of changes. */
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
      telling = window.setTimeout(update_stack_list, TOLD_AFTER);
    },
    visit,
  );
  visit.addEventListener("abort", () => clearTimeout(telling), { once: true });
  visit.addEventListener("abort", finishActiveBookmarkCapture, { once: true });
}
