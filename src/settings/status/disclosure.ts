/** A heading in the popover that shows and hides the details below it */
import { makeElement, makeGlyph } from "../../core/ui/index.ts";

export interface Disclosure {
  section: HTMLElement;
  button: HTMLButtonElement;
  details: HTMLElement;
}

const CHEVRON = "m6 9 6 6 6-6";

/** Creates a disclosure whose details are hidden. `toggled` is called after every click. */
export function makeDisclosure(name: string, toggled: (isOpen: boolean) => void): Disclosure {
  const section = makeElement("section", name);
  const heading = makeElement("h3");
  const button = makeElement("button", "captureFocus");
  button.type = "button";
  button.append(makeGlyph(CHEVRON));
  const details = makeElement("div");
  details.id = `${name}-details`;
  button.setAttribute("aria-controls", details.id);
  heading.append(button);
  section.append(heading, details);
  const disclosure = { section, button, details };
  showDetails(disclosure, false);
  button.addEventListener("click", () => {
    const isOpen = Boolean(details.hidden);
    showDetails(disclosure, isOpen);
    toggled(isOpen);
  });
  return disclosure;
}

export function showDetails({ button, details }: Disclosure, isOpen: boolean): void {
  button.ariaExpanded = String(isOpen);
  details.hidden = !isOpen;
}
