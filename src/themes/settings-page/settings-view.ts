/** The elements of the Themes page, and how they are rendered. `theme-settings.ts` binds the actions. */
import "../library/theme-picture.css";
import "./themes-page.css";
import { cssUrl } from "../../core/images/index.ts";
import { lang } from "../../core/texts/index.ts";
import {
  addButtonRow,
  addSettingsGroup,
  addSettingsRow,
  makeElement,
  makeGlyph,
  makeSettingsButton,
} from "../../core/ui/index.ts";

export type StatusState = "" | "success" | "error";

/** The texts in the panel of a selected theme */
export interface ChosenTheme {
  eyebrow: string;
  name: string;
  /** One or two short remarks */
  state: string;
  warning: string;
  canPreview: boolean;
  canApply: boolean;
}

export interface ThemeActions {
  openLibrary(): unknown;
  revert(): unknown;
  preview(): unknown;
  apply(): unknown;
  save(): unknown;
  exportLook(): unknown;
  importFile(): unknown;
  update(): unknown;
  rename(): unknown;
  remove(): unknown;
  reset(): unknown;
  checkLook(): unknown;
  checkSelf(): unknown;
  copyReport(event: MouseEvent): unknown;
}

function makeButton(id: string, text: string, look: string, press: () => unknown): HTMLButtonElement {
  const button = makeElement("button", `button ${look} captureFocus`, lang(text));
  button.type = "button";
  button.id = id;
  button.addEventListener("click", () => void press());
  return button;
}

/** Shows or hides a control. If it was focused, the focus moves to `next`. */
function showControl(control: HTMLElement, isShown: boolean, next?: HTMLElement): void {
  const hadFocus = !isShown && control.contains(document.activeElement);
  control.hidden = !isShown;
  if (hadFocus) next?.focus({ preventScroll: true });
}

export class ThemeSettingsView {
  readonly toggle: HTMLButtonElement;
  readonly #card = makeElement("div", "themePicture");
  readonly #name = makeElement("span", "settingsName");
  readonly #copy = makeElement("p", "settingsHint");
  readonly #revert: HTMLButtonElement;
  readonly #status = makeElement("p", "settingsStatus themeStatus");
  readonly #chosen: HTMLElement;
  readonly #chosenTexts: Record<"eyebrow" | "name" | "state" | "warning", HTMLElement>;
  readonly #preview: HTMLButtonElement;
  readonly #apply: HTMLButtonElement;
  readonly #save: HTMLButtonElement;
  readonly #saveHint: HTMLElement;
  readonly #keep: HTMLElement;
  /** The saved themes, one of which can be selected for changes */
  readonly #saved = makeElement("div", "themeSavedList");
  readonly #savedPicture = makeElement("span", "themeThumb");
  readonly #savedName = makeElement("select", "captureFocus");
  readonly #diagnostics = makeElement("details", "settingsGroup themeDiagnostics");
  readonly #summary = makeElement("p", "settingsHint");
  readonly #report = makeElement("textarea", "textInputBox captureFocus");

  constructor(body: HTMLElement, actions: ThemeActions, isPublic: boolean, schedule?: HTMLElement) {
    this.#card.id = "themeCurrentCard";
    this.#copy.id = "themeCurrentCopy";
    this.#revert = makeButton("themeActionRevertTheme", "[[Undo =tspund]]", "plain", actions.revert);
    this.toggle = makeButton("themeLibraryToggle", "[[Choose a theme =thfhea]]", "primary", actions.openLibrary);
    const look = addSettingsGroup(body);
    const current = makeElement("div", "settingsRow themeCurrent");
    const words = makeElement("div", "settingsText");
    words.append(this.#name, this.#copy);
    const lookButtons = makeElement("div", "settingsButtons");
    lookButtons.append(this.#revert, this.toggle);
    current.append(words, lookButtons);
    this.#status.role = "status";
    look.append(this.#card, current, this.#status);

    const eyebrow = makeElement("h4");
    eyebrow.id = "themeImportPreviewEyebrow";
    const state = makeElement("span");
    state.id = "themeImportPreviewState";
    this.#chosenTexts = { eyebrow, name: makeElement("span", "settingsName"), state, warning: makeElement("span") };
    this.#preview = makeButton("themePreviewSelectedTheme", "[[Preview =tsppre]]", "", actions.preview);
    this.#apply = makeButton("themeActionApplyTheme", "[[Apply =tspapp]]", "primary", actions.apply);
    this.#chosen = this.#makeChosen();
    body.append(this.#chosen);
    if (schedule) body.append(schedule);

    this.#keep = addSettingsGroup(body, "[[Save and share =tspkee]]");
    const { buttons, hint } = addButtonRow(
      this.#keep,
      { name: "[[This look =tspthi]]" },
      { label: "[[Save … =tspsav]]", id: "themeActionSaveTheme", press: actions.save },
      { label: "[[Export =stexpo]]", id: "themeActionExportTheme", press: actions.exportLook },
    );
    this.#save = buttons[0]!;
    this.#save.hidden = isPublic;
    this.#saveHint = hint;
    addButtonRow(
      this.#keep,
      { name: "[[Theme from a file =tspfil]]" },
      { label: "[[Import … =tspimp]]", id: "themeActionImportTheme", press: actions.importFile },
    );
    this.#makeSaved(actions);
    if (isPublic) {
      const reset = { label: "[[Reset =tspres]]", id: "themeActionResetTheme", press: actions.reset };
      addButtonRow(this.#keep, { name: "[[This Collection’s look =tsplco]]" }, reset);
    }
    this.#makeDiagnostics(actions);
    body.append(this.#diagnostics);
  }

  /** Calls back when the user selects one of the saved themes for changes. */
  set savedChosen(listener: (id: string) => void) {
    this.#savedName.addEventListener("change", () => listener(this.#savedName.value));
  }

  #makeChosen(): HTMLElement {
    const { eyebrow, name, state, warning } = this.#chosenTexts;
    name.translate = false;
    const section = makeElement("section", "settingsGroup themeStaged");
    const row = makeElement("div", "settingsRow");
    const words = makeElement("div", "settingsText");
    const hint = makeElement("p", "settingsHint");
    hint.append(state, warning);
    words.append(eyebrow, name, hint);
    const buttons = makeElement("div", "settingsButtons");
    buttons.append(this.#preview, this.#apply);
    row.append(words, buttons);
    section.append(row);
    section.hidden = true;
    return section;
  }

  #makeSaved({ remove, rename, update }: ThemeActions): void {
    const links = makeElement("div", "settingsLinks");
    links.append(
      ...(
        [
          ["themeActionUpdateTheme", "[[Update =tspupd]]", update],
          ["themeActionRenameTheme", "[[Rename =tspren]]", rename],
          ["themeActionDeleteTheme", "[[Delete =tspdel]]", remove],
        ] as const
      ).map(([id, text, press]) => {
        const link = makeElement("button", "captureFocus", lang(text));
        link.type = "button";
        link.id = id;
        link.addEventListener("click", () => void press());
        return link;
      }),
    );
    this.#savedName.ariaLabel = lang("[[My Themes =thm104]]");
    this.#savedName.translate = false;
    const { name, row } = addSettingsRow(this.#saved, { name: "[[My Themes =thm104]]" }, this.#savedPicture);
    row.classList.add("themeSaved");
    name.after(this.#savedName, links);
    this.#keep.append(this.#saved);
  }

  #makeDiagnostics({ checkLook, checkSelf, copyReport }: ThemeActions): void {
    const heading = makeElement("summary", "captureFocus", lang("[[Diagnostics =tspdia]]"));
    heading.append(makeGlyph("m6 9 6 6 6-6"));
    this.#summary.id = "themeDiagnosticSummary";
    this.#summary.textContent = lang("[[Nothing to report yet. =tspdno]]");
    Object.assign(this.#report, { id: "themeActionDiagnostics", rows: 6, readOnly: true });
    this.#report.ariaLabel = lang("[[Report =tsprep]]");
    const buttons = makeElement("div", "settingsButtons");
    buttons.append(
      makeSettingsButton({ label: "[[Check this look =tspchl]]", id: "themeActionCheckTheme", press: checkLook }),
      makeSettingsButton({ label: "[[Self-check =tspchs]]", id: "themeActionSelfCheck", press: checkSelf }),
      makeSettingsButton({ label: "[[Copy =tspcop]]", id: "themeActionCopyDiagnostics", press: copyReport }),
    );
    this.#diagnostics.append(heading, this.#summary, this.#report, buttons);
  }

  showCurrentLook(name: string, copy: string, picture: string): void {
    this.#name.textContent = name;
    this.#copy.textContent = copy;
    this.#card.classList.toggle("hasPicture", Boolean(picture));
    this.#card.style.backgroundImage = picture && cssUrl(picture);
  }

  /** Shows the result of the last action. */
  showStatus(text: string, state: StatusState, label: string): void {
    this.#status.dataset["state"] = state;
    this.#status.replaceChildren(...(label ? [makeElement("span", "", label)] : []), text);
  }

  showChosenTheme(theme: ChosenTheme | undefined): void {
    showControl(this.#chosen, theme !== undefined, this.toggle);
    if (!theme) return;
    const { eyebrow, name, state, warning } = this.#chosenTexts;
    eyebrow.textContent = theme.eyebrow;
    name.textContent = theme.name;
    state.textContent = theme.state;
    warning.textContent = theme.warning;
    warning.hidden = !theme.warning;
    showControl(this.#apply, theme.canApply, this.#preview);
    showControl(this.#preview, theme.canPreview, this.#apply);
  }

  enable({ canChoose, canRevert, canSave }: Record<"canChoose" | "canRevert" | "canSave", boolean>): void {
    this.toggle.disabled = !canChoose;
    showControl(this.#revert, canRevert, this.toggle);
    this.#save.disabled = !canSave;
    const hint = canSave
      ? "[[Save it to My Themes or as a file. =tspkeh]]"
      : "[[Saved theme limit reached. Delete a private saved theme before saving another. =thm207]]";
    this.#saveHint.textContent = this.#save.hidden ? "" : lang(hint);
  }

  /** Lists the saved themes. */
  showSavedThemes(themes: readonly { id: string; name: string }[], chosenId: string, picture: string): void {
    showControl(this.#saved, themes.length > 0, this.#save);
    const options = themes.map(({ id, name }) => new Option(name, id));
    this.#savedName.replaceChildren(...options);
    this.#savedName.value = chosenId;
    this.#savedPicture.classList.toggle("is-missing", !picture);
    this.#savedPicture.style.backgroundImage = picture && cssUrl(picture);
  }

  showReport(text: string, summary: string): void {
    this.#report.value = text;
    this.#summary.textContent = summary;
  }

  openReport(): void {
    this.#diagnostics.open = true;
  }

  get reportText(): string {
    return this.#report.value;
  }
}
