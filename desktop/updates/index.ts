/** Updates of the application */
export { maybePromptForAutomaticUpdates } from "./automatic-updates-question.ts";
export {
  applyUpdateSettings,
  checkForUpdates,
  clearAutoInstallCheckTimer,
  runStartupUpdateCheck,
  scheduleAutoInstallCheckAfterHiddenDelay,
  scheduleUpdateChecks,
} from "./update-checks.ts";
export { upgradeApp } from "./update-prompt.ts";
export { getUpdateController, getUpdateState } from "./update-state.ts";
