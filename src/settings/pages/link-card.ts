/** A card that links outside the application: an icon, a name, a sentence, and an action */
import "./link-card.css";
import { lang } from "../../core/texts/index.ts";
import { makeElement, makeGlyph } from "../../core/ui/index.ts";

export interface LinkCardOptions {
  /** The path of its icon, for `makeGlyph` */
  readonly icon: string;
  /** Texts may be markers. */
  readonly name: string;
  readonly text: string;
  /** Describes the action if the address doesn't. */
  readonly action?: string;
  /** Without an address, the card only contains information. */
  readonly address?: string | undefined;
}

export interface LinkCard {
  readonly element: HTMLElement;
  readonly body: HTMLElement;
}

/** Creates a card. Its address opens outside the application. */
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
