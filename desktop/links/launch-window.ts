/** Decides which of the two managers to show when the application is opened */
import { showMainWindow } from "../overlay/index.ts";
import { isWindowAvailable, state } from "../state.ts";
import { showWindowedMainWindow } from "../windows/index.ts";

/** Shows the manager that is opened when the application starts, at the relative path if given. */
export function showLaunchWindow(relativePath?: string): void {
  if (state.windowedLaunch || isWindowAvailable(state.windowedWindow)) showWindowedMainWindow(relativePath);
  else showMainWindow(relativePath);
  if (state.developerToolsLaunch) openDeveloperTools();
}

function openDeveloperTools(): void {
  const window = isWindowAvailable(state.windowedWindow) ? state.windowedWindow : state.mainWindow;
  if (!isWindowAvailable(window)) return;
  state.developerToolsLaunch = false;
  const page = window.webContents;
  const open = () => page.openDevTools({ mode: "right" });
  if (page.isLoadingMainFrame()) page.once("did-finish-load", open);
  else open();
}
