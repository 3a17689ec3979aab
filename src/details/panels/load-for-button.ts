/** For buttons whose panel is loaded with their first press. */
import { showHardMessage } from "../../core/notices/index.ts";
import { lang } from "../../core/texts/index.ts";
import { makeElement } from "../../core/ui/index.ts";

/** Loads something while a loader turns in the button. When that fails, people are told, and nothing is the answer. */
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
