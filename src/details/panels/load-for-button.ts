/** For buttons whose panel is loaded when they are first clicked */
import { showHardMessage } from "../../core/notices/index.ts";
import { lang } from "../../core/texts/index.ts";
import { makeElement } from "../../core/ui/index.ts";

/** Loads something while the button shows a loader. If that fails, shows an error and resolves with undefined. */
export async function loadForButton<Loaded>(
  button: HTMLElement,
  load: () => Promise<Loaded>,
): Promise<Loaded | undefined> {
  const loader = makeElement("span", "loader");
  button.append(loader);
  button.ariaBusy = "true";
  try {
    return await load();
  } catch (error) {
    console.error("A panel could not be loaded.", error);
    showHardMessage(lang("[[This could not be opened. Please try again. =dtpnlf]]"));
    return undefined;
  } finally {
    loader.remove();
    button.ariaBusy = null;
  }
}
