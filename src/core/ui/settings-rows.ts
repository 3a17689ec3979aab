/**
 * The rows of settings: a name, an optional explanation, and the control at the right edge. All settings pages use
 * these, and dialogs with similar rows. Texts may contain translation markers. The code that adds a row also connects
 * its control.
 */
import "./settings-rows.css";
import "./xyselect.css";
import { lang } from "../texts/index.ts";
import { fill } from "./fill.ts";
import { makeElement } from "./make-element.ts";

/** The texts of a line */
export interface SettingsText {
  readonly name: string;
  /** One less prominent sentence below the name */
  readonly hint?: string | undefined;
}

/** The parts of a line that its owner may change */
export interface SettingsLine {
  readonly row: HTMLElement;
  readonly name: HTMLElement;
  /** Takes no space while it is empty. */
  readonly hint: HTMLElement;
}

/** A line whose switch shows and hides further content */
export interface SettingsAccordion extends SettingsLine {
  readonly element: HTMLElement;
  /** The line itself, which acts as the switch */
  readonly row: HTMLButtonElement;
  /** The content that the switch shows */
  readonly body: HTMLElement;
  readonly isOpen: boolean;
  /** Shows or hides the body without calling `changed`. */
  show(isOpen: boolean): void;
}

export interface SettingsButton {
  readonly label: string;
  readonly id?: string;
  /** "loss" for actions that can't be undone, "primary" for those that complete something */
  readonly look?: "loss" | "primary";
  press?(event: MouseEvent): unknown;
}

let lastId = 0;

/** Adds a group of lines, with an optional heading. */
export function addSettingsGroup(holder: HTMLElement, label = ""): HTMLElement {
  const group = makeElement("section", "settingsGroup");
  if (label) group.append(makeElement("h4", "", lang(label)));
  holder.append(group);
  return group;
}

/** Adds a line with any controls. */
export function addSettingsRow(holder: HTMLElement, text: SettingsText, ...controls: Element[]): SettingsLine {
  const row = makeElement("div", "settingsRow");
  const parts = fillLine(row, text);
  row.append(...controls);
  holder.append(row);
  return { row, ...parts };
}

/** Adds a line with a switch. Returns the switch: an element for `xyselect`, with the line's name. */
export function addSwitchRow(holder: HTMLElement, id: string, text: SettingsText): HTMLElement {
  // The control writes its value to its parent element.
  const around = makeElement("div");
  const control = makeElement("div", "switch");
  const handle = makeElement("span", "_xyselect-handle");
  around.append(control);
  control.append(handle);
  control.id = id;
  const { hint, name } = addSettingsRow(holder, text, around);
  name.id = `${id}-name`;
  handle.setAttribute("aria-labelledby", name.id);
  if (text.hint) {
    hint.id = `${id}-hint`;
    handle.setAttribute("aria-describedby", hint.id);
  }
  return control;
}

/** Adds a line with buttons. */
export function addButtonRow(
  holder: HTMLElement,
  text: SettingsText,
  ...buttons: SettingsButton[]
): SettingsLine & { readonly buttons: readonly HTMLButtonElement[] } {
  const elements = buttons.map(makeSettingsButton);
  let controls: Element[] = elements;
  if (elements.length > 1) {
    const group = makeElement("div", "settingsButtons");
    group.append(...elements);
    controls = [group];
  }
  const line = addSettingsRow(holder, text, ...controls);
  // Several buttons have the same label, so the name of the line describes them.
  line.name.id = `settingsName${++lastId}`;
  for (const button of elements) button.setAttribute("aria-describedby", line.name.id);
  return { ...line, buttons: elements };
}

/** Creates a button that looks like those in lines. */
export function makeSettingsButton({ id, label, look, press }: SettingsButton): HTMLButtonElement {
  const button = makeElement("button", `button captureFocus ${look ?? ""}`.trim(), lang(label));
  button.type = "button";
  if (id) button.id = id;
  if (press) button.addEventListener("click", (event) => void press(event));
  return button;
}

/** Adds a line that acts as a switch, for a choice that isn't stored in the account. Its value is `aria-pressed`. */
export function addToggleRow(holder: HTMLElement, text: SettingsText): SettingsLine & { row: HTMLButtonElement } {
  const row = makeElement("button", "settingsRow captureFocus");
  row.type = "button";
  row.ariaPressed = "false";
  const parts = fillLine(row, text);
  row.append(makeElement("span", "switch"));
  holder.append(row);
  return { row, ...parts };
}

/** Adds a line with a switch that shows further content. `changed` is called for every change that the user makes. */
export function addAccordionRow(
  holder: HTMLElement,
  text: SettingsText,
  changed?: (isOpen: boolean) => unknown,
): SettingsAccordion {
  const element = makeElement("div", "settings-control-accordion");
  const line = addToggleRow(element, text);
  const { row } = line;
  const body = makeElement("div", "settingsBody");
  body.id = `settingsBody${++lastId}`;
  body.hidden = true;
  row.ariaPressed = null;
  row.ariaExpanded = "false";
  row.setAttribute("aria-controls", body.id);
  element.append(body);
  holder.append(element);

  const show = (isOpen: boolean) => {
    body.hidden = !isOpen;
    row.ariaExpanded = String(isOpen);
    element.classList.toggle("open", isOpen);
  };
  row.addEventListener("click", () => {
    const isOpen = row.ariaExpanded !== "true";
    show(isOpen);
    window.dispatchEvent(new Event("dovenix-interface-haptic"));
    changed?.(isOpen);
  });
  return {
    ...line,
    element,
    body,
    get isOpen() {
      return row.ariaExpanded === "true";
    },
    show,
  };
}

/** Adds a field below its name. Shows how many characters are left when `maxLength` is almost reached. */
export function addSettingsField(holder: HTMLElement, label: string, field: HTMLInputElement): HTMLElement {
  const element = makeElement("label", "settingsField");
  const counter = makeElement("span", "settingsCounter");
  field.classList.add("textInputBox", "captureFocus");
  element.append(counter, makeElement("span", "label", lang(label)), field);
  holder.append(element);
  const { maxLength } = field;
  const count = () => {
    const left = maxLength - field.value.length;
    const isShort = maxLength > 0 && left < Math.floor(maxLength / 4);
    counter.textContent = isShort ? fill(lang("[[{count} left =stleft]]"), { count: left }) : "";
  };
  field.addEventListener("input", count);
  count();
  return element;
}

/** Adds the name and the explanation of a line. */
function fillLine(row: HTMLElement, text: SettingsText): Omit<SettingsLine, "row"> {
  const holder = makeElement("span", "settingsText");
  const name = makeElement("span", "settingsName", lang(text.name));
  const hint = makeElement("span", "settingsHint", lang(text.hint ?? ""));
  holder.append(name, hint);
  row.append(holder);
  return { name, hint };
}
