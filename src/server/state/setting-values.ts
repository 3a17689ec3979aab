/**
 * The current values of the account's settings. `settings` of `BookmarksState` always contains them: the values that
 * the server has confirmed, overridden by choices of this page. Values that arrive from the server in the meantime only
 * change what is underneath.
 */
import {
  type AccountSettings,
  COLLECTION_SETTINGS,
  type CollectionSetting,
  type CollectionSettingName,
  type CollectionSettings,
  SETTINGS,
  type Setting,
  type SettingName,
} from "../../../shared/protocol/index.ts";
import { announceAccountChange } from "./account-changes.ts";
import { AppState } from "./app-state.ts";

/** A setting of the account or of the open public collection */
export type AnySetting = SettingName | CollectionSettingName;

/** A choice of this page that the server hasn't confirmed yet */
interface Override {
  chosen: unknown;
  /** The value without this choice */
  confirmed: unknown;
  /** The account's log has reported the setting since the choice was sent. */
  hasNews: boolean;
}

interface Follower {
  shown: unknown;
  show(value: unknown): void;
}

const names = Object.keys(SETTINGS) as SettingName[];
const overrides = new Map<AnySetting, Override>();
const followers = new Map<AnySetting, Set<Follower>>();

interface SettingPlace {
  group: string;
  key: string;
  standard?: unknown;
}

/** Where the settings record stores a value, and its default */
export function settingPlace(name: AnySetting): SettingPlace {
  if (Object.hasOwn(SETTINGS, name)) {
    const { group, standard }: Setting = SETTINGS[name as SettingName];
    return { group, key: name, standard };
  }
  const [group = "", key = ""] = name.split(".");
  const { standard }: CollectionSetting = COLLECTION_SETTINGS[name as CollectionSettingName];
  return { group, key, standard };
}

function groupOf(name: AnySetting): Record<string, unknown> {
  AppState.bookmarks.settings ??= {} as AccountSettings;
  const settings = AppState.bookmarks.settings as unknown as Record<string, Record<string, unknown>>;
  const { group } = settingPlace(name);
  settings[group] ??= {};
  return settings[group];
}

function storedValue(name: AnySetting): unknown {
  const { group, key } = settingPlace(name);
  const settings = AppState.bookmarks.settings as unknown as Record<string, Record<string, unknown>> | undefined;
  return settings?.[group]?.[key];
}

/** The current value; undefined if nothing was chosen and there is no default. */
export function settingValue(name: AnySetting): unknown {
  return storedValue(name) ?? settingPlace(name).standard;
}

/**
 * Calls `show` immediately and after every change, whatever caused it: this page (even while a slider is dragged),
 * another window, a theme, a refusal, or loading another account.
 */
export function followSetting(name: AnySetting, show: (value: unknown) => void, signal: AbortSignal): void {
  if (signal.aborted) return;
  const ofSetting = followers.get(name) ?? new Set();
  followers.set(name, ofSetting);
  const follower = { show, shown: settingValue(name) };
  ofSetting.add(follower);
  signal.addEventListener("abort", () => ofSetting.delete(follower), { once: true });
  show(follower.shown);
}

function notifyFollowers(name: AnySetting): void {
  const value = settingValue(name);
  for (const follower of [...(followers.get(name) ?? [])]) {
    if (follower.shown === value) continue;
    follower.shown = value;
    follower.show(value);
  }
}

/** Returns whether this changes anything. */
function put(name: AnySetting, value: unknown): boolean {
  const group = groupOf(name);
  const { key } = settingPlace(name);
  if (group[key] === value) return false;
  if (value === undefined) delete group[key];
  else group[key] = value;
  return true;
}

function write(name: AnySetting, value: unknown): boolean {
  const isNew = put(name, value);
  if (isNew) notifyFollowers(name);
  return isNew;
}

/** Announces a value that the server has saved. */
export function announceSavedSetting(name: AnySetting, isOwn: boolean, isTogether = false): Promise<void> {
  return announceAccountChange("settings", { name, value: settingValue(name), isSaved: true, isTogether }, isOwn);
}

/** Overrides the value of the server with a choice. */
export function setChoice(name: AnySetting, chosen: unknown): void {
  setChoices(new Map([[name, chosen]]));
}

/** Applies several choices at once, so that listeners of one find all of them. */
export function setChoices(choices: ReadonlyMap<AnySetting, unknown>): void {
  const changed = [...choices].filter(([name, chosen]) => {
    const override = overrides.get(name);
    if (override) override.chosen = chosen;
    else overrides.set(name, { chosen, confirmed: storedValue(name), hasNews: false });
    return put(name, chosen);
  });
  for (const [name] of changed) notifyFollowers(name);
}

/** Stores the time of a choice, because the settings contain the times of all choices. */
export function recordChoiceTime(name: AnySetting): void {
  const { settings } = AppState.bookmarks;
  if (!settings) return;
  const { group, key } = settingPlace(name);
  settings._modified = { ...settings._modified, [group]: { ...settings._modified?.[group], [key]: Date.now() } };
}

/** The last value that the server has confirmed */
export function confirmedValue(name: AnySetting): unknown {
  const override = overrides.get(name);
  return override ? override.confirmed : storedValue(name);
}

/** Called when a choice is sent. Events that arrive from now on were logged before its answer, or together with it. */
export function markChoiceSent(name: AnySetting): void {
  const override = overrides.get(name);
  if (override) override.hasNews = false;
}

/**
 * The server has saved a choice. If the log has already reported the setting, another window may have changed it later.
 */
export function confirmChoice(name: AnySetting, value: unknown): void {
  const override = overrides.get(name);
  if (override && !override.hasNews) override.confirmed = value;
}

/** Removes a choice, so that the value of the server counts again. */
export function removeChoice(name: AnySetting): void {
  const override = overrides.get(name);
  if (!override) return;
  overrides.delete(name);
  if (write(name, override.confirmed)) void announceSavedSetting(name, false);
}

/** Applies a setting from the account's log. */
export async function applySettingEvent(name: SettingName, value: unknown, isOwn: boolean): Promise<void> {
  const override = overrides.get(name);
  if (override) Object.assign(override, { confirmed: value, hasNews: true });
  else if (write(name, value)) await announceSavedSetting(name, isOwn);
}

/** Applies the complete settings from the answer to a save. Other changes in them arrive as events. */
export async function applySettings(settings: AccountSettings): Promise<void> {
  for (const name of names) {
    const value = settings[SETTINGS[name].group]?.[name];
    const override = overrides.get(name);
    if (override) override.confirmed = value;
    else if (write(name, value)) await announceSavedSetting(name, false);
  }
}

/**
 * Call this when an account has been loaded and its settings are set. If only some groups have been replaced, name them,
 * because the others still contain the choices.
 */
export function settingsLoaded(groups?: readonly string[]): void {
  for (const [name, override] of overrides) {
    const { group, key } = settingPlace(name);
    if (groups && !groups.includes(group)) continue;
    const values = groupOf(name);
    override.confirmed = values[key];
    values[key] = override.chosen;
  }
  for (const name of followers.keys()) notifyFollowers(name);
}

/**
 * Applies the complete settings of the open collection, which every change of them returns. Choices of this page stay.
 */
export function applyCollectionSettings(settings: CollectionSettings): void {
  AppState.bookmarks.settings = settings;
  settingsLoaded();
}

/** Called when the account is closed, so that its choices don't affect the next one. */
export function forgetChoices(): void {
  overrides.clear();
}
