/** The rows of lists in which folders, tags and bookmarks are chosen, and names for new ones. */
import "./folder-colors.css";
import "./path-buttons.css";
import { makeElement } from "./make-element.ts";

const BASE = "dovenix-folder-navigator";

export interface PathButtonOptions {
  className?: string | undefined;
  /** The icon's class; the folder's unless given. False leaves the icon out. */
  iconClass?: string | false | undefined;
  label: string;
  /** A quieter text at the end of the row. */
  meta?: string | undefined;
  selected?: boolean | undefined;
}

export interface NewNameButtonOptions {
  className?: string | undefined;
  label: string;
  /** Where the name comes from. */
  kind: string;
  selected?: boolean | undefined;
}

function makeRow(className: string, selected: boolean | undefined, ...parts: HTMLElement[]): HTMLButtonElement {
  const button = makeElement("button", className);
  button.type = "button";
  button.role = "option";
  button.ariaSelected = String(Boolean(selected));
  button.append(...parts);
  return button;
}

/** Makes a row for a folder or another thing that exists. */
export function buildPathButton(options: PathButtonOptions): HTMLButtonElement {
  const { className = "", iconClass = `${BASE}-folder-icon`, label, meta, selected } = options;
  const main = makeElement("span", `${BASE}-path-main`);
  if (iconClass !== false) {
    const icon = makeElement("span", iconClass);
    icon.ariaHidden = "true";
    main.append(icon);
  }
  main.append(makeElement("span", `${BASE}-path-label`, label));
  const parts = meta ? [main, makeElement("span", `${BASE}-path-meta`, meta)] : [main];
  return makeRow(`${BASE}-path-button reset-kbd ${className}`.trim(), selected, ...parts);
}

/** Makes a row for a name that a new folder or tag could have. */
export function createNewFolderNameButton(options: NewNameButtonOptions): HTMLButtonElement {
  const { className = "", kind, label, selected } = options;
  const main = makeElement("span", `${BASE}-name-main`);
  main.append(makeElement("span", "", "+"), label);
  const origin = makeElement("span", `${BASE}-name-kind`, kind);
  return makeRow(`${BASE}-name-button ${className}`.trim(), selected, main, origin);
}
