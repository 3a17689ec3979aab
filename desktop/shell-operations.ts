/**
 * Operations of the update module that the rest of the main process calls. Until that module puts its own in here, they
 * do what an application without updates does.
 */
export interface ShellOperations {
  /** Starts the interval between periodic checks again, or stops it. */
  scheduleUpdateChecks(): void;
  runStartupUpdateCheck(): void;
  scheduleAutoInstallCheckAfterHiddenDelay(): void;
  clearAutoInstallCheckTimer(): void;
}

export const shellOperations: ShellOperations = {
  scheduleUpdateChecks: () => {},
  runStartupUpdateCheck: () => {},
  scheduleAutoInstallCheckAfterHiddenDelay: () => {},
  clearAutoInstallCheckTimer: () => {},
};
