/** The part of the Themes page for editing the schedule. Changes take effect when they are saved. */
import "./schedule-editor.css";
import { q } from "../../core/q/index.ts";
import { lang } from "../../core/texts/index.ts";
import {
  addSettingsGroup,
  addSwitchRow,
  installXyselect,
  makeElement,
  makeGlyph,
  makeSettingsButton,
} from "../../core/ui/index.ts";
import { followSetting } from "../../server/state/index.ts";
import { openFirstRunThemePicker, type ThemeLibraryEntry, type ThemePickerTab } from "../library/index.ts";
import { makeRuleRow, type RuleRow, type ScheduleThemes } from "./rule-row.ts";
import {
  describeThemeSchedule,
  normalizeThemeSchedule,
  normalizeThemeScheduleRule,
  THEME_SCHEDULE_MAX_RULES,
  type ThemeSchedule,
  type ThemeScheduleRule,
} from "./rules.ts";
import { readThemeSchedule, saveThemeSchedule } from "./stored-schedule.ts";

type Theme = Pick<ThemeScheduleRule, "themeSource" | "themeId">;

export interface ThemeScheduleEditorOptions {
  /**
   * The tabs of the picker, with a rule's theme selected. Loads the library if necessary. Rejects with a message for
   * the user if it isn't available.
   */
  pickerTabs(chosen: Theme): Promise<ThemePickerTab<ThemeLibraryEntry>[]>;
}

type Status = "" | "dirty" | "success" | "error";

const ADD = "M5 12h14M12 5v14";
const UNSAVED = "[[Schedule has unsaved changes. =thm160]]";

const textOf = (error: unknown, otherwise: string) => (error instanceof Error && error.message) || lang(otherwise);

/** A rule for the next full hour */
function createDefaultScheduleRule(): ThemeScheduleRule {
  const hour = (new Date().getHours() + 1) % 24;
  const id = `rule-${Date.now().toString(36)}`;
  return normalizeThemeScheduleRule({ id, time: `${hour}:00`, themeSource: "none", brightness: "dim" });
}

export class ThemeScheduleEditor {
  /** A group of the settings with its heading */
  readonly element: HTMLElement;
  readonly #options: ThemeScheduleEditorOptions;
  readonly #visit: AbortSignal;
  readonly #toggle: HTMLElement;
  readonly #summary: HTMLElement;
  readonly #list = makeElement("div", "themeRules");
  readonly #saveButton: HTMLElement;
  readonly #status = makeElement("p", "settingsStatus themeScheduleStatus");
  #themes: ScheduleThemes = {};
  #enabled = false;
  /** In the order of the page. The next rendering sorts them by time again. */
  #rows: RuleRow[] = [];
  /** Increases with each edit, because the form may have changed since a save was started. */
  #edits = 0;
  #savedEdits = 0;
  /** Saves run one after the other. */
  #saving: Promise<unknown> = Promise.resolve();

  /** Follows the account's schedule until the signal ends it. */
  constructor(options: ThemeScheduleEditorOptions, visit: AbortSignal) {
    this.#options = options;
    this.#visit = visit;
    installXyselect();
    this.element = addSettingsGroup(makeElement("div"), "[[Schedule =thshea]]");
    this.#toggle = addSwitchRow(this.element, "themeScheduleToggle", {
      name: "[[Change by time of day =thsclo]]",
      hint: " ",
    });
    this.#summary = this.element.querySelector(".settingsHint")!;
    const done = (place: number) => void this.#switch(place === 1);
    q(this.#toggle).xyselect({ cols: 2, done });

    const add = makeElement("button", "button plain captureFocus themeScheduleAdd");
    add.type = "button";
    add.append(makeGlyph(ADD), lang("[[Add a time =thsadd]]"));
    add.addEventListener("click", () => this.#add());
    this.#saveButton = makeSettingsButton({
      label: "[[Save =thssav]]",
      press: () => this.#save("[[The schedule is saved. =thssvd]]"),
    });
    const actions = makeElement("div", "settingsRow");
    actions.append(add, this.#saveButton);
    this.#status.role = "status";
    this.element.append(this.#list, actions, this.#status);
    followSetting("themeSchedule", () => this.#applyStored(), visit);
  }

  /** Adds names and pictures when the library has loaded, and after each of its changes. Edits are kept. */
  showThemes(themes: ScheduleThemes): void {
    this.#themes = themes;
    for (const row of this.#rows) row.showTheme(themes);
  }

  get #schedule(): ThemeSchedule {
    return normalizeThemeSchedule({ enabled: this.#enabled, rules: this.#rows.map(({ rule }) => rule) });
  }

  /** A schedule from another window replaces the form. The answer to a save keeps newer edits. */
  #applyStored(): void {
    if (this.#isSaving) return;
    const wasDirty = this.#edits !== this.#savedEdits;
    this.#draw(readThemeSchedule());
    this.#setStatus(wasDirty ? "[[The schedule was changed in another window. =thsoth]]" : "");
  }

  #isSaving = false;

  #draw({ enabled, rules }: ThemeSchedule): void {
    this.#enabled = enabled;
    this.#savedEdits = this.#edits;
    // After a save, the user may already be in one of the rows again.
    if (JSON.stringify(rules) !== JSON.stringify(this.#rows.map(({ rule }) => rule))) {
      for (const { element } of this.#rows) element.remove();
      this.#rows = [];
      for (const rule of rules) this.#addRow(rule);
    }
    this.#refresh();
  }

  #addRow(rule: ThemeScheduleRule): RuleRow {
    const row: RuleRow = makeRuleRow(rule, {
      changed: () => this.#markDirty(),
      chooseTheme: () => void this.#chooseTheme(row),
      remove: () => this.#remove(row),
    });
    row.showTheme(this.#themes);
    this.#rows.push(row);
    this.#list.append(row.element);
    q(row.element).find(".captureFocus").captureFocus();
    return row;
  }

  #refresh(): void {
    q(this.#toggle).xyselect("value", this.#enabled ? 1 : 0, true);
    this.#list.hidden = !this.#enabled;
    const isInForce = this.#enabled && this.#rows.length > 0;
    const hadFocus = document.activeElement === this.#saveButton;
    this.#saveButton.hidden = !isInForce && this.#edits === this.#savedEdits;
    if (hadFocus && this.#saveButton.hidden) this.#focusAdd();
    this.#summary.textContent = describeThemeSchedule(this.#schedule);
  }

  #setStatus(text: string, state: Status = ""): void {
    this.#status.textContent = lang(text);
    this.#status.dataset["state"] = state;
    this.#status.classList.toggle("error", state === "error");
  }

  #markDirty(text = UNSAVED): void {
    this.#edits++;
    this.#refresh();
    this.#setStatus(text, "dirty");
  }

  #add(): void {
    if (this.#rows.length >= THEME_SCHEDULE_MAX_RULES) {
      this.#setStatus("[[You can add up to 12 times. =thsmax]]", "error");
      return;
    }
    this.#enabled = true;
    const { element } = this.#addRow(createDefaultScheduleRule());
    this.#markDirty("[[New schedule event added. Save when ready. =thm238]]");
    element.querySelector("input")?.focus();
  }

  #remove(row: RuleRow): void {
    const place = this.#rows.indexOf(row);
    this.#rows.splice(place, 1);
    row.element.remove();
    this.#markDirty("[[Time removed. Save when ready. =thsrem]]");
    // Keep the focus in the same place.
    const next = this.#rows[Math.min(place, this.#rows.length - 1)]?.element.querySelector("input");
    if (next) next.focus();
    else this.#focusAdd();
  }

  #focusAdd(): void {
    this.element.querySelector<HTMLElement>(".themeScheduleAdd")?.focus();
  }

  async #chooseTheme(row: RuleRow): Promise<void> {
    const { themeId, themeSource } = row.rule;
    try {
      const tabs = await this.#options.pickerTabs({ themeId, themeSource });
      if (this.#visit.aborted) return;
      const choice = await openFirstRunThemePicker({
        tabs,
        activeTabId: themeSource === "user-saved" ? themeSource : "curated",
        headline: lang("[[Theme for this time =thspic]]"),
        clearLabel: lang("[[No theme change =thm149]]"),
        secondaryAction: "close",
        secondaryLabel: lang("[[Close =thm181]]"),
        showApplyingState: false,
      });
      if (this.#visit.aborted || !this.#rows.includes(row)) return;
      if (choice.clear) Object.assign(row.rule, { themeSource: "none", themeId: "" });
      else if (choice.skip === false && choice.theme) {
        const source = choice.tabId || choice.theme.source;
        const theme: Theme = { themeSource: source === "user-saved" ? source : "curated", themeId: choice.theme.id };
        Object.assign(row.rule, theme);
      } else return;
      row.showTheme(this.#themes);
      this.#markDirty();
    } catch (error) {
      this.#setStatus(textOf(error, "[[Theme library could not be loaded. =thm257]]"), "error");
      console.warn("[Dovenix Theme Schedule Picker]", error);
    }
  }

  async #switch(isOn: boolean): Promise<void> {
    this.#enabled = isOn;
    this.#edits++;
    this.#refresh();
    await this.#save(isOn ? "[[The schedule is on. =thson]]" : "[[The schedule is off. =thsoff]]");
  }

  /** Saves the form. The new schedule takes effect immediately, like one from another window. */
  #save(doneText: string): Promise<void> {
    const save = async () => {
      const edits = this.#edits;
      this.#setStatus("[[Saving... =thswai]]");
      this.#isSaving = true;
      try {
        await saveThemeSchedule(this.#schedule);
      } catch (error) {
        this.#setStatus(textOf(error, "[[Theme schedule could not be saved. =thm324]]"), "error");
        return;
      } finally {
        this.#isSaving = false;
      }
      if (this.#visit.aborted) return;
      if (edits !== this.#edits) {
        this.#setStatus(UNSAVED, "dirty");
        return;
      }
      this.#draw(readThemeSchedule());
      this.#setStatus(doneText, "success");
    };
    const saved = this.#saving.then(save);
    this.#saving = saved;
    return saved;
  }
}
