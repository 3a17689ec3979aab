/** The button for sharing in a collection's header */
import { reportCaughtError } from "../../core/error-reports/index.ts";
import { lang } from "../../core/texts/index.ts";
import { makeElement, makeGlyph } from "../../core/ui/index.ts";
import { SHARE_LINES } from "../../lists/index.ts";

/** Inserts the button before another one, replacing that of the previous collection. */
export function showShareButton(next: HTMLElement): void {
  document.querySelector("#webfeedShare")?.remove();
  const button = makeElement("button", "iconButton basic-tooltip captureFocus");
  button.type = "button";
  button.id = "webfeedShare";
  button.dataset["title"] = button.ariaLabel = lang("[[Share this Collection =shrcol]]");
  button.append(makeGlyph(SHARE_LINES));
  button.addEventListener("click", () => void openPopup().catch(reportCaughtError));
  next.before(button);
}

async function openPopup(): Promise<void> {
  const { ShareCollectionPopup } = await import("./share-popup.ts");
  ShareCollectionPopup.open();
}
