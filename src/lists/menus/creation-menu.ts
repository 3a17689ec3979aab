/** The button next to the field for new items, and its menu with other things that can be created in a folder */
import "./creation-menu.css";
import { reportClientError } from "../../core/error-reports/index.ts";
import { showHardMessage } from "../../core/notices/index.ts";
import { lang } from "../../core/texts/index.ts";
import { Menu, type MenuOpening } from "../../core/ui/index.ts";
import { isPublicPage } from "../../server/state/index.ts";
import { listHooks } from "../list-hooks.ts";
import { panelStrip } from "../panels/panels.ts";
import { isPlacingSelection } from "../selection/selection-actions.ts";
import { watchLoneKey } from "./lone-key.ts";

/** Opens the menu from the field, which is the last place in the list: going down from there leads into the menu. */
const TRIGGER = "ArrowDown";

const DOCUMENT = `<svg class="glyph" viewBox="0 0 24 24" aria-hidden="true"><path d="M6 22a2 2 0 0 1-2-2V4a2 2 0 0 1 2-2h8a2.400 2.400 0 0 1 1.704.706l3.588 3.588A2.400 2.400 0 0 1 20 8v12a2 2 0 0 1-2 2z"/><path d="M14 2v5a1 1 0 0 0 1 1h5M10 9H8M16 13H8M16 17H8"/></svg>`;

/** Adds the button to a field for new items if documents can be created there. The button is removed with the field. */
export function installCreationMenu(input: HTMLInputElement): void {
  const hasMenu = input.nextElementSibling?.matches(".creationMenuButton");
  if (!listHooks.createTextDocument || isPublicPage() || !input.isConnected || hasMenu) return;
  new CreationMenu(input);
}

class CreationMenu {
  readonly #input: HTMLInputElement;
  readonly #button = document.createElement("button");
  readonly #menu: Menu;

  constructor(input: HTMLInputElement) {
    const button = this.#button;
    const label = lang("[[More to add =lstm5e]]");
    this.#input = input;
    input.classList.add("has-creation-menu");
    button.type = "button";
    button.className = "iconButton basic-tooltip small creationMenuButton";
    button.tabIndex = -1;
    button.ariaLabel = button.dataset["title"] = label;
    // Without this, clicking the button would save the typed text as a new folder.
    button.dataset["keepsFocus"] = "";
    button.ariaHasPopup = "menu";
    button.ariaExpanded = "false";
    button.innerHTML = DOCUMENT;
    input.after(button);
    this.#menu = new Menu(button, {
      label,
      className: "creationMenu",
      anchorGap: 0,
      returnTo: input,
      fill: (content, menu) => {
        const icon = button.firstElementChild!.cloneNode(true) as Element;
        const create = () => void this.#createDocument();
        content.append(menu.makeItem(lang("[[Document =tedoc1]]"), create, { icon, returnFocus: false }));
      },
    });

    button.addEventListener("mousedown", (event) => {
      event.preventDefault();
      event.stopPropagation();
    });
    button.addEventListener("keydown", (event) => event.stopPropagation());
    button.addEventListener("click", (event) => {
      event.stopPropagation();
      if (this.#menu.isOpen && event.detail !== 2) this.#menu.close(true);
      else this.#open();
    });
    const stopWatching = watchLoneKey(input, TRIGGER, () => {
      if (!isPlacingSelection()) this.#open({ keyboard: true });
    });

    const end = () => {
      places.disconnect();
      stopWatching();
      this.#menu.close();
      button.remove();
      input.classList.remove("has-creation-menu");
      document.body.removeEventListener("unload", end);
    };
    const places = new MutationObserver(() => input.isConnected || end());
    for (const place of [input.parentElement!, panelStrip()]) places.observe(place, { childList: true });
    document.body.addEventListener("unload", end);
  }

  #open(opening: MenuOpening = {}): void {
    const input = this.#input;
    if (this.#button.disabled || !input.isConnected) return;
    input.creationMenuFocus = true;
    this.#menu.open(opening);
    input.creationMenuFocus = false;
  }

  async #createDocument(): Promise<void> {
    this.#button.disabled = true;
    try {
      if (this.#input.isConnected) await listHooks.createTextDocument!(this.#input);
    } catch (error) {
      void reportClientError({ kind: "document_create", error });
      showHardMessage(lang("[[The document could not be created. Please try again. =lstn6f]]"));
    } finally {
      this.#button.disabled = false;
    }
  }
}
