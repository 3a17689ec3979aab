/** Rows for choosing folders, tags and bookmarks, and for new names */
import "./folder-colors.css";
import "./path-buttons.css";
import { makeElement } from "./make-element.ts";

const BASE = "dovenix-folder-navigator";

export interface PathButtonOptions {
  className?: string | undefined;
  /** The icon's class; a folder by default. False omits the icon. */
  iconClass?: string | false | undefined;
  label: string;
  /** A less prominent text at the end of the row */
  meta?: string | undefined;
  selected?: boolean | undefined;
}

export interface NewNameButtonOptions {
  className?: string | undefined;
  label: string;
  /** Where the name comes from */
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

/** Creates a row for a folder or another existing item. */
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

/** Creates a row for a suggested name of a new folder or tag. */
export function createNewFolderNameButton(options: NewNameButtonOptions): HTMLButtonElement {
  const { className = "", kind, label, selected } = options;
  const main = makeElement("span", `${BASE}-name-main`);
  main.append(makeElement("span", "", "+"), label);
  const origin = makeElement("span", `${BASE}-name-kind`, kind);
  return makeRow(`${BASE}-name-button ${className}`.trim(), selected, main, origin);
}
