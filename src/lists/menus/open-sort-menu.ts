/** The sort button's click: loads the menu when it is first needed, and waits for it. */
import { showHardMessage } from "../../core/notices/index.ts";
import { q } from "../../core/q/index.ts";
import { lang } from "../../core/texts/index.ts";

/** Opens the menu that sorts a folder, at its button. */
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
