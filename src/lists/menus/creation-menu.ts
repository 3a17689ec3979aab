/** The button behind the field for new items, and its menu: what else can be made in a folder. */
import "./creation-menu.css";
import { reportClientError } from "../../core/error-reports/index.ts";
import { showHardMessage } from "../../core/notices/index.ts";
import { q } from "../../core/q/index.ts";
import { lang } from "../../core/texts/index.ts";
import { anchorTo } from "../../core/ui/index.ts";
import { isPublicPage } from "../../server/state/index.ts";
import { listHooks } from "../list-hooks.ts";
import { panelStrip } from "../panels/panels.ts";
import { watchLoneKey } from "./lone-key.ts";

/** Opens the menu from the field: further down than the last row, so to speak. */
const TRIGGER = "ArrowDown";

const BACKWARDS: ReadonlySet<string> = new Set(["ArrowUp", "ArrowLeft"]);
const FORWARDS: ReadonlySet<string> = new Set(["ArrowDown", "ArrowRight", "Tab"]);

const DOCUMENT = `<svg class="glyph" viewBox="0 0 24 24" aria-hidden="true"><path d="M6 22a2 2 0 0 1-2-2V4a2 2 0 0 1 2-2h8a2.400 2.400 0 0 1 1.704.706l3.588 3.588A2.400 2.400 0 0 1 20 8v12a2 2 0 0 1-2 2z"/><path d="M14 2v5a1 1 0 0 0 1 1h5M10 9H8M16 13H8M16 17H8"/></svg>`;

let frames = 0;

/** Adds the button to a field for new items, where documents can be made. It goes when the field does. */
export function installCreationMenu(input: HTMLInputElement): void {
  const isThere = input.nextElementSibling?.matches(".creationMenuButton");
  if (!listHooks.createTextDocument || isPublicPage() || !input.isConnected || isThere) return;
  new CreationMenu(input);
}

class CreationMenu {
  readonly #input: HTMLInputElement;
  readonly #button = document.createElement("button");
  /** While the menu is open. */
  #frame: HTMLElement | undefined;
  #closed = new AbortController();

  constructor(input: HTMLInputElement) {
    const button = this.#button;
    this.#input = input;
    input.classList.add("has-creation-menu");
    button.type = "button";
    button.className = "iconButton basic-tooltip small creationMenuButton";
    button.tabIndex = -1;
    button.ariaLabel = button.dataset["title"] = lang("[[More to add =lstm5e]]");
    button.ariaHasPopup = "menu";
    button.ariaExpanded = "false";
    button.innerHTML = DOCUMENT;
    input.after(button);

    // The field keeps the focus, also from those who end it with a press elsewhere.
    button.addEventListener("mousedown", (event) => {
      event.preventDefault();
      event.stopPropagation();
    });
    button.addEventListener("keydown", (event) => event.stopPropagation());
    button.addEventListener("click", (event) => {
      event.stopPropagation();
      if (this.#frame) this.#close(true);
      else this.#open();
    });
    const stopWatching = watchLoneKey(input, TRIGGER, () => this.#open({ keyboard: true }));

    const end = () => {
      places.disconnect();
      stopWatching();
      this.#close();
      button.remove();
      input.classList.remove("has-creation-menu");
      document.body.removeEventListener("unload", end);
    };
    const places = new MutationObserver(() => input.isConnected || end());
    for (const place of [input.parentElement!, panelStrip()]) places.observe(place, { childList: true });
    document.body.addEventListener("unload", end);
  }

  #open({ keyboard = false } = {}): void {
    const button = this.#button;
    const input = this.#input;
    if (button.disabled || !input.isConnected) return;
    if (!this.#frame) this.#show();
    input.creationMenuFocus = true;
    q(this.#items()[0]!).smartFocus({ keyboard });
    input.creationMenuFocus = false;
  }

  #show(): void {
    const button = this.#button;
    const frame = document.createElement("div");
    this.#frame = frame;
    frame.id = `creationMenu${++frames}`;
    frame.className = "floating menu creationMenu";
    frame.role = "menu";
    frame.ariaLabel = button.ariaLabel;
    frame.popover = "manual";
    const item = document.createElement("button");
    item.type = "button";
    item.role = "menuitem";
    item.innerHTML = DOCUMENT;
    item.append(lang("[[Document =tedoc1]]"));
    frame.append(item);
    anchorTo(button, frame);
    document.body.append(frame);
    frame.showPopover();
    button.ariaExpanded = "true";
    button.setAttribute("aria-controls", frame.id);

    this.#closed = new AbortController();
    const { signal } = this.#closed;
    item.addEventListener("click", () => void this.#createDocument(), { signal });
    frame.addEventListener("keydown", (event) => this.#followKey(event), { signal });
    document.addEventListener(
      "pointerdown",
      ({ target }) => {
        if (![frame, button].some((part) => part.contains(target as Node))) this.#close();
      },
      { signal, capture: true },
    );
    window.addEventListener("blur", () => this.#close(true), { signal });
    document.addEventListener("visibilitychange", () => document.hidden && this.#close(true), { signal });
  }

  #items(): HTMLElement[] {
    return [...this.#frame!.querySelectorAll<HTMLElement>("[role='menuitem']:not(:disabled, [hidden])")];
  }

  #followKey(event: KeyboardEvent): void {
    const { altKey, ctrlKey, key, metaKey, shiftKey } = event;
    event.stopPropagation();
    if (key === "Escape") {
      event.preventDefault();
      this.#close(true);
      return;
    }
    const isBackwards = BACKWARDS.has(key) || (key === "Tab" && shiftKey);
    const moves = isBackwards || FORWARDS.has(key) || key === "Home" || key === "End";
    if (altKey || ctrlKey || metaKey || !moves) return;
    event.preventDefault();
    const items = this.#items();
    const place = items.indexOf(document.activeElement as HTMLElement);
    const next = { Home: 0, End: -1 }[key] ?? (isBackwards ? Math.max(place, 0) - 1 : (place + 1) % items.length);
    const item = items.at(next);
    if (item) q(item).smartFocus({ keyboard: true });
  }

  async #createDocument(): Promise<void> {
    this.#close();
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

  #close(restoreFocus = false): void {
    if (!this.#frame) return;
    this.#closed.abort();
    this.#frame.remove();
    this.#frame = undefined;
    this.#button.ariaExpanded = "false";
    this.#button.removeAttribute("aria-controls");
    if (restoreFocus && this.#input.isConnected) q(this.#input).smartFocus();
  }
}
