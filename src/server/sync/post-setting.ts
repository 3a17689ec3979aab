/** Sends settings to the server. The saver in `server/state/` decides when. */
import {
  type CollectionScene,
  type CollectionSettings,
  type DisplaySetting,
  type PlainSetting,
  SETTINGS,
  type Setting,
  type SettingName,
  SHARED_LOOK,
  type ThemeSource,
} from "../../../shared/protocol/index.ts";
import { callProcedure, ProcedureError } from "../requests/index.ts";
import {
  type AnySetting,
  AppState,
  applyCollectionSettings,
  applySettings,
  installSettingSender,
  isPublicPage,
  registerUnsaved,
  type SendResult,
  type SettingChoice,
  settingPlace,
  settingValue,
  themeSystemEnabled,
  unsavedSettings,
} from "../state/index.ts";

const sync = () => AppState.bookmarks.sync;

/** Counts the choices for collections that were sent. */
let sentForCollections = 0;

/** Sends a setting of the collection whose page is open. */
async function postForCollection(name: AnySetting, value: SettingChoice): Promise<void> {
  const { group, key } = settingPlace(name);
  const setting = { sync, scene: group as CollectionScene, key };
  const options = { sync: `collection ${name}`, appliesEvents: true };
  await handleAnswer(
    value === undefined
      ? callProcedure("web_feed_remove_setting", setting, options)
      : callProcedure("web_feed_setting", { ...setting, value: String(value) }, options),
  );
}

async function handleAnswer(answer: Promise<{ settings: CollectionSettings }>): Promise<void> {
  const turn = ++sentForCollections;
  const { settings } = await answer;
  // Answers to different settings may overtake each other, and an older one doesn't include later choices.
  if (turn === sentForCollections) applyCollectionSettings(settings);
}

type Choices = ReadonlyMap<AnySetting, SettingChoice>;

/** Combines all calls of the same moment into one request. */
function together(
  post: (choices: Choices) => Promise<void>,
): (name: AnySetting, value: SettingChoice) => Promise<void> {
  let gathered: Map<AnySetting, SettingChoice> | undefined;
  let posted: Promise<void>;
  return (name, value) => {
    if (!gathered) {
      const choices = new Map<AnySetting, SettingChoice>();
      gathered = choices;
      posted = Promise.resolve().then(() => {
        gathered = undefined;
        return post(choices);
      });
    }
    gathered.set(name, value);
    return posted;
  };
}

/** The source of a theme consists of two settings. */
const SELECTION: ReadonlySet<AnySetting> = new Set(["selectedThemeSource", "selectedThemeId"]);

function selection() {
  return {
    theme_source: (settingValue("selectedThemeSource") ?? "customized") as ThemeSource,
    theme_id: String(settingValue("selectedThemeId") ?? ""),
  };
}

const postSelection = together(async () => {
  const fields = { sync, theme_system_enabled: themeSystemEnabled(), ...selection() };
  await callProcedure("theme_selection_save", fields, { sync: "themeSelection", appliesEvents: true });
});

/** The whole look of a collection is sent at once, so that visitors never see half of it. */
const postLook = together(async (choices) => {
  const [[name, value] = []] = choices;
  if (choices.size === 1 && name) return postForCollection(name, value);
  const look = [...choices].filter(([each]) => !SELECTION.has(each));
  const fields = {
    sync,
    theme_system_enabled: themeSystemEnabled(),
    display_set: JSON.stringify(Object.fromEntries(look.filter(([, each]) => each !== undefined))),
    display_delete: JSON.stringify(look.flatMap(([each, chosen]) => (chosen === undefined ? [each] : []))),
    ...(look.length < choices.size ? selection() : { theme_source: "", theme_id: "" }),
  };
  await handleAnswer(callProcedure("web_feed_theme_apply", fields, { sync: "publicTheme", appliesEvents: true }));
});

function isOfLook(name: AnySetting): boolean {
  return SELECTION.has(name) || SHARED_LOOK.some((shared) => shared === name);
}

async function post(name: AnySetting, value: SettingChoice): Promise<void> {
  if (!Object.hasOwn(SETTINGS, name)) await postForCollection(name, value);
  else if (isPublicPage() && isOfLook(name)) {
    // Pictures are sent separately.
    await (name === "background-image" ? postForCollection : postLook)(name, value);
  } else if (SELECTION.has(name)) await postSelection(name, value);
  else await postForAccount(name as SettingName, value);
}

async function postForAccount(name: SettingName, value: SettingChoice): Promise<void> {
  const options = { sync: name, appliesEvents: true };
  if (value === undefined) {
    // Of an account's settings, only the picture can be reset.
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
  // These are the settings after the last event of the answer. If the page isn't at that event, its events will bring
  // the changes.
  if (Number(updateSync?.at(-1)?.seq) === AppState.bookmarks.sync) await applySettings(settings);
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

/** Makes the page wait for unsaved settings before it closes. */
export function installSettingSaves(): void {
  installSettingSender(send);
  registerUnsaved(unsavedSettings, new AbortController().signal);
  AppState.bookmarks.setUnloading!(unsavedSettings.drop);
}
