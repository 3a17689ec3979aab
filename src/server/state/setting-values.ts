/**
 * What holds of the account's settings now. `settings` of `BookmarksState` always has it, so that everybody may read it there:
 * what the server has confirmed, and over it what this page has chosen since. Whatever comes from the server in between changes
 * only what lies below.
 */
import { type AccountSettings, SETTINGS, type Setting, type SettingName } from "../../../shared/protocol/index.ts";
import { announceAccountChange } from "./account-changes.ts";
import { AppState } from "./app-state.ts";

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
const laid = new Map<SettingName, Laid>();
const followers = new Map<SettingName, Set<Follower>>();

function groupOf(name: SettingName): Record<string, unknown> {
  AppState.bookmarks.settings ??= {} as AccountSettings;
  const { settings } = AppState.bookmarks;
  settings[SETTINGS[name].group] ??= {};
  return settings[SETTINGS[name].group];
}

/** What holds now; nothing where nobody has chosen and whoever reads it decides. */
export function settingValue(name: SettingName): unknown {
  const { group, standard }: Setting = SETTINGS[name];
  return AppState.bookmarks.settings?.[group]?.[name] ?? standard;
}

/**
 * Calls `show` at once and after every change, whoever has made it: this page, even while a slider is being dragged, another
 * window, a theme, a refusal, or the load of another account.
 */
export function followSetting(name: SettingName, show: (value: unknown) => void, signal: AbortSignal): void {
  if (signal.aborted) return;
  const ofSetting = followers.get(name) ?? new Set();
  followers.set(name, ofSetting);
  const follower = { show, shown: settingValue(name) };
  ofSetting.add(follower);
  signal.addEventListener("abort", () => ofSetting.delete(follower), { once: true });
  show(follower.shown);
}

function tellFollowers(name: SettingName): void {
  const value = settingValue(name);
  for (const follower of [...(followers.get(name) ?? [])]) {
    if (follower.shown === value) continue;
    follower.shown = value;
    follower.show(value);
  }
}

/** Answers whether that changes anything. */
function write(name: SettingName, value: unknown): boolean {
  const group = groupOf(name);
  if (group[name] === value) return false;
  if (value === undefined) delete group[name];
  else group[name] = value;
  tellFollowers(name);
  return true;
}

/** Tells everybody of a value that the server has. */
export function tellOfSaved(name: SettingName, isOwn: boolean): Promise<void> {
  return announceAccountChange("settings", { name, value: settingValue(name), isSaved: true }, isOwn);
}

/** Has a choice hold over whatever the server says. */
export function layChoice(name: SettingName, chosen: unknown): void {
  const over = laid.get(name);
  if (over) over.chosen = chosen;
  else laid.set(name, { chosen, confirmed: groupOf(name)[name], hasNews: false });
  write(name, chosen);
}

/** Notes when somebody has chosen, where the settings have the times of all choices. */
export function stampChoice(name: SettingName): void {
  const { settings } = AppState.bookmarks;
  if (!settings) return;
  const { group } = SETTINGS[name];
  settings._modified = { ...settings._modified, [group]: { ...settings._modified?.[group], [name]: Date.now() } };
}

/** What the server has confirmed last. */
export function confirmedValue(name: SettingName): unknown {
  const over = laid.get(name);
  return over ? over.confirmed : groupOf(name)[name];
}

/** A choice goes out: what the log tells from now on comes before its answer, or with it. */
export function expectNews(name: SettingName): void {
  const over = laid.get(name);
  if (over) over.hasNews = false;
}

/** The server has taken a choice. Where its log has told of the setting already, another window may have chosen after us. */
export function confirmChoice(name: SettingName, value: unknown): void {
  const over = laid.get(name);
  if (over && !over.hasNews) over.confirmed = value;
}

/** Lets the server's word hold again. */
export function liftChoice(name: SettingName): void {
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
    over.confirmed = group[name];
    group[name] = over.chosen;
  }
  for (const name of followers.keys()) tellFollowers(name);
}

/** The account was left: its choices mustn't reach the next one. */
export function forgetChoices(): void {
  laid.clear();
}
