/**
 * `<dovenix-reminder-calendar>`: a month for choosing a day with the pointer or the arrow keys. Dispatches
 * "date-select".
 */
import { formatDate, lang } from "../core/texts/index.ts";
import { makeElement, makeGlyph } from "../core/ui/index.ts";
import { buildCalendarWeeks, parseDateStr, toDateStr } from "./calendar-weeks.ts";
import styles from "./reminder-calendar.css?inline";

export const CALENDAR_TAG = "dovenix-reminder-calendar";

/** How many days each key moves forward */
const STEPS: Readonly<Record<string, number>> = { ArrowLeft: -1, ArrowRight: 1, ArrowUp: -7, ArrowDown: 7 };
/** A Sunday */
const FIRST_DAY = new Date(2023, 0, 1);

export class ReminderCalendar extends HTMLElement {
  static readonly observedAttributes = ["value"];
  readonly #root = this.attachShadow({ mode: "open" });
  readonly #content = makeElement("div");
  #value = "";
  /** The first day of the displayed month */
  #month = new Date();
  /** The day that is the tab stop */
  #current = "";
  #isBound = false;

  get value(): string {
    return this.#value;
  }

  set value(value: string) {
    const date = parseDateStr(value);
    if (date) this.setAttribute("value", value);
    else this.removeAttribute("value");
    this.#read();
  }

  connectedCallback(): void {
    if (!this.#isBound) {
      this.#isBound = true;
      this.#content.role = "group";
      this.#content.ariaLabel = lang("[[Choose reminder date =rmcald]]");
      this.#root.append(makeElement("style", "", styles), this.#content);
      this.#root.addEventListener("click", (event) => this.#press(event));
      this.#root.addEventListener("keydown", (event) => this.#followKey(event as KeyboardEvent));
    }
    this.#read();
  }

  attributeChangedCallback(): void {
    if (this.#isBound) this.#read();
  }

  #read(): void {
    const value = this.getAttribute("value") ?? "";
    const date = parseDateStr(value);
    this.#value = date ? value : "";
    this.#show(date ?? new Date());
  }

  /** Shows the month of a day, which becomes the tab stop. */
  #show(date: Date): void {
    this.#month = new Date(date.getFullYear(), date.getMonth(), 1);
    this.#current = toDateStr(date);
    this.#render();
  }

  #press(event: Event): void {
    const button = (event.target as Element).closest<HTMLElement>("[data-action]");
    if (!button) return;
    const { action, date } = button.dataset;
    if (action === "day") {
      this.value = date!;
      this.#focus(`[data-date="${date}"]`);
      this.dispatchEvent(new CustomEvent("date-select", { detail: { value: date! }, bubbles: true, composed: true }));
      return;
    }
    const step = action === "previous" ? -1 : 1;
    this.#show(new Date(this.#month.getFullYear(), this.#month.getMonth() + step, 1));
    this.#focus(`[data-action="${action}"]`);
  }

  #followKey(event: KeyboardEvent): void {
    const { altKey, ctrlKey, key, metaKey } = event;
    if (key === "Escape") {
      this.dispatchEvent(new CustomEvent("date-cancel", { bubbles: true, composed: true }));
      return;
    }
    const step = STEPS[key];
    const from = (event.target as HTMLElement).dataset["date"];
    if (!step || !from || altKey || ctrlKey || metaKey) return;
    event.preventDefault();
    event.stopPropagation();
    const date = parseDateStr(from)!;
    date.setDate(date.getDate() + step);
    this.#show(date);
    this.#focus(`[data-date="${this.#current}"]`);
  }

  /** The focused element has been rendered again. */
  #focus(selector: string): void {
    this.#root.querySelector<HTMLElement>(selector)?.focus();
  }

  #render(): void {
    const header = makeElement("header");
    const month = formatDate(this.#month, { month: "long" });
    const name = makeElement("strong", "", `${month} ${this.#month.getFullYear()}`);
    name.ariaLive = "polite";
    header.append(
      name,
      this.#step("previous", lang("[[Previous month =rmcalp]]"), "m15 18-6-6 6-6"),
      this.#step("next", lang("[[Next month =rmcaln]]"), "m9 18 6-6-6-6"),
    );
    const days = makeElement("div", "days");
    for (let day = 0; day < 7; day++) {
      const date = new Date(FIRST_DAY);
      date.setDate(date.getDate() + day);
      days.append(makeElement("span", "", formatDate(date, { weekday: "short" }).replace(".", "").slice(0, 2)));
    }
    const weeks = buildCalendarWeeks(this.#month.getFullYear(), this.#month.getMonth(), this.#value);
    for (const { dateStr, day, inCurrentMonth, isSelected, isToday } of weeks.flat()) {
      const button = makeElement("button", "", String(day));
      button.type = "button";
      button.classList.toggle("outside", !inCurrentMonth);
      button.classList.toggle("today", isToday);
      button.ariaPressed = String(isSelected);
      if (isToday) button.ariaCurrent = "date";
      button.ariaLabel = formatDate(parseDateStr(dateStr), { dateStyle: "full" });
      button.tabIndex = dateStr === this.#current ? 0 : -1;
      Object.assign(button.dataset, { action: "day", date: dateStr });
      days.append(button);
    }
    this.#content.replaceChildren(header, days);
  }

  #step(action: "next" | "previous", label: string, lines: string): HTMLElement {
    const button = makeElement("button");
    button.type = "button";
    button.dataset["action"] = action;
    button.ariaLabel = label;
    button.append(makeGlyph(lines));
    return button;
  }
}

/** Registers the element on first use. */
export function defineReminderCalendarElement(): void {
  if (!customElements.get(CALENDAR_TAG)) customElements.define(CALENDAR_TAG, ReminderCalendar);
}
