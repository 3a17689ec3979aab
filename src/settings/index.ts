/**
 * The settings: a panel over the manager page, whose pages and rows come from all features
 *
 * - `screen/`: the panel, its list of pages, and navigation between them
 * - `pages/`: pages that belong to no other subsystem
 * - `privacy/`: the dialog about what may happen automatically
 * - `version-log/`: the changes in each release
 * - `status/`: the status button in the header
 */
export { endSettingsWith, loadSettingsScreen, prepareSettings } from "./feature.ts";
export { loadPrivacyDialog } from "./privacy/index.ts";
export { mountAppStatus } from "./status/index.ts";
