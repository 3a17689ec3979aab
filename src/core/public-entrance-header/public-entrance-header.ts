/**
 * The header of pages for visitors without an account, with a home link and the language menu, as the element
 * `dovenix-public-entrance-header`. Attributes: "account-link" makes the home link lead to the accounts, within the
 * page unless "native-account-link" is set too; "reload-on-change" reloads the page after a change of language.
 */
import type { LanguageCode } from "../../../shared/language/index.ts";
import logo from "../../assets/logo.svg";
import { forward, reloadPage } from "../routing/index.ts";
import { currentLanguage, lang, setLanguage } from "../texts/index.ts";
import { Menu } from "../ui/index.ts";
import germanFlag from "./flags/de.svg";
import englishFlag from "./flags/en.svg";
import spanishFlag from "./flags/es.svg";
import frenchFlag from "./flags/fr.svg";
import styles from "./header.css?inline";

const TAG = "dovenix-public-entrance-header";

/** In the order of the menu */
const OPTIONS: readonly { code: LanguageCode; name: string; label: string; flag: string }[] = [
  { code: "en", name: "[[English =d6a31c]]", label: "En", flag: englishFlag },
  { code: "de", name: "[[German =d6a31d]]", label: "De", flag: germanFlag },
  { code: "fr", name: "[[French =d6a31e]]", label: "Fr", flag: frenchFlag },
  { code: "es", name: "[[Spanish =d6a31f]]", label: "Es", flag: spanishFlag },
];

/**
 * Evaluated once, when the module loads, so it holds no translated text; `#draw` adds that later.
 * `data-lang` links an option to its code for both `#draw` and the click listener.
 */
const MARKUP = `
<a class="logo-link"><img class="logo" src="${logo}">Dovenix</a>
<button type="button" class="language-select" aria-controls="language-options">
  <svg viewBox="0 0 24 24" aria-hidden="true"><path d="m5 8 6 6M4 14l6-6 2-3M2 5h12M7 2h1M22 22l-5-10-5 10M14 18h6" /></svg>
  <span></span>
</button>
<div class="language-select-options" id="language-options" role="menu"><div class="language-options">${OPTIONS.map(
  ({ code, flag, label }) =>
    `<a class="language-option" href="#" role="menuitem" data-lang="${code}"><img src="${flag}" alt=""><span class="value">${label}</span></a>`,
).join("")}</div></div>`;

export class PublicEntranceHeader extends HTMLElement {
  readonly #shadow = this.attachShadow({ mode: "open" });
  #menu: Menu | undefined;

  /**
   * Runs at every insertion into a document. The shadow tree survives a removal, so it is built
   * once, but drawn each time in case the language has changed in between.
   */
  connectedCallback(): void {
    if (!this.#shadow.firstChild) this.#build();
    this.#draw();
  }

  disconnectedCallback(): void {
    this.#menu?.close();
  }

  #build(): void {
    this.#shadow.innerHTML = `<style>${styles}</style>${MARKUP}`;
    // "a" finds the home link because it precedes the options in the markup. `#draw` relies on the
    // same order.
    this.#part("a").addEventListener("click", (event) => this.#goHome(event as MouseEvent));
    const frame = this.#part("#language-options");
    this.#menu = new Menu(this.#part("button"), {
      frame,
      endHorizontal: true,
      // The options are already in the markup, so opening and closing just switch a class.
      fill: () => frame.classList.add("open"),
      onClose: () => frame.classList.remove("open"),
    }).bind();
    // One listener serves all options. A click can hit the flag or the label, so `closest` looks
    // up the link around it; between options it finds none and nothing is chosen. Without
    // `preventDefault`, the browser would follow `href="#"`.
    this.#part(".language-options").addEventListener("click", (event) => {
      event.preventDefault();
      event.stopPropagation();
      const option = (event.target as Element).closest<HTMLElement>("a");
      if (option) void this.#choose(option.dataset["lang"]);
    });
  }

  /** Updates the texts to the current language. */
  #draw(): void {
    const label = lang("[[Language =ymz9ji]]");
    this.#part<HTMLAnchorElement>("a").href = this.hasAttribute("account-link") ? "/accounts" : "/";
    this.#part<HTMLImageElement>(".logo").alt = lang("[[Dovenix logo =bixm8p]]");
    Object.assign(this.#part("button"), { ariaLabel: label, title: label });
    this.#part("#language-options").ariaLabel = label;
    this.#part("button span").textContent = label;
    for (const { code, name } of OPTIONS) {
      const option = this.#part(`[data-lang="${code}"]`);
      const isActive = code === currentLanguage();
      option.title = lang(name);
      option.classList.toggle("active", isActive);
      option.ariaCurrent = isActive ? "true" : null;
    }
  }

  /**
   * Returning early leaves the click to the browser, which follows the `href` set by `#draw`. So
   * Ctrl+click on an account link keeps its usual effect, while a plain left click is routed
   * within the page.
   */
  #goHome(event: MouseEvent): void {
    const { altKey, button, ctrlKey, metaKey, shiftKey } = event;
    const staysInPage = this.hasAttribute("account-link") && !this.hasAttribute("native-account-link");
    if (!staysInPage || button !== 0 || altKey || ctrlKey || metaKey || shiftKey) return;
    event.preventDefault();
    forward("/accounts");
  }

  /**
   * Waits for `setLanguage`, since `#draw` reads the current language again. With
   * "reload-on-change" neither the redrawing nor the event happens. The event doesn't bubble, so
   * listeners belong on this element itself.
   */
  async #choose(language: string | undefined): Promise<void> {
    await setLanguage({ language, modified: Date.now() }, { applyDom: true });
    if (this.hasAttribute("reload-on-change")) {
      reloadPage();
      return;
    }
    this.#draw();
    // For texts of the page without a marker
    this.dispatchEvent(new Event("change"));
  }

  /**
   * Returns the first match. The `!` and `Kind` aren't checked at runtime, so a selector must fit
   * the markup, and `#build` must have run.
   */
  #part<Kind extends HTMLElement>(selector: string): Kind {
    return this.#shadow.querySelector<Kind>(selector)!;
  }
}

/** Registers the element. */
export function definePublicEntranceHeader(): void {
  // `define` throws for a name that is already registered, so repeated calls need this check.
  if (!customElements.get(TAG)) customElements.define(TAG, PublicEntranceHeader);
}
