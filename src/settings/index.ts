/** The settings: one panel over the manager page, whose pages and rows come from all features. */
export { endSettingsWith, loadSettingsScreen, prepareSettings } from "./feature.ts";
export { loadPrivacyDialog } from "./privacy/index.ts";
export { mountAppStatus } from "./status/index.ts";
