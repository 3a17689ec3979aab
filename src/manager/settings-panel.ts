/** The settings button: loads the settings when they are first needed, and opens or closes them. */
import { createReadGuard } from "../server/requests/index.ts";
import { AppState } from "../server/state/index.ts";
import { managerHooks, type SettingsScreen } from "./manager-hooks.ts";

let screen: SettingsScreen | undefined;
let isLoading = false;

/** Opens the settings, or closes them if they are open. With a page, opens this page. */
export async function openSettingsPanel({
  byKeyboard = false,
  page,
}: {
  byKeyboard?: boolean;
  page?: string;
} = {}): Promise<void> {
  const { loadSettingsScreen } = managerHooks;
  const state = AppState.bookmarks;
  if (isLoading || !loadSettingsScreen) return;
  if (state.settingsOpen && !page) {
    await screen?.leave(byKeyboard);
    return;
  }
  const button = document.querySelector<HTMLElement>("#settings")!;
  const guard = createReadGuard();
  isLoading = true;
  button.classList.add("loading");
  try {
    screen = await guard.waitView(loadSettingsScreen());
    await guard.waitView(screen.load({ isCurrent: () => guard.isCurrent() }));
  } finally {
    isLoading = false;
    button.classList.remove("loading");
  }
  if (!state.settingsOpen) screen.open(byKeyboard);
  const { pageControl } = state;
  const wanted = page ?? (pageControl?.openSettingsSecurity ? "security" : pageControl?.openDataMenu && "import");
  if (pageControl) pageControl.openSettingsSecurity = pageControl.openDataMenu = false;
  if (wanted) await screen.openPage(wanted);
}
