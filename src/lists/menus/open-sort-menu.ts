/** Handles clicks on the sort button: loads the menu on first use and waits until it closes. */
import { showHardMessage } from "../../core/notices/index.ts";
import { q } from "../../core/q/index.ts";
import { lang } from "../../core/texts/index.ts";

/** Opens the menu for sorting a folder at the folder's button. */
export async function openSortMenu(button: HTMLElement): Promise<void> {
  q(button).buttonLoading();
  const menu = await import("./sort-menu.ts")
    .catch((error: unknown) => {
      console.error("The menu that sorts a folder could not be loaded.", error);
      showHardMessage(lang("[[The folder could not be sorted =lsto3c]]"));
    })
    .finally(() => q(button).buttonStopLoading());
  if (!menu) return;
  const { stackSortMenu } = menu;
  stackSortMenu.open(button);
  if ((await stackSortMenu.waitForClose()) && button.isConnected) q(button).smartFocus();
}
