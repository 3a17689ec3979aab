/** Public collections: sharing them, their members and their settings */
export {
  collectionSettingProcedures,
  readCollectionSettings,
  saveCollectionSetting,
  settingsOf,
} from "./collection-settings.ts";
export { collectionProcedures } from "./collections.ts";
export { memberProcedures } from "./members.ts";
export { shareProcedures } from "./shares.ts";
export { splashProcedures } from "./splash.ts";
