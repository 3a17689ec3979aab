/** The page of the play order's menu for choosing which providers may follow. */
import { attachInlineScrollbar } from "../../../core/scroll/index.ts";
import { lang } from "../../../core/texts/index.ts";
import { makeElement } from "../../../core/ui/index.ts";
import type { ProviderChoice } from "../../types/index.ts";
import { makeOrderIcon } from "./control-icons.ts";
import { isKeyClick, makeBackButton, makeMenuLine } from "./menu-line.ts";
import type { MenuView } from "./menu-view.ts";
import { allows, allowsAll, toggleAllProviders, toggleProvider } from "./play-order.ts";

export interface ProviderViewOptions {
  /** The id of the frame. The id of the title starts with it. */
  id: string;
  choices: readonly ProviderChoice[];
  /**
   * Read anew on each click and refresh, so the view keeps no copy of the selection that could go
   * stale.
   */
  filter(): readonly string[];
  select(filter: readonly string[]): void;
  goBack(keyboard: boolean): void;
  onResize(): void;
}

/** Files and streams have no service with an icon. */
const STREAMS = ["directVideo", "hlsVideo", "dashVideo"];

/**
 * The stream kinds share one drawn icon, while other providers get the first letter of their
 * label. The icon is hidden from screen readers because the label in the line already names the
 * provider.
 */
function makeProviderIcon({ label, value }: ProviderChoice): Element {
  const icon = STREAMS.includes(value) ? makeOrderIcon("single") : makeElement("span", "", label.slice(0, 1));
  icon.ariaHidden = "true";
  icon.setAttribute("data-provider", value);
  return icon;
}

/**
 * Fills the body once. The checked states are missing until the caller runs `refresh`, which must
 * run again after each change of the filter, because the click handlers only call `select` and
 * don't redraw.
 */
export function buildProviderView(body: HTMLElement, options: ProviderViewOptions): MenuView {
  const { choices, filter, goBack, id, onResize, select } = options;
  const header = makeElement("header");
  header.role = "group";
  const title = makeElement("h3", "", lang("[[Players =mcprov1]]"));
  title.id = `${id}-title`;
  header.setAttribute("aria-labelledby", title.id);
  const back = makeBackButton(lang("[[Back =b99a26]]"), (event) => goBack(isKeyClick(event)));
  const search = makeElement("input", "textInputBox");
  search.type = "search";
  search.placeholder = search.ariaLabel = lang("[[Find player =mcprov3]]");
  header.append(back, title, search);

  const all = makeMenuLine("box", lang("[[All players =mcprov2]]"), () =>
    select(toggleAllProviders(filter(), choices)),
  );
  all.element.role = "menuitemcheckbox";
  all.element.disabled = !choices.length;

  const list = makeElement("div", "media-provider-list");
  const items = choices.map((choice) => {
    const { element } = makeMenuLine("box", choice.label, () =>
      select(toggleProvider(filter(), choices, choice.value)),
    );
    // Relies on the box being the first child of a menu line. Without a child there, this would
    // throw.
    element.firstElementChild!.replaceWith(makeProviderIcon(choice));
    element.role = "menuitemcheckbox";
    return { choice, element };
  });
  list.append(...items.map(({ element }) => element));
  body.append(header, all.element, list);
  const removeScrollbar = attachInlineScrollbar(list, "y");

  // Searching hides lines but leaves the filter alone. " Tube " becomes "tube" and matches the
  // label "YouTube"; an empty text matches every label. The line for all players disappears during
  // a search, since it would also toggle the providers that are hidden.
  search.addEventListener("input", () => {
    const text = search.value.trim().toLowerCase();
    all.element.hidden = text !== "";
    for (const { choice, element } of items) element.hidden = !choice.label.toLowerCase().includes(text);
    list.scrollTop = 0;
    onResize();
  });

  return {
    items: [back, search, all.element, ...items.map(({ element }) => element)],
    // A disabled line can't take the focus, so with no choices the search box gets it even after a
    // pointer click.
    firstFocus: (keyboard) => (keyboard || all.element.disabled ? search : all.element),
    refresh() {
      const isAll = allowsAll(filter(), choices);
      all.element.ariaChecked = String(isAll);
      all.draw(isAll ? "boxTicked" : "box");
      for (const { choice, element } of items) element.ariaChecked = String(allows(filter(), choice.value));
    },
    escape() {
      // Escape comes from the keyboard, so the focus is handled as for a key click on the back
      // button.
      goBack(true);
      return true;
    },
    removed: removeScrollbar,
  };
}
