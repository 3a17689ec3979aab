/**
 * `ReminderDialog`: the panel for choosing when to be reminded of a bookmark, as a time from now or as a date, with a
 * note. In the details of a link it sets the reminder; in the form for a new bookmark, the reminder is only chosen and
 * saved with the bookmark (`deferred`).
 */
import "./reminders.css";
import { REMINDER_NOTE_LENGTH } from "../../shared/protocol/index.ts";
import { codeOf, REQUEST_CANCELED } from "../core/errors/index.ts";
import { isMotionReduced } from "../core/preferences/index.ts";
import { q } from "../core/q/index.ts";
import { lang } from "../core/texts/index.ts";
import type { SavedReminder } from "../details/form/index.ts";
import { SlidePanel } from "../details/panels/index.ts";
import { WriteRefused } from "../server/requests/index.ts";
import { CALENDAR_TAG, defineReminderCalendarElement, type ReminderCalendar } from "./reminder-calendar.ts";
import { applyDelta, DURATIONS, presetMoment, splitMoment } from "./reminder-moments.ts";
import { reminderService } from "./reminder-service.ts";
import { canWriteNotes } from "./reminder-words.ts";
import { parseReminderDateInput, parseReminderTimeInput, showDate, showTime } from "./typed-times.ts";

export type ReminderDialogOptions =
  | { deferred?: false; onSet?(reply: SavedReminder): void }
  | { deferred: true; onSet?(reminder: { remind_at: string; note: string }): void };

type Mode = "date" | "quick";

const MINUTE = 60_000;
const STANDARD = 5 * MINUTE;
/** Of the animated frame, in milliseconds */
const HEIGHT_TIME = 200;

const MINUS = '<svg class="glyph" viewBox="0 0 24 24" aria-hidden="true"><path d="M5 12h14"/></svg>';
const PLUS = '<svg class="glyph" viewBox="0 0 24 24" aria-hidden="true"><path d="M5 12h14M12 5v14"/></svg>';

const chip = (preset: string, text: string) =>
  `<button type="button" class="button" data-preset="${preset}">${text}</button>`;
const step = (delta: string, text: string) =>
  `<button type="button" class="button" data-delta="${delta}">${text}</button>`;

const TEMPLATE = `<div class="slidePanel reminderDialog"><div class="slidePanelBody">
  <div class="slidePanelLine">
    <h3>[[Set Reminder =rmdset]]</h3>
    <button type="button" class="button" data-mode="quick">[[Quick =rmdqck]]</button>
    <button type="button" class="button" data-mode="date">[[Date =rmddat]]</button>
  </div>
  <div class="slidePanelLine reminderQuick">
    <button type="button" class="iconButton small" data-minutes="-1" aria-label="[[One minute less =rmdmin]]">${MINUS}</button>
    <input class="textInputBox reminderMinutes" type="number" min="1" step="1" value="5" placeholder="[[min =rmdmns]]" aria-label="[[Minutes =rmdmnt]]">
    <button type="button" class="iconButton small" data-minutes="1" aria-label="[[One minute more =rmdplu]]">${PLUS}</button>
    <span>[[min =rmdmns]]</span>
  </div>
  <div class="slidePanelLine reminderQuick">
    ${chip("15m", "[[15 min =rmd15m]]")}${chip("30m", "[[30 min =rmd30m]]")}${chip("1h", "[[1 hour =rmd01h]]")}
    ${chip("3h", "[[3 hours =rmd03h]]")}${chip("tomorrow-am", "[[Tomorrow 9 AM =rmdtam]]")}
    ${chip("tomorrow-pm", "[[Tomorrow 6 PM =rmdtpm]]")}${chip("next-week", "[[Next Monday =rmdnwk]]")}
  </div>
  <div class="reminderDate reminderCalendarHost" hidden></div>
  <div class="slidePanelLine">
    <input class="textInputBox reminderDateField" type="text" autocomplete="off" placeholder="[[MM/DD/YYYY =rmdmdy]]" aria-label="[[Date =rmddat]]">
    <input class="textInputBox reminderTimeField" type="text" autocomplete="off" placeholder="[[h:mm AM =rmdhma]]" aria-label="[[Time =rmdtim]]">
    <button type="button" class="button primary reminderSet">[[Set =rmdsbt]]</button>
  </div>
  <p class="reminderFailure" role="alert" hidden></p>
  <div class="reminderSteps reminderDate" hidden>
    ${step("today", "[[Today =rmdtod]]")}${step("tomorrow", "[[Tomorrow =rmdtom]]")}
    ${step("-1d", "[[−1 Day =rmdmd1]]")}${step("+1d", "[[+1 Day =rmdpd1]]")}
    ${step("-1w", "[[−1 Week =rmdmw1]]")}${step("+1w", "[[+1 Week =rmdpw1]]")}
    ${step("-1m", "[[−1 Month =rmdmm1]]")}${step("+1m", "[[+1 Month =rmdpm1]]")}
    ${step("-1h", "[[−1 Hr =rmdmh1]]")}${step("+1h", "[[+1 Hr =rmdph1]]")}
    ${step("-5min", "[[−5 Min =rmdm5m]]")}${step("+5min", "[[+5 Min =rmdp5m]]")}
  </div>
  <div class="slidePanelLine reminderNoteLine"><textarea class="textInputBox growingText" rows="1" autocomplete="off" maxlength="${REMINDER_NOTE_LENGTH}" placeholder="[[Reminder Note =rmdnot]]" aria-label="[[Reminder Note =rmdnot]]"></textarea></div>
</div></div>`;

export class ReminderDialog extends SlidePanel<
  [stackId: number | null, options?: ReminderDialogOptions, label?: string]
> {
  protected readonly templateHtml = TEMPLATE;
  _mode: Mode = "quick";
  /** The chosen date and time, "YYYY-MM-DD" and "HH:MM:SS" in local time */
  _dateVal = "";
  _timeVal = "";
  _durationMs = STANDARD;
  _minutesInterval: ReturnType<typeof setInterval> | undefined;
  _inlineCalendarElement: ReminderCalendar | undefined;
  #stackId = 0;
  #label = "";
  #options: ReminderDialogOptions = {};
  /** The user has chosen or written something. */
  #isUsed = false;

  protected override initPanel(stackId: number | null, options: ReminderDialogOptions = {}, label = ""): void {
    this.#stackId = stackId ?? 0;
    this.#label = label;
    this.#options = options;
    this.#isUsed = false;
    this._durationMs = STANDARD;
    this._inlineCalendarElement = undefined;
    const panel = this.template!;
    for (const control of panel.querySelectorAll<HTMLElement>("input, textarea, button")) q(control).captureFocus();
    panel.querySelector<HTMLElement>(".reminderNoteLine")!.hidden = !canWriteNotes();
    this.#showMode("quick");
    this.#bind(panel);
  }

  protected override onClose(): void {
    clearInterval(this._minutesInterval);
    this._minutesInterval = undefined;
    this._inlineCalendarElement = undefined;
  }

  #part<Kind extends HTMLElement = HTMLElement>(selector: string): Kind {
    return this.template!.querySelector<Kind>(selector)!;
  }

  #bind(panel: HTMLElement): void {
    let wasPreset = false;
    const keepPreset = (event: MouseEvent) => {
      // Presets are replaced by the calendar, so the second click of a double click would choose a day there.
      if (wasPreset && event.detail > 1) event.stopPropagation();
      else wasPreset = (event.target as Element).closest("[data-preset]") !== null;
    };
    panel.addEventListener("click", keepPreset, { capture: true });
    panel.addEventListener("click", (event) => {
      const button = (event.target as Element).closest<HTMLElement>("button");
      if (!button) return;
      event.preventDefault();
      event.stopPropagation();
      const { delta, minutes, mode, preset } = button.dataset;
      this.#isUsed ||= !mode;
      if (mode) this.#switchTo(mode as Mode);
      else if (minutes) this.#setDuration(Math.max(1, this.#minutesField + Number(minutes)));
      else if (preset) this.#applyPreset(preset);
      else if (delta) this.#take(applyDelta(this.#moment, delta));
      else if (button.matches(".reminderSet")) void this.submitReminder(this.#moment.toISOString());
    });
    this.#part<HTMLInputElement>(".reminderMinutes").addEventListener("change", () =>
      this.#setDuration(this.#minutesField),
    );
    for (const use of ["input", "date-select"]) {
      panel.addEventListener(use, () => {
        this.#isUsed = true;
      });
    }
    panel.addEventListener("keydown", (event) => {
      if (event.key !== "Enter" || event.isComposing || !(event.target instanceof HTMLInputElement)) return;
      // Otherwise Enter would submit the surrounding form, without the reminder.
      event.preventDefault();
      event.stopPropagation();
      // The next Enter sets the reminder.
      this.#part(".reminderSet").focus();
    });
    panel.addEventListener("date-select", (event) => {
      this._dateVal = (event as CustomEvent<{ value: string }>).detail.value;
      this.#switchTo("date");
      this.#showMoment();
      this.#deriveDuration();
    });
    this.#bindField(".reminderDateField", (text) => {
      this._dateVal = parseReminderDateInput(text) ?? this._dateVal;
    });
    this.#bindField(".reminderTimeField", (text) => {
      this._timeVal = parseReminderTimeInput(text) ?? this._timeVal;
    });
  }

  /** Connects a date or time field. Invalid input is replaced by the last valid value. */
  #bindField(selector: string, read: (text: string) => void): void {
    const field = this.#part<HTMLInputElement>(selector);
    let shown = "";
    for (const use of ["focus", "pointerdown"]) field.addEventListener(use, () => this.#switchTo("date"));
    field.addEventListener("focus", () => {
      shown = field.value;
    });
    field.addEventListener("blur", () => {
      // If the field wasn't changed, the seconds of the time are kept.
      if (field.value !== shown) read(field.value);
      this.#showMoment();
      this.#deriveDuration();
    });
  }

  get #minutesField(): number {
    return Number(this.#part<HTMLInputElement>(".reminderMinutes").value) || 0;
  }

  get #moment(): Date {
    // In the hour that is repeated when clocks are set back, a date and a time can mean two moments.
    if (this._mode === "quick") return new Date(Date.now() + this._durationMs);
    return new Date(`${this._dateVal}T${this._timeVal}`);
  }

  #showMinutes(minutes: number): void {
    this.#part<HTMLInputElement>(".reminderMinutes").value = String(minutes);
  }

  /** Updates everything that shows the chosen date and time. */
  #showMoment(): void {
    this.#part<HTMLInputElement>(".reminderDateField").value = showDate(this._dateVal);
    this.#part<HTMLInputElement>(".reminderTimeField").value = showTime(this._timeVal);
    const calendar = this._inlineCalendarElement;
    if (calendar && calendar.value !== this._dateVal) calendar.value = this._dateVal;
  }

  #choose(moment: Date): void {
    const { date, time } = splitMoment(moment);
    this._dateVal = date;
    this._timeVal = time;
    this.#showMoment();
  }

  #take(moment: Date): void {
    this.#choose(moment);
    this.#deriveDuration();
  }

  #followClock = (): void => this.#choose(new Date(Date.now() + this._durationMs));

  #setDuration(minutes: number): void {
    const count = Math.max(1, minutes || 1);
    this._durationMs = count * MINUTE;
    this.#showMinutes(count);
    this.#followClock();
  }

  #deriveDuration(): void {
    this._durationMs = Math.max(MINUTE, this.#moment.getTime() - Date.now());
    this.#showMinutes(Math.max(1, Math.ceil(this._durationMs / MINUTE)));
  }

  #applyPreset(preset: string): void {
    const minutes = DURATIONS[preset];
    if (minutes) this.#setDuration(minutes);
    const moment = presetMoment(preset);
    if (!moment) return;
    this.#choose(moment);
    this.#showMinutes(Math.round((moment.getTime() - Date.now()) / MINUTE));
    this.#switchTo("date");
  }

  #switchTo(mode: Mode): void {
    if (mode === this._mode) return;
    if (mode === "quick") this.#deriveDuration();
    const panel = this.template!;
    const before = panel.offsetHeight;
    this.#showMode(mode);
    const height = [`${before}px`, `${panel.offsetHeight}px`];
    if (!isMotionReduced()) panel.animate({ height }, { duration: HEIGHT_TIME, easing: "ease-out" });
  }

  #showMode(mode: Mode): void {
    this._mode = mode;
    const panel = this.template!;
    for (const button of panel.querySelectorAll<HTMLElement>("[data-mode]")) {
      const isActive = button.dataset["mode"] === mode;
      button.ariaPressed = String(isActive);
      button.classList.toggle("plain", !isActive);
    }
    for (const part of panel.querySelectorAll<HTMLElement>(".reminderQuick")) part.hidden = mode !== "quick";
    for (const part of panel.querySelectorAll<HTMLElement>(".reminderDate")) part.hidden = mode !== "date";
    clearInterval(this._minutesInterval);
    this._minutesInterval = undefined;
    if (mode === "date") {
      this._showInlineCalendar();
      return;
    }
    this.#followClock();
    this._minutesInterval = setInterval(this.#followClock, 1000);
  }

  _showInlineCalendar(): void {
    if (this._inlineCalendarElement) return;
    defineReminderCalendarElement();
    const calendar = document.createElement(CALENDAR_TAG) as ReminderCalendar;
    this._inlineCalendarElement = calendar;
    calendar.value = this._dateVal;
    this.#part(".reminderCalendarHost").append(calendar);
  }

  /** Called when the surrounding form is saved: applies a choice that hasn't been confirmed. */
  settle(): void {
    if (this.isOpen && this.#isUsed) void this.submitReminder(this.#moment.toISOString());
  }

  /** Sets the reminder, or passes the choice on. If saving fails, the panel stays open with a message. */
  async submitReminder(remindAt: string): Promise<void> {
    if (this.processing) return;
    const { template } = this;
    const options = this.#options;
    const note = this.#part<HTMLTextAreaElement>("textarea").value.trim();
    if (options.deferred === true) {
      this.#isUsed = false;
      options.onSet?.({ remind_at: remindAt, note });
      this.close();
      return;
    }
    const failure = this.#part(".reminderFailure");
    failure.hidden = true;
    this.processing = true;
    const loader = q(this.#part(".reminderSet"));
    loader.buttonLoading();
    try {
      const reminder = { stackId: this.#stackId, remindAt, label: this.#label, note };
      const reply = await reminderService.setReminder(reminder);
      options.onSet?.(reply);
    } catch (error) {
      if (codeOf(error) !== REQUEST_CANCELED) console.error("A reminder could not be set.", error);
      if (this.template !== template || !this.processing) return;
      this.processing = false;
      loader.buttonStopLoading();
      const words = error instanceof WriteRefused ? error.answer.error : undefined;
      failure.textContent = lang(words ?? "[[The reminder could not be set. Please try again. =rmfail]]");
      failure.hidden = false;
      return;
    }
    if (this.template !== template) return;
    this.processing = false;
    this.close();
  }
}

/** Shared by the whole page */
export const reminderDialog = new ReminderDialog();
