/**
 * The bridge script: runs before the scripts of each of our pages, in an isolated world, and provides the object
 * `dovenixDesktop`, which is the page's only access to the main process. Electron loads it as a single file that can't
 * require anything except "electron".
 */
import { contextBridge } from "electron";
import {
  APPEARANCE_ARGUMENT,
  type DesktopCoreBridge,
  type DesktopSettings,
  type DesktopWindowAppearance,
  type DesktopWindowKind,
  type DovenixDesktop,
  desktopAppearanceSnapshot,
  EMPTY_PLAYER,
  LANGUAGE_ARGUMENT,
  languageRecordOf,
  REQUESTS,
  type RequestName,
  readStartArgument,
  readStartRecord,
  SHARED_WIDGET,
  WINDOW_ARGUMENT,
} from "../shared/desktop/index.ts";
import { LANGUAGE_STORAGE_KEY, normalizeLanguageRecord } from "../shared/language/index.ts";
import {
  createEmptyPlayerBridge,
  createMediaMembers,
  createSharedWidgetBridge,
  listen,
  notice,
  request,
  stateSubscription,
  subscription,
  tell,
} from "./bridge/index.ts";

function storedLanguageRecord() {
  try {
    return normalizeLanguageRecord(JSON.parse(localStorage.getItem(LANGUAGE_STORAGE_KEY) ?? "null"));
  } catch {
    return undefined;
  }
}

/** Stores the language chosen on this device in the page's local storage, unless a newer choice was made in a page. */
function seedLanguageRecord(read: () => unknown): void {
  try {
    const record = normalizeLanguageRecord(read());
    if (!record || (storedLanguageRecord()?.modified ?? 0) >= record.modified) return;
    localStorage.setItem(LANGUAGE_STORAGE_KEY, JSON.stringify(record));
  } catch (error) {
    console.warn("Seeding the language record failed.", error);
  }
}

function seedInitialLanguageRecord(): void {
  seedLanguageRecord(() => readStartRecord(process.argv, LANGUAGE_ARGUMENT));
}

let appearance: DesktopWindowAppearance | null = null;

/** Returns the window's look at the start, or from the last answer with settings. */
function getInitialAppearance(): DesktopWindowAppearance | null {
  if (appearance) return appearance;
  try {
    const record = readStartRecord(process.argv, APPEARANCE_ARGUMENT) as DesktopWindowAppearance | undefined;
    appearance = record ? desktopAppearanceSnapshot(record) : null;
  } catch (error) {
    console.warn("Parsing the initial appearance failed.", error);
  }
  return appearance;
}

function getWindowKind(): DesktopWindowKind | "" {
  const kind = readStartArgument(process.argv, WINDOW_ARGUMENT);
  return kind === "overlay" || kind === "windowed" ? kind : "";
}

function keepAppearance(settings: DesktopSettings): void {
  appearance = desktopAppearanceSnapshot(settings);
}

const requests = Object.fromEntries(REQUESTS.map((name) => [name, request(name)])) as Pick<DovenixDesktop, RequestName>;

const values: Pick<DesktopCoreBridge, "isMas" | "hasMacTitlebar" | "getWindowKind" | "getInitialAppearance"> = {
  isMas: process.mas === true,
  hasMacTitlebar: process.platform === "darwin" && getWindowKind() === "windowed",
  getWindowKind,
  getInitialAppearance,
};

listen("onAppearance", (settings) => keepAppearance(settings as DesktopSettings));

/**
 * A page that is loaded while the overlay is visible has missed the message, so new subscribers are called if it was
 * shown.
 */
function followOverlayShown(): DesktopCoreBridge["onOverlayShown"] {
  let wasOverlayShown = false;
  listen("onOverlayShown", () => {
    wasOverlayShown = true;
  });
  return (callback) => {
    const end = subscription("onOverlayShown")(callback);
    if (wasOverlayShown && typeof callback === "function") callback();
    return end;
  };
}

const createBridge = (): Partial<DovenixDesktop> => ({
  ...requests,
  ...values,
  getSettings: async () => {
    const settings = await requests.getSettings();
    keepAppearance(settings);
    // The language may have been chosen after this window was created, in the onboarding.
    seedLanguageRecord(() => languageRecordOf(settings));
    return settings;
  },
  setSettings: async (updates) => {
    const answer = await requests.setSettings(updates);
    keepAppearance(answer.settings);
    return answer;
  },
  onAppearance: subscription("onAppearance"),
  onWindowChrome: stateSubscription("onWindowChrome", [{ compact: false, focused: true, fullScreen: false }]),
  onAppUpdateState: subscription("onAppUpdateState"),
  onOverlayShown: followOverlayShown(),
  onOverlayHiding: subscription("onOverlayHiding"),
  completeOverlayShow: notice("completeOverlayShow"),
  completeOverlayHide: notice("completeOverlayHide"),
  completeSaves: notice("completeSaves"),
  setFileChooserOpen: (open) => tell("setFileChooserOpen", open === true),
  showReminder: ({ key, title }) => tell("showReminder", { key, title }),
  setWorking: (working) => tell("setWorking", working === true),
  ...createMediaMembers(),
});

const windowKind = readStartArgument(process.argv, WINDOW_ARGUMENT);
if (windowKind === SHARED_WIDGET) {
  contextBridge.exposeInMainWorld("dovenixSharedWidget", createSharedWidgetBridge());
} else {
  seedInitialLanguageRecord();
  const bridge = windowKind === EMPTY_PLAYER ? createEmptyPlayerBridge() : createBridge();
  contextBridge.exposeInMainWorld("dovenixDesktop", bridge);
}
