/**
 * The settings: one panel over the manager page, whose pages and rows come from all features. `screen/`: the panel, its list of pages and
 * the way between them; `pages/`: those that belong to no other subsystem; `privacy/`: the dialog about what may happen on its own;
 * `version-log/`: what releases have brought; `status/`: the button of the header that says how things stand.
 */
export { endSettingsWith, loadSettingsScreen, prepareSettings } from "./feature.ts";
export { loadPrivacyDialog } from "./privacy/index.ts";
export { mountAppStatus } from "./status/index.ts";
