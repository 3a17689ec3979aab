/**
 * The settings: a panel over the right edge of the manager page with a list of pages, which an open page replaces.
 * There is one instance per document; its elements are rebuilt for each visit of the manager page. All animations
 * depend only on classes of the body, so after several quick steps, the last one counts.
 */
import "./settings-screen.css";
import { reportCaughtError } from "../../core/error-reports/index.ts";
import { q } from "../../core/q/index.ts";
import { translateHtml } from "../../core/texts/index.ts";
import { installXyselect, type SettingsParts } from "../../core/ui/index.ts";
import { COMPACT_LAYOUT } from "../../lists/index.ts";
import { account, type Feature } from "../../server/state/index.ts";
import { playHaptic } from "../haptic.ts";
import { builtInParts } from "../pages/index.ts";
import { PageView } from "./page-view.ts";
import { mountSettingsScrollbar, type SettingsScrollbar } from "./settings-scrollbar.ts";

const MARKUP = `
  <header id="settingsHeader">
    <div>
      <button type="button" id="settingsBack" class="settingTopButton captureFocus" aria-label="[[Back to all settings =stback]]">
        <svg class="glyph" viewBox="0 0 24 24" aria-hidden="true"><path d="m15 18-6-6 6-6"/></svg>
      </button>
      <h2 id="settingsTopLabel">[[Settings =d6a1e4]]</h2>
    </div>
    <button type="button" id="settingClose" class="settingTopButton iconButton captureFocus basic-tooltip" data-title="[[Close Settings =d6a200]]" aria-label="[[Close Settings =d6a200]]">
      <svg class="glyph" viewBox="0 0 24 24" aria-hidden="true"><path d="M18 6 6 18M6 6l12 12"/></svg>
    </button>
  </header>
  <div id="settingsContentPlaceholder"><nav id="settingsContent"><div id="setttingsIcons"></div></nav></div>`;

export class SettingsScreen {
  /** The panel; null until it has been built */
  container: HTMLElement | null = null;
  boolIsOpen = false;
  readonly #features: readonly Feature[];
  #built = new AbortController();
  #pages: PageView[] = [];
  #page: PageView | undefined;
  #scrollbar: SettingsScrollbar | undefined;
  /** Whether all features have been loaded */
  #isWhole = true;

  constructor(features: readonly Feature[]) {
    this.#features = features;
    installXyselect();
  }

  /** Creates the panel if it isn't on the page yet. Resolves with null if the account was left meanwhile. */
  async load({ isCurrent = () => true }: { isCurrent?(): boolean } = {}): Promise<HTMLElement | null> {
    if (this.#isBuilt()) return this.container;
    const parts = await Promise.all(this.#features.map(loadParts));
    if (!isCurrent()) return null;
    // Another call has built it in the meantime.
    if (this.#isBuilt()) return this.container;
    this.unload();
    this.#isWhole = !parts.includes(undefined);
    this.#build([builtInParts, ...parts.filter((part) => part !== undefined)]);
    return this.container;
  }

  /** Opens the panel with the list of pages. */
  open(fromKeyboard = true): void {
    const { container } = this;
    if (!container) return;
    if (!this.boolIsOpen) playHaptic("gear");
    this.boolIsOpen = account.settingsOpen = true;
    this.#showList();
    this.#refresh();
    // If the panel is closed and reopened quickly, the last page may still be moving out.
    for (const move of container.getAnimations({ subtree: true })) {
      if (move instanceof CSSTransition && (move.effect as KeyframeEffect).target !== container) move.finish();
    }
    document.body.classList.add("settings");
    this.#focus("#settingClose", fromKeyboard);
  }

  /** Closes the panel. `leave` asks its pages first. */
  close(fromKeyboard = false): void {
    if (!this.boolIsOpen) return;
    playHaptic("double");
    this.boolIsOpen = account.settingsOpen = false;
    document.body.classList.remove("settings");
    this.#showList();
    const button = document.querySelector<HTMLElement>("#settings");
    if (button) q(button).smartFocus({ keyboard: fromKeyboard, preventScroll: true });
  }

  /** Closes the panel, unless something in it has to be finished first. */
  async leave(fromKeyboard = false): Promise<void> {
    if (await this.#mayLeavePage()) this.close(fromKeyboard);
  }

  /** Opens a page by the name of its entry, if it exists. */
  async openPage(name: string): Promise<void> {
    const page = this.#pages.find(({ entry }) => entry.name === name && !entry.hidden);
    if (!page || page === this.#page || !(await this.#mayLeavePage()) || !page.entry.isConnected) return;
    this.#showList();
    this.#showPage(page);
  }

  /** Removes the panel and ends everything it has started. */
  unload(): void {
    this.#built.abort();
    this.#scrollbar?.end();
    this.container?.remove();
    this.container = null;
    this.#pages = [];
    this.#page = undefined;
  }

  /** An incomplete panel is rebuilt before it opens again, because the network may have been the cause. */
  #isBuilt(): boolean {
    return this.container?.isConnected === true && (this.#isWhole || this.boolIsOpen);
  }

  #build(offers: readonly SettingsParts[]): void {
    this.#built = new AbortController();
    const { signal } = this.#built;
    const container = document.createElement("section");
    container.id = "settingsSlider";
    container.className = "fixedArea floating";
    container.innerHTML = translateHtml(MARKUP);
    container.setAttribute("aria-labelledby", "settingsTopLabel");
    this.container = container;

    const rows = offers.flatMap(({ rows = [] }) => rows);
    this.#pages = offers
      .flatMap(({ pages = [] }) => pages)
      .sort((one, other) => one.place - other.place)
      .map((page) => new PageView(page, rows, signal));
    this.#find("#setttingsIcons").append(...this.#pages.map(({ entry }) => entry));
    container.append(...this.#pages.map(({ element }) => element));
    for (const page of this.#pages) page.entry.addEventListener("click", () => this.#page ?? this.#showPage(page));
    this.#find("#settingsBack").addEventListener("click", () => void this.#goBack());
    // `detail` is 0 for clicks made with the keyboard.
    this.#find("#settingClose").addEventListener("click", ({ detail }) => void this.leave(detail === 0));
    q(container).find(".captureFocus").captureFocus();
    this.#scrollbar = mountSettingsScrollbar(container);
    matchMedia(COMPACT_LAYOUT).addEventListener("change", () => this.#refresh(), { signal });
    document.body.append(container);
    // Makes the transition start from the current position.
    container.getBoundingClientRect();
  }

  /** Shows only the pages available for this account in this window. */
  #refresh(): void {
    let group: number | undefined;
    for (const page of this.#pages) {
      const isShown = page.refresh();
      if (!isShown) {
        if (page === this.#page) this.#returnToList();
        continue;
      }
      const ten = Math.floor(page.place / 10);
      page.entry.classList.toggle("gap", group !== undefined && group !== ten);
      group = ten;
    }
  }

  #showPage(page: PageView): void {
    this.#page = page;
    document.body.classList.add("settingsOpen", page.bodyClass);
    page.element.classList.add("active");
    page.element.scrollTop = 0;
    this.#settle();
    playHaptic();
    this.#focus("#settingsBack");
    void page.visit();
  }

  /** Replaces the page by the list of pages. Returns the page's entry in the list. */
  #showList(): HTMLElement | undefined {
    const page = this.#page;
    this.#page = undefined;
    if (page) {
      document.body.classList.remove("settingsOpen", page.bodyClass);
      page.element.classList.remove("active");
    }
    this.#settle();
    return page?.entry;
  }

  /** Makes only visible parts focusable. */
  #settle(): void {
    const list = this.#find("#settingsContent");
    const page = this.#page?.element;
    this.container!.inert = !this.boolIsOpen;
    list.inert = page !== undefined;
    this.#find("#settingsBack").inert = page === undefined;
    for (const { element } of this.#pages) element.inert = element !== page;
    this.#scrollbar?.follow(page ?? list);
  }

  #find(selector: string): HTMLElement {
    return this.container!.querySelector<HTMLElement>(selector)!;
  }

  async #goBack(): Promise<void> {
    const page = this.#page;
    if (page && (await this.#mayLeavePage()) && page === this.#page) this.#returnToList();
  }

  #returnToList(): void {
    const entry = this.#showList();
    playHaptic();
    this.#focus(entry && !entry.hidden ? `#${entry.id}` : "#settingClose");
  }

  async #mayLeavePage(): Promise<boolean> {
    return (await this.#page?.mayLeave()) ?? true;
  }

  #focus(selector: string, keyboard = false): void {
    q(this.#find(selector)).smartFocus({ preventScroll: true, keyboard });
  }
}

/** Loads the parts of a feature. If that fails, only these are missing. */
async function loadParts(feature: Feature): Promise<SettingsParts | undefined> {
  try {
    return (await feature.settings?.()) ?? {};
  } catch (error) {
    console.error(`The settings are shown without those of "${feature.name}".`, error);
    reportCaughtError(error);
    return undefined;
  }
}
