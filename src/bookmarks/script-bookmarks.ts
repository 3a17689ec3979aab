/**
 * Bookmarks that contain code. Manages the two settings for them, and opens the address of every bookmark after
 * checking them. Used by the lists, the details, the quick bar and the settings.
 */
import {
  defaultScriptBookmarkSettings,
  isPublicItem,
  isScriptUrl,
  normalizeScriptBookmarkSettings,
  type ScriptBookmarkSettings,
  type StackRecord,
  scriptBookmarkDecision,
} from "../../shared/bookmarks/index.ts";
import { codeOf, REQUEST_CANCELED } from "../core/errors/index.ts";
import { hard_message, showHardMessage } from "../core/notices/index.ts";
import { ask } from "../core/page-plugins/index.ts";
import { localStorageArea } from "../core/storage/index.ts";
import { lang } from "../core/texts/index.ts";
import { callProcedure } from "../server/requests/index.ts";
import { AppState, type BookmarksState, onAccountChange, saveSetting } from "../server/state/index.ts";

export { isScriptUrl };

const STORAGE_KEY = "dovenix_script_bookmarks";
/** The detail is a copy of the settings. The switches in the settings listen to it. */
const CHANGE_EVENT = "dovenix-script-bookmark-settings";

const PROCEDURES = {
  ownEnabled: "javascriptBookmarksEnabled",
  publicEnabled: "javascriptPublicCollectionBookmarksEnabled",
} as const;
type SettingKey = keyof typeof PROCEDURES;

type AccountState = Partial<
  Pick<BookmarksState, "hash" | "layout" | "settings" | "viewer_javascript_bookmark_settings">
>;

const PROCEDURE_NAMES: ReadonlySet<string> = new Set(Object.values(PROCEDURES));

let settings: ScriptBookmarkSettings = { ...defaultScriptBookmarkSettings };
/** The values stored by the server or the device, to which a failed change reverts */
let saved: ScriptBookmarkSettings = settings;
/** Where the settings are stored: in the open account, in that of a public collection's visitor, or on the device */
let keeper: "account" | "visitor" | "device" = "device";
/** The latest save of each setting */
const saves: Partial<Record<SettingKey, Promise<boolean>>> = {};

/** Adopts the settings of an account or public collection that has loaded. */
export async function loadScriptBookmarkSettings(state: AccountState): Promise<ScriptBookmarkSettings> {
  const { config = {} } = state.settings ?? {};
  const isPublic = state.layout === "public";
  const viewerSettings = state.viewer_javascript_bookmark_settings;
  if (isPublic) keeper = viewerSettings ? "visitor" : "device";
  else keeper = state.hash ? "account" : "device";
  const raw =
    keeper === "device"
      ? await readFromDevice()
      : keeper === "visitor"
        ? viewerSettings
        : { ownEnabled: config[PROCEDURES.ownEnabled], publicEnabled: config[PROCEDURES.publicEnabled] };
  saved = normalizeScriptBookmarkSettings(raw);
  apply(saved);
  return getScriptBookmarkSettings();
}

/** Follows changes of the account's settings in any window, for the lifetime of the page. */
export function installScriptBookmarks(): void {
  const forever = new AbortController().signal;
  onAccountChange(
    "settings",
    async ({ isSaved, name }, isOwn) => {
      const isKnown = isOwn && isSaved;
      if (PROCEDURE_NAMES.has(name) && !isKnown) await loadScriptBookmarkSettings(AppState.bookmarks);
    },
    forever,
  );
}

export function getScriptBookmarkSettings(): ScriptBookmarkSettings {
  return { ...settings };
}

/**
 * Changes a setting immediately and saves it. If that fails, the setting is reverted, the user is told, and the result
 * is false.
 */
export function setScriptBookmarkSetting(enabled: boolean, isPublic = false): Promise<boolean> {
  const key: SettingKey = isPublic ? "publicEnabled" : "ownEnabled";
  if (keeper === "account") return saveSetting(PROCEDURES[key], enabled ? 1 : 0);
  apply({ ...settings, [key]: enabled });
  const save: Promise<boolean> = (keeper === "visitor" ? saveForVisitor(key, enabled) : saveOnDevice()).then(
    (isSaved) => {
      if (isSaved) saved = { ...saved, [key]: enabled };
      // Otherwise a later choice has replaced it, or the account was closed.
      return isSaved || (saves[key] !== save && saves[key]!);
    },
    (error: unknown) => {
      console.error("The setting for JavaScript bookmarks could not be saved.", error);
      if (saves[key] !== save) return saves[key]!;
      apply({ ...settings, [key]: saved[key] });
      const text =
        "[[Dovenix could not save your JavaScript bookmark setting. Your previous setting is still active. =jbs001]]";
      hard_message(lang(text), { priority: "P0", category: "bookmark-save", error });
      return false;
    },
  );
  saves[key] = save;
  return save;
}

/** Resolves with false if the request was dropped. */
async function saveForVisitor(key: SettingKey, enabled: boolean): Promise<boolean> {
  const name = PROCEDURES[key];
  const value = enabled ? 1 : 0;
  try {
    await callProcedure(name, { value }, { sync: name, stagger: 1000, appliesEvents: true });
  } catch (error) {
    if (codeOf(error) === REQUEST_CANCELED) return false;
    throw error;
  }
  // Prevents the old choice from being read again.
  Object.assign(AppState.bookmarks.viewer_javascript_bookmark_settings ?? {}, { [key]: value });
  return true;
}

async function saveOnDevice(): Promise<boolean> {
  await localStorageArea.set(STORAGE_KEY, JSON.stringify(settings));
  return true;
}

async function readFromDevice(): Promise<unknown> {
  try {
    return JSON.parse((await localStorageArea.get(STORAGE_KEY)) ?? "{}");
  } catch (error) {
    console.warn("The settings for JavaScript bookmarks could not be read.", error);
    return {};
  }
}

function apply(next: ScriptBookmarkSettings): void {
  settings = next;
  AppState.bookmarks.scriptBookmarkSettings = getScriptBookmarkSettings();
  window.dispatchEvent(new CustomEvent(CHANGE_EVENT, { detail: getScriptBookmarkSettings() }));
}

export interface OpenBookmarkOptions {
  /** The bookmark belongs to a public collection, not to the user. */
  publicCollection?: boolean;
  /** The user hasn't clicked, so code neither runs nor asks. */
  automatic?: boolean;
  /** Opens an address that isn't code. */
  fallback?(): unknown;
}

/**
 * Opens a bookmark's address. If it contains code, the settings or the user have to allow that. Resolves with whether
 * it was opened.
 */
export async function openBookmarkUrl(address: string, options: OpenBookmarkOptions = {}): Promise<boolean> {
  const publicCollection = options.publicCollection === true;
  const automatic = options.automatic === true;
  const enabled = publicCollection ? settings.publicEnabled : settings.ownEnabled;
  const verdict = scriptBookmarkDecision({ url: address, enabled, automatic, publicCollection });
  if (!verdict.isJavaScript) {
    await options.fallback?.();
    return true;
  }
  if (verdict.allowed) return runScript(address);
  if (automatic) return false;

  const choice = await askAboutScript(publicCollection);
  if (choice === "allow" && !(await setScriptBookmarkSetting(true, publicCollection))) return false;
  return choice ? runScript(address) : false;
}

function askAboutScript(isPublic: boolean): Promise<"allow" | "once" | undefined> {
  const title = isPublic
    ? "[[Run JavaScript from a public collection? =jbs003]]"
    : "[[Run this JavaScript bookmark? =jbs002]]";
  const message = isPublic
    ? "[[JavaScript is off for bookmarks in public collections. Running this bookmark will execute code written by somebody else. Run it once, or allow JavaScript in public collections for future opens. =jbs005]]"
    : "[[JavaScript is off for bookmarks you save or control. Running this bookmark will execute code in the current page. Run it once, or allow JavaScript in your bookmarks for future opens. =jbs004]]";
  const allow = isPublic ? "[[Allow code in public collections =jbs007]]" : "[[Allow code in my bookmarks =jbs008]]";
  return ask(lang(title), lang(message), [
    { label: lang("[[Cancel =b4995d]]"), value: undefined },
    { label: lang(allow), value: "allow" },
    { label: lang("[[Run once =jbs006]]"), value: "once", primary: true },
  ]);
}

/** Only passes code to the opener for outside addresses, because it must never run in our own pages. */
async function runScript(address: string): Promise<boolean> {
  if (await globalThis.dovenixDesktop?.openExternalUrl(address)) return true;
  const text =
    "[[JavaScript bookmarks can’t run in Dovenix. To use this one, add it to the bookmarks of your browser. =jbs009]]";
  showHardMessage(lang(text));
  return false;
}

/** A safe address for a link's `href`, so that a click never runs code without the check */
export function safeBookmarkHref(address: string): string {
  return isScriptUrl(address) ? "#" : address;
}

/** Whether a bookmark counts as belonging to another user */
export function isPublicContext(record?: StackRecord | null): boolean {
  return AppState.bookmarks.layout === "public" || Boolean(record && (isPublicItem(record) || record.webfeed_source));
}
