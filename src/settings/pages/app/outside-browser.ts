/** The program that opens links outside the application */
import type { DesktopSettings } from "../../../../shared/desktop/index.ts";
import { lang } from "../../../core/texts/index.ts";
import { addButtonRow, makeElement } from "../../../core/ui/index.ts";

/** Adds the line. Returns the function that shows the program according to the settings. */
export function addOutsideBrowser(
  group: HTMLElement,
  choices: { useDefault(): unknown; choose(): unknown },
): (settings: DesktopSettings) => void {
  const { hint } = addButtonRow(
    group,
    { name: "[[Open in =apopen]]" },
    { label: "[[Default =d7db0c]]", press: () => choices.useDefault() },
    { label: "[[Choose … =apchoo]]", press: () => choices.choose() },
  );
  hint.className = "settingsStatus";
  hint.role = "status";
  const path = makeElement("span", "settingsStatus");
  path.id = "desktopBrowserPath";
  hint.after(path);
  return ({ browserMode, browserPath }) => {
    const isCustom = browserMode === "custom" && Boolean(browserPath);
    hint.textContent = lang(isCustom ? "[[The program you chose =apprgm]]" : "[[Your default browser =apbrow]]");
    path.textContent = isCustom ? browserPath : "";
  };
}
