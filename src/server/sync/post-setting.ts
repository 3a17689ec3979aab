/** The way of the account's settings to the server. When they go out, the saver in `server/state/` decides. */
import {
  type CollectionScene,
  type DisplaySetting,
  type PlainSetting,
  SETTINGS,
  type Setting,
  type SettingName,
  SHARED_LOOK,
} from "../../../shared/protocol/index.ts";
import { callProcedure, ProcedureError } from "../requests/index.ts";
import {
  type AnySetting,
  AppState,
  installSettingSender,
  isPublicPage,
  registerUnsaved,
  type SendResult,
  type SettingChoice,
  settingPlace,
  takeCollectionSettings,
  takeSettings,
  unsavedSettings,
} from "../state/index.ts";

/** Counts the choices for collections that have gone out. */
let sentForCollections = 0;

/** What administrators choose for the collection whose page is open. */
async function postForCollection(name: AnySetting, value: SettingChoice): Promise<void> {
  const { group, key } = settingPlace(name);
  const setting = { sync: () => AppState.bookmarks.sync, scene: group as CollectionScene, key };
  const options = { sync: `collection ${name}`, takesEvents: true };
  const turn = ++sentForCollections;
  const { settings } =
    value === undefined
      ? await callProcedure("web_feed_remove_setting", setting, options)
      : await callProcedure("web_feed_setting", { ...setting, value: String(value) }, options);
  // Answers to different settings may overtake each other: an older one doesn't know of what was chosen since.
  if (turn === sentForCollections) takeCollectionSettings(settings);
}

function isOfCollection(name: AnySetting): boolean {
  return !Object.hasOwn(SETTINGS, name) || (isPublicPage() && SHARED_LOOK.some((shared) => shared === name));
}

async function post(name: AnySetting, value: SettingChoice): Promise<void> {
  if (isOfCollection(name)) await postForCollection(name, value);
  else await postForAccount(name as SettingName, value);
}

async function postForAccount(name: SettingName, value: SettingChoice): Promise<void> {
  const sync = () => AppState.bookmarks.sync;
  const options = { sync: name, takesEvents: true };
  if (value === undefined) {
    // Of an account's settings only the picture can be taken away.
    const setting = { sync, scene: "display", key: "background-image" } as const;
    await callProcedure("removeUnsplashBackground", setting, options);
    return;
  }
  const { savedBy }: Setting = SETTINGS[name];
  if (!savedBy) {
    await callProcedure(name as PlainSetting, { sync, value }, options);
    return;
  }
  const fields = { sync, scene: "display", key: name as DisplaySetting, value: String(value) } as const;
  const { settings, updateSync } = await callProcedure(savedBy, fields, options);
  // They are those of the answer's last event. Where the page isn't as far, or further, the events say what has changed.
  if (Number(updateSync?.at(-1)?.seq) === AppState.bookmarks.sync) await takeSettings(settings);
}

async function send(name: AnySetting, value: SettingChoice): Promise<SendResult> {
  try {
    await post(name, value);
    return "saved";
  } catch (error) {
    if (!(error instanceof ProcedureError)) return "dropped";
    return error.isFinal ? "refused" : "unreached";
  }
}

/** Has the page wait for choices that the server hasn't got, for as long as it lives. */
export function installSettingSaves(): void {
  installSettingSender(send);
  registerUnsaved(unsavedSettings, new AbortController().signal);
  AppState.bookmarks.setUnloading!(unsavedSettings.drop);
}
