/**
 * What holds of the account's settings now. `settings` of `BookmarksState` always has it, so that everybody may read it there:
 * what the server has confirmed, and over it what this page has chosen since. Whatever comes from the server in between changes
 * only what lies below.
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

/** A setting of the account, or of the public collection that is open. */
export type AnySetting = SettingName | CollectionSettingName;

/** A choice of this page that the server hasn't confirmed. */
interface Laid {
  chosen: unknown;
  /** What holds without it. */
  confirmed: unknown;
  /** The account's log has told of the setting since the choice went out. */
  hasNews: boolean;
}

interface Follower {
  shown: unknown;
  show(value: unknown): void;
}

const names = Object.keys(SETTINGS) as SettingName[];
const laid = new Map<AnySetting, Laid>();
const followers = new Map<AnySetting, Set<Follower>>();

interface SettingPlace {
  group: string;
  key: string;
  standard?: unknown;
}

/** Where the settings record has a value, and what holds without it. */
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

/** What holds now; nothing where nobody has chosen and whoever reads it decides. */
export function settingValue(name: AnySetting): unknown {
  return storedValue(name) ?? settingPlace(name).standard;
}

/**
 * Calls `show` at once and after every change, whoever has made it: this page, even while a slider is being dragged, another
 * window, a theme, a refusal, or the load of another account.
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

function tellFollowers(name: AnySetting): void {
  const value = settingValue(name);
  for (const follower of [...(followers.get(name) ?? [])]) {
    if (follower.shown === value) continue;
    follower.shown = value;
    follower.show(value);
  }
}

/** Answers whether that changes anything. */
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
  if (isNew) tellFollowers(name);
  return isNew;
}

/** Tells everybody of a value that the server has. */
export function tellOfSaved(name: AnySetting, isOwn: boolean, isTogether = false): Promise<void> {
  return announceAccountChange("settings", { name, value: settingValue(name), isSaved: true, isTogether }, isOwn);
}

/** Has a choice hold over whatever the server says. */
export function layChoice(name: AnySetting, chosen: unknown): void {
  layChoices(new Map([[name, chosen]]));
}

/** Has several choices hold. Whoever follows one of them finds all of them there. */
export function layChoices(choices: ReadonlyMap<AnySetting, unknown>): void {
  const changed = [...choices].filter(([name, chosen]) => {
    const over = laid.get(name);
    if (over) over.chosen = chosen;
    else laid.set(name, { chosen, confirmed: storedValue(name), hasNews: false });
    return put(name, chosen);
  });
  for (const [name] of changed) tellFollowers(name);
}

/** Notes when somebody has chosen, where the settings have the times of all choices. */
export function stampChoice(name: AnySetting): void {
  const { settings } = AppState.bookmarks;
  if (!settings) return;
  const { group, key } = settingPlace(name);
  settings._modified = { ...settings._modified, [group]: { ...settings._modified?.[group], [key]: Date.now() } };
}

/** What the server has confirmed last. */
export function confirmedValue(name: AnySetting): unknown {
  const over = laid.get(name);
  return over ? over.confirmed : storedValue(name);
}

/** A choice goes out: what the log tells from now on comes before its answer, or with it. */
export function expectNews(name: AnySetting): void {
  const over = laid.get(name);
  if (over) over.hasNews = false;
}

/** The server has taken a choice. Where its log has told of the setting already, another window may have chosen after us. */
export function confirmChoice(name: AnySetting, value: unknown): void {
  const over = laid.get(name);
  if (over && !over.hasNews) over.confirmed = value;
}

/** Lets the server's word hold again. */
export function liftChoice(name: AnySetting): void {
  const over = laid.get(name);
  if (!over) return;
  laid.delete(name);
  if (write(name, over.confirmed)) void tellOfSaved(name, false);
}

/** Takes over what the account's log tells of a setting. */
export async function takeSettingEvent(name: SettingName, value: unknown, isOwn: boolean): Promise<void> {
  const over = laid.get(name);
  if (over) Object.assign(over, { confirmed: value, hasNews: true });
  else if (write(name, value)) await tellOfSaved(name, isOwn);
}

/** Takes over the complete settings from the answer to a save. Whatever else lies in them comes with events. */
export async function takeSettings(settings: AccountSettings): Promise<void> {
  for (const name of names) {
    const value = settings[SETTINGS[name].group]?.[name];
    const over = laid.get(name);
    if (over) over.confirmed = value;
    else if (write(name, value)) await tellOfSaved(name, false);
  }
}

/** Called when an account has been loaded, with its settings in place. */
export function settingsLoaded(): void {
  for (const [name, over] of laid) {
    const group = groupOf(name);
    const { key } = settingPlace(name);
    over.confirmed = group[key];
    group[key] = over.chosen;
  }
  for (const name of followers.keys()) tellFollowers(name);
}

/** Takes over the complete settings of the open collection, as each of their changes answers them. What is chosen here stays. */
export function takeCollectionSettings(settings: CollectionSettings): void {
  AppState.bookmarks.settings = settings;
  settingsLoaded();
}

/** The account was left: its choices mustn't reach the next one. */
export function forgetChoices(): void {
  laid.clear();
}
