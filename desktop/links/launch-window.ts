/** Chooses between the two managers when the application is opened, by its icon, a second start or a link. */
import { showMainWindow } from "../overlay/index.ts";
import { isWindowAvailable, state } from "../state.ts";
import { showWindowedMainWindow } from "../windows/index.ts";

/** Shows the manager that opening the application means in this run, at the relative path if one is given. */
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
