/** The sort button's click: loads the menu when it is first needed, and waits for it. */
import { q } from "../../core/q/index.ts";

/** Opens the menu that sorts a folder, at its button. */
export async function openSortMenu(button: HTMLElement): Promise<void> {
  q(button).buttonLoading();
  const { stackSortMenu } = await import("./sort-menu.ts").finally(() => q(button).buttonStopLoading());
  stackSortMenu.open(button);
  if ((await stackSortMenu.waitForClose()) && button.isConnected) q(button).smartFocus();
}
