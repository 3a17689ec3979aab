/** The elements of the menu: the number of selected items, and a button for each action */
import { q } from "../../core/q/index.ts";
import { currentLanguage, lang } from "../../core/texts/index.ts";
import { fill, makeElement, makeGlyph } from "../../core/ui/index.ts";

const CROSS = "M18 6 6 18M6 6l12 12";
const ICONS = {
  move: "M2 9V5a2 2 0 0 1 2-2h3.900a2 2 0 0 1 1.690.900l.810 1.200a2 2 0 0 0 1.670.900H20a2 2 0 0 1 2 2v10a2 2 0 0 1-2 2H4a2 2 0 0 1-2-2v-1M2 13h10M9 16l3-3-3-3",
  copy: "M10 8h10a2 2 0 0 1 2 2v10a2 2 0 0 1-2 2H10a2 2 0 0 1-2-2V10a2 2 0 0 1 2-2M4 16c-1.100 0-2-.900-2-2V4c0-1.100.900-2 2-2h10c1.100 0 2 .900 2 2",
  delete: "M10 11v6M14 11v6M19 6v14a2 2 0 0 1-2 2H7a2 2 0 0 1-2-2V6M3 6h18M8 6V4a2 2 0 0 1 2-2h4a2 2 0 0 1 2 2v2",
  clear: CROSS,
} as const;

type Placing = "move" | "copy";

export interface SelectionBarActions {
  showItems(): void;
  move(event: MouseEvent): void;
  copy(event: MouseEvent): void;
  delete(): void;
  clear(): void;
}

export interface SelectionBar {
  element: HTMLElement;
  /** The button with the number of selected items, which opens their list */
  count: HTMLButtonElement;
  showCount(count: number): void;
  /**
   * Highlights the button whose action is choosing a position, which then cancels it. The text is for screen readers.
   */
  showPlacement(placing: Placing | undefined, words?: string): void;
  /** Tells screen readers that the items have been moved or copied. */
  announcePlaced(placed: Placing): void;
}

/** Creates the elements. Readers can only view and clear the selection. */
export function makeSelectionBar(mayEdit: boolean, actions: SelectionBarActions): SelectionBar {
  const element = makeElement("div", "floating");
  element.id = "multiSelect";
  const count = makeElement("button", "multiSelectAmount captureFocus reset-kbd");
  count.type = "button";
  count.setAttribute("aria-controls", "selectedItemsPanel");
  count.ariaExpanded = "false";
  count.addEventListener("click", ({ detail }) => detail === 2 || actions.showItems());
  const status = makeElement("div");
  status.role = "status";
  status.append(count);
  const held = makeElement("div", "multiSelectHeld");
  held.role = "status";

  const options = makeElement("div", "multiSelectOptions");
  const links = {
    move: makeLink("Move", "move", (event) => actions.move(event)),
    copy: makeLink("Copy", "copy", (event) => actions.copy(event)),
  };
  const remove = makeLink("Delete", "delete", () => actions.delete());
  const clear = makeLink("Unselect", "clear", () => actions.clear());
  for (const link of Object.values(links)) {
    const icon = makeElement("span", "down multiSelectActionIcon multiSelectActionIcon-clear");
    icon.ariaHidden = "true";
    icon.append(makeGlyph(CROSS));
    link.append(icon);
  }
  label(remove, lang("[[Delete =bc9211]]"));
  label(clear, lang("[[Clear =d6a20f]]"));
  options.append(...(mayEdit ? [links.move, links.copy, remove] : []), clear);
  element.append(status, held, options);
  for (const control of element.querySelectorAll<HTMLElement>("a, button")) q(control).captureFocus();

  const showPlacement = (placing: Placing | undefined, words = "") => {
    held.textContent = placing
      ? `${words}. ${lang("[[Go to the new place with the arrow keys, and press Enter. =qshow1]]")}`
      : "";
    for (const [name, link] of Object.entries(links)) link.classList.toggle("actioning", name === placing);
    label(links.move, lang(placing === "move" ? "[[Stop moving =qsmov2]]" : "[[Move =d6a090]]"));
    label(links.copy, lang(placing === "copy" ? "[[Stop copying =qscop2]]" : "[[Copy =d6a092]]"));
  };
  showPlacement(undefined);
  return {
    element,
    count,
    showPlacement,
    announcePlaced(placed) {
      held.textContent = lang(placed === "move" ? "[[Moved =qsmov3]]" : "[[Copied =d6a30a]]");
    },
    showCount(selected) {
      const text = lang(selected === 1 ? "[[1 selected =qscnt1]]" : "[[{count} selected =qscnt2]]");
      count.textContent = fill(text, { count: selected.toLocaleString(currentLanguage()) });
    },
  };
}

function makeLink(name: string, icon: keyof typeof ICONS, onClick: (event: MouseEvent) => void): HTMLAnchorElement {
  const link = makeElement("a", `iconButton basic-tooltip tooltip-above captureFocus norouter multiSelect${name}`);
  link.href = "#";
  link.role = "button";
  const picture = makeElement("span", `default multiSelectActionIcon multiSelectActionIcon-${icon}`);
  picture.ariaHidden = "true";
  picture.append(makeGlyph(ICONS[icon]));
  link.append(picture);
  link.addEventListener("click", (event) => {
    event.preventDefault();
    // The second click of a double click would end what the first one has started.
    if (event.detail !== 2) onClick(event);
  });
  return link;
}

function label(link: HTMLElement, text: string): void {
  link.dataset["title"] = text;
  link.ariaLabel = text;
}
