/** What others may use of `local-server/settings/`. */
export { appDataProcedures } from "./app-data.ts";
export { emptyGroups, presetSetting, readSetting, readSettings, saveSetting, settingProcedures } from "./settings.ts";
