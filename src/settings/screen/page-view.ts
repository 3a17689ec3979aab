/** A page of the settings: its entry in the list, and its element, which is filled at the first visit */
import { reportCaughtError } from "../../core/error-reports/index.ts";
import { q } from "../../core/q/index.ts";
import { lang } from "../../core/texts/index.ts";
import { addSettingsGroup, makeElement, makeGlyph, type SettingsPage, type SettingsRow } from "../../core/ui/index.ts";

/** Two entries have special ids. Those of the others are derived from their names. */
const ENTRY_IDS: Readonly<Record<string, string>> = { config: "settingsConfigure", theme: "settingsBackground" };

/** A page or a row, and where it is mounted */
interface Part {
  readonly part: SettingsPage | SettingsRow;
  readonly holder: HTMLElement;
  isMounted: boolean;
}

export class PageView {
  /** A class of the document's body while the page is open */
  readonly bodyClass: string;
  readonly entry: HTMLButtonElement;
  readonly element: HTMLElement;
  readonly place: number;
  readonly #page: SettingsPage;
  readonly #parts: Part[] = [];
  readonly #signal: AbortSignal;

  constructor(page: SettingsPage, rows: readonly SettingsRow[], signal: AbortSignal) {
    const { groups = [], label, name, place } = page;
    this.#page = page;
    this.#signal = signal;
    this.place = place;
    this.bodyClass = `settings${name[0]!.toUpperCase()}${name.slice(1).toLowerCase()}`;
    this.entry = this.#makeEntry();

    const title = makeElement("h3", "settingsTitle", lang(label));
    title.id = `${this.bodyClass}Title`;
    this.element = makeElement("div", "page");
    this.element.id = `${this.bodyClass}Page`;
    this.element.role = "region";
    this.element.setAttribute("aria-labelledby", title.id);
    const body = makeElement("div");
    this.element.append(title, body);
    this.#parts.push({ part: page, holder: body, isMounted: false });
    for (const group of groups) {
      const section = addSettingsGroup(this.element, group.label);
      const inGroup = rows.filter((row) => row.page === name && row.group === group.name);
      for (const row of inGroup.sort((one, other) => one.place - other.place)) {
        const holder = makeElement("div");
        section.append(holder);
        this.#parts.push({ part: row, holder, isMounted: false });
      }
    }
  }

  /** Shows or hides parts depending on the account and the window. Returns whether the page has any content. */
  refresh(): boolean {
    for (const { holder, part } of this.#parts) holder.hidden = part !== this.#page && !part.isShown();
    for (const section of this.element.querySelectorAll<HTMLElement>(":scope > .settingsGroup")) {
      section.hidden = !section.querySelector(":scope > div:not([hidden])");
    }
    const hasContent = this.#page.mount !== undefined || this.#shownParts().length > 1;
    this.entry.hidden = !(hasContent && this.#page.isShown());
    return !this.entry.hidden;
  }

  /** Mounts missing parts, and notifies all parts of the visit. */
  async visit(): Promise<void> {
    this.refresh();
    const parts = this.#shownParts();
    await Promise.all(parts.filter(({ isMounted }) => !isMounted).map((part) => this.#mount(part)));
    if (this.#signal.aborted) return;
    for (const { holder } of parts) holder.dispatchEvent(new Event("activated"));
  }

  /** Whether all parts of the page allow leaving it */
  async mayLeave(): Promise<boolean> {
    for (const { isMounted, part } of this.#parts) {
      if (isMounted && part.mayLeave && !(await part.mayLeave())) return false;
    }
    return true;
  }

  #shownParts(): Part[] {
    return this.#parts.filter(({ holder }) => !holder.hidden);
  }

  /** Mounts a part. If it fails, only this part is missing, because half a control would be worse than none. */
  async #mount(part: Part): Promise<void> {
    part.isMounted = true;
    const { holder } = part;
    try {
      await part.part.mount?.(holder, this.#signal);
      q(holder).find(".captureFocus").captureFocus();
    } catch (error) {
      if (this.#signal.aborted) return;
      // The next visit tries again, because the network may have been the cause.
      part.isMounted = false;
      holder.replaceChildren();
      console.error(`The settings page "${this.#page.name}" is shown without one of its parts.`, part.part, error);
      reportCaughtError(error);
    }
  }

  #makeEntry(): HTMLButtonElement {
    const { icon, label, name } = this.#page;
    const entry = makeElement("button", "icon captureFocus");
    entry.type = "button";
    entry.name = name;
    entry.id = ENTRY_IDS[name] ?? `settings${name[0]!.toUpperCase()}${name.slice(1)}`;
    const graphic = makeElement("span", "settingsIconGraphic");
    graphic.append(makeGlyph(icon));
    entry.append(graphic, makeElement("span", "settingsIconLabel", lang(label)));
    return entry;
  }
}
