/**
 * Bookmarks with code in the open page: holds the two settings that govern them, saves them, and opens every bookmark's
 * address through the decision. The lists, the details view, the quick bar and the settings screen use it.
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
/** The detail is a copy of the settings. The switches of the settings screen follow it. */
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
/** What the server or the device is known to hold: a choice that can't be saved falls back to it. */
let saved: ScriptBookmarkSettings = settings;
/** Who keeps the settings: the open account, that of a public collection's visitor, or else the device. */
let keeper: "account" | "visitor" | "device" = "device";
/** The latest save of each setting. */
const saves: Partial<Record<SettingKey, Promise<boolean>>> = {};

/** Takes over the settings of an account or public collection that has loaded. */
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

/** Follows the choices of the account, whichever window makes them, for the life of the page. */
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

/** Changes a setting at once and saves it. When that fails the setting goes back and the user is told; it answers false. */
export function setScriptBookmarkSetting(enabled: boolean, isPublic = false): Promise<boolean> {
  const key: SettingKey = isPublic ? "publicEnabled" : "ownEnabled";
  if (keeper === "account") return saveSetting(PROCEDURES[key], enabled ? 1 : 0);
  apply({ ...settings, [key]: enabled });
  const save: Promise<boolean> = (keeper === "visitor" ? saveForVisitor(key, enabled) : saveOnDevice()).then(
    (isSaved) => {
      if (isSaved) saved = { ...saved, [key]: enabled };
      // Otherwise a later choice took its place, or the account was left.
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

/** Resolves with false when the request was dropped. */
async function saveForVisitor(key: SettingKey, enabled: boolean): Promise<boolean> {
  const name = PROCEDURES[key];
  const value = enabled ? 1 : 0;
  try {
    await callProcedure(name, { value }, { sync: name, stagger: 1000, takesEvents: true });
  } catch (error) {
    if (codeOf(error) === REQUEST_CANCELED) return false;
    throw error;
  }
  // Whoever reads them again must not find the old choice.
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
  /** The bookmark lies in a public collection, not in the user's own. */
  publicCollection?: boolean;
  /** Nobody has clicked: code neither runs nor asks. */
  automatic?: boolean;
  /** Opens an address that is no code. */
  fallback?(): unknown;
}

/** Opens a bookmark's address; code only as the settings or the user allow. Answers whether it was opened. */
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
    ? "[[JavaScript is off for bookmarks in public collections. Running this bookmark will execute code that somebody else has written. Run it once, or allow JavaScript in public collections for future opens. =jbs005]]"
    : "[[JavaScript is off for bookmarks you save or control. Running this bookmark will execute code in the current page. Run it once, or allow JavaScript in your bookmarks for future opens. =jbs004]]";
  const allow = isPublic ? "[[Allow code in public collections =jbs007]]" : "[[Allow code in my bookmarks =jbs008]]";
  return ask(lang(title), lang(message), [
    { label: lang("[[Cancel =b4995d]]"), value: undefined },
    { label: lang(allow), value: "allow" },
    { label: lang("[[Run once =jbs006]]"), value: "once", primary: true },
  ]);
}

/** Hands code to the opener of outside addresses and to nothing else: it must never run in our own pages. */
async function runScript(address: string): Promise<boolean> {
  if (await globalThis.dovenixDesktop?.openExternalUrl(address)) return true;
  const text =
    "[[JavaScript bookmarks can't run in Dovenix. To use this one, add it to the bookmarks of your browser. =jbs009]]";
  showHardMessage(lang(text));
  return false;
}

/** The address for a link's `href`, so that a click never runs code without the decision. */
export function safeBookmarkHref(address: string): string {
  return isScriptUrl(address) ? "#" : address;
}

/** Whether a bookmark counts as somebody else's. */
export function isPublicContext(record?: StackRecord | null): boolean {
  return AppState.bookmarks.layout === "public" || Boolean(record && (isPublicItem(record) || record.webfeed_source));
}
