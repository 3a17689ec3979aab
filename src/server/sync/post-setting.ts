/** The way of the account's settings to the server. When they go out, the saver in `server/state/` decides. */
import {
  type DisplaySetting,
  type PlainSetting,
  SETTINGS,
  type Setting,
  type SettingName,
} from "../../../shared/protocol/index.ts";
import { callProcedure, ProcedureError } from "../requests/index.ts";
import {
  AppState,
  installSettingSender,
  registerUnsaved,
  type SendResult,
  type SettingChoice,
  takeSettings,
  unsavedSettings,
} from "../state/index.ts";

/** An account's own settings. What the administrators of a public collection choose would go out here as well. */
async function post(name: SettingName, value: SettingChoice): Promise<void> {
  const sync = () => AppState.bookmarks.sync;
  const options = { sync: name, takesEvents: true };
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

async function send(name: SettingName, value: SettingChoice): Promise<SendResult> {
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
