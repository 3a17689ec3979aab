/** The copy button beside an address */
import { q } from "../../core/q/index.ts";
import { lang } from "../../core/texts/index.ts";
import { copyTextWithTooltip, makeElement, makeGlyph } from "../../core/ui/index.ts";

const SHEETS =
  "M10 8h10a2 2 0 0 1 2 2v10a2 2 0 0 1-2 2H10a2 2 0 0 1-2-2V10a2 2 0 0 1 2-2M4 16c-1.1 0-2-.9-2-2V4c0-1.1.9-2 2-2h10c1.1 0 2 .9 2 2";

/** Creates a button that copies the function's result. */
export function makeCopyButton(getText: () => string): HTMLButtonElement {
  const button = makeElement("button", "iconButton small basic-tooltip");
  button.type = "button";
  button.dataset["title"] = button.ariaLabel = lang("[[Copy URL =d6a309]]");
  button.append(makeGlyph(SHEETS));
  q(button).captureFocus();
  button.addEventListener("click", (event) => {
    event.preventDefault();
    void copyTextWithTooltip(getText(), event);
  });
  return button;
}
