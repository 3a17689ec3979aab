/** Updates of the application, for the main process: its start calls the shell operations, its pages the requests. */
import { type ShellOperations, shellOperations } from "../shell-operations.ts";
import {
  clearAutoInstallCheckTimer,
  runStartupUpdateCheck,
  scheduleAutoInstallCheckAfterHiddenDelay,
  scheduleUpdateChecks,
} from "./update-checks.ts";

Object.assign(shellOperations, {
  scheduleUpdateChecks,
  runStartupUpdateCheck,
  scheduleAutoInstallCheckAfterHiddenDelay,
  clearAutoInstallCheckTimer,
} satisfies Partial<ShellOperations>);

export { maybePromptForAutomaticUpdates } from "./automatic-updates-question.ts";
export { applyUpdateSettings, checkForUpdates } from "./update-checks.ts";
export { upgradeApp } from "./update-prompt.ts";
export { getUpdateController, getUpdateState } from "./update-state.ts";
