/** The settings of accounts */
export { appDataProcedures } from "./app-data.ts";
export { emptyGroups, presetSetting, readSetting, readSettings, saveSetting, settingProcedures } from "./settings.ts";
