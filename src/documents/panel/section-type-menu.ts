/**
 * The menu for choosing what to insert between two sections. Each document's panel has one, which the section controls
 * open.
 */
import { documentListStyles, documentSectionTypes } from "../../../shared/protocol/index.ts";
import { Menu, makeElement, makeGlyph } from "../../core/ui/index.ts";
import type { DocumentListStyle, DocumentSectionType } from "../model/index.ts";
import type { DocumentLabels } from "../store/index.ts";

export type ChooseSectionType = (index: number, type: DocumentSectionType, style?: DocumentListStyle) => void;

type Entry = Exclude<DocumentSectionType, "list"> | DocumentListStyle;

/** The icon of an entry. It is drawn as an SVG path, because some systems would show the characters in color. */
const SIGNS: Readonly<Record<Entry, readonly [sign: string, lines: string]>> = {
  paragraph: ["¶", "M13 4v16M17 4v16M19 4H9.5a4.5 4.5 0 0 0 0 9H13"],
  heading: ["H", "M4 12h8M4 18V6M12 18V6M17 12l3-2v8"],
  subheading: ["H₂", "M4 12h8M4 18V6M12 18V6M21 18h-4c0-4 4-3 4-6 0-1.5-2-2.5-4-1"],
  quote: ["❝", "M17 5H3M21 12H8M21 19H8M3 12v7"],
  bullet: ["•", "M3 5h.01M3 12h.01M3 19h.01M8 5h13M8 12h13M8 19h13"],
  numbered: ["1.", "M11 5h10M11 12h10M11 19h10M4 4h1v5M4 9h2M6.5 20H3.4c0-1 2.6-1.925 2.6-3.5a1.5 1.5 0 0 0-2.6-1.020"],
  checklist: ["☑", "M13 5h8M13 12h8M13 19h8M3 17l2 2 4-4M3 7l2 2 4-4"],
  bookmark: [
    "↗",
    "M17 3a2 2 0 0 1 2 2v15a1 1 0 0 1-1.496.868l-4.512-2.578a2 2 0 0 0-1.984 0l-4.512 2.578A1 1 0 0 1 5 20V5a2 2 0 0 1 2-2z",
  ],
};

const CLASS = "text-document-section-menu";

function makeSign(entry: Entry): HTMLElement {
  const [sign, lines] = SIGNS[entry];
  const element = makeElement("span", "text-document-section-sign", sign);
  element.ariaHidden = "true";
  element.append(makeGlyph(lines));
  return element;
}

export class SectionTypeMenu {
  /** Bookmarks are only offered if the document supports cards. */
  allowBookmark = false;
  onChoose: ChooseSectionType | undefined;
  readonly #labels: DocumentLabels;
  #menu: Menu | undefined;

  constructor(labels: DocumentLabels) {
    this.#labels = labels;
  }

  /** Opens at the button of a gap, for choosing what to insert there. */
  open(anchor: HTMLElement, index: number, keyboard = true): void {
    this.close();
    this.#menu = new Menu(anchor, {
      label: this.#labels.addSection,
      className: `app-status-menu ${CLASS}`,
      width: 260,
      anchorGap: 0,
      fill: (content, menu) => this.#fill(content, menu, index),
    });
    this.#menu.open({ keyboard });
  }

  close(refocus = false): void {
    this.#menu?.close(refocus);
    this.#menu = undefined;
  }

  isOpenAt(anchor: HTMLElement): boolean {
    return this.#menu?.isOpen === true && this.#menu.button === anchor;
  }

  /** Whether an element is inside the open menu */
  holds(element: Element): boolean {
    return element.closest(`.${CLASS}`) !== null;
  }

  #fill(content: HTMLElement, menu: Menu, index: number): void {
    const add = (entry: Entry, type: DocumentSectionType, style?: DocumentListStyle) =>
      content.append(
        menu.makeItem(this.#labels[entry], () => this.onChoose?.(index, type, style), { icon: makeSign(entry) }),
      );
    for (const type of documentSectionTypes) if (type !== "list") add(type, type);
    for (const style of documentListStyles) add(style, "list", style);
    if (this.allowBookmark) add("bookmark", "bookmark");
    // The overlay uses Escape, so Backspace closes the menu too.
    content.addEventListener("keydown", (event) => {
      if (event.key === "Backspace") menu.close(true);
    });
  }
}
