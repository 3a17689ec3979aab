/** A card that leads out of the application: an icon, a name, a sentence, and what a press does. */
import "./link-card.css";
import { lang } from "../../core/texts/index.ts";
import { makeElement, makeGlyph } from "../../core/ui/index.ts";

export interface LinkCardOptions {
  /** The lines of its icon, as `makeGlyph` takes them. */
  readonly icon: string;
  /** Texts may be markers. */
  readonly name: string;
  readonly text: string;
  /** What a press does, where the address alone doesn't say it. */
  readonly action?: string;
  /** Without one the card only tells. */
  readonly address?: string | undefined;
}

export interface LinkCard {
  readonly element: HTMLElement;
  readonly body: HTMLElement;
}

/** Makes a card. Its address opens outside. */
export function makeLinkCard({ action, address, icon, name, text }: LinkCardOptions): LinkCard {
  const element = address ? makeElement("a", "linkCard captureFocus") : makeElement("div", "linkCard");
  if (element instanceof HTMLAnchorElement && address) {
    element.href = address;
    element.target = "_blank";
    element.rel = "noopener";
  }
  const graphic = makeElement("span", "linkCardIcon");
  graphic.append(makeGlyph(icon));
  const body = makeElement("span", "linkCardBody");
  body.append(makeElement("strong", "headline", lang(name)), makeElement("span", "description", lang(text)));
  if (address && action) body.append(makeElement("span", "linkCardAction", lang(action)));
  element.append(graphic, body);
  return { element, body };
}
