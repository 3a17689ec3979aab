/** What others may use of `local-server/settings/`. */
export { appDataProcedures } from "./app-data.ts";
export { emptyGroups, presetSetting, readSetting, readSettings, settingProcedures } from "./settings.ts";
