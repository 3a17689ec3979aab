/** The frame of the form for new bookmarks: everything around the bookmark form itself */
import "./add-helper.css";
import { q } from "../core/q/index.ts";
import { lang } from "../core/texts/index.ts";
import { closeButton, makeElement, makeGlyph } from "../core/ui/index.ts";

export interface Panel {
  /** The backdrop */
  root: HTMLElement;
  /** The dialog */
  frame: HTMLElement;
  form: HTMLFormElement;
  /** Contains the rows of the bookmark form */
  details: HTMLElement;
  clear: HTMLButtonElement;
  close: HTMLElement;
  /** Continues after the address; beside its field */
  next: HTMLButtonElement;
  /** Tells screen readers that more fields have appeared. */
  more: HTMLElement;
  error: HTMLElement;
  later: HTMLButtonElement;
  save: HTMLButtonElement;
}

export function makePanel(): Panel {
  const root = makeElement("div");
  root.id = "add-helper";
  const frame = makeElement("section", "add-helper-panel floating");
  frame.role = "dialog";
  frame.ariaModal = "true";
  // Clicks between the fields keep the focus in the form.
  frame.tabIndex = -1;
  const form = makeElement("form", "add-helper-form");
  form.noValidate = true;

  const head = makeElement("header", "add-helper-head");
  const title = makeElement("h2", "", lang("[[New bookmark =ahnewb]]"));
  title.id = "add-helper-title";
  frame.setAttribute("aria-labelledby", title.id);
  const clear = makeButton("plain add-helper-clear", lang("[[Clear =ahclea]]"));
  const close = closeButton("add-helper-close")[0] as HTMLElement;
  head.append(title, clear, close);

  const next = makeButton("primary add-helper-continue", "");
  next.append(
    makeElement("span", "", lang("[[Continue =ahcont]]")),
    makeGlyph("M20 4v7a4 4 0 0 1-4 4H4M9 10l-5 5 5 5"),
  );

  const details = makeElement("div", "linkDetails");
  const more = makeElement("p", "add-helper-more");
  more.role = "status";
  const foot = makeElement("footer", "add-helper-foot");
  const error = makeElement("p", "add-helper-error");
  error.role = "alert";
  const actions = makeElement("div", "add-helper-actions");
  const later = makeButton("add-helper-later", lang("[[Later =ahlatr]]"));
  const save = makeButton("primary add-helper-save", lang("[[Save =ahsave]]"));
  save.type = "submit";
  actions.append(later, save);
  foot.append(error, actions);

  form.append(head, more, details, foot);
  frame.append(form);
  root.append(frame);
  return { root, frame, form, details, clear, close, next, more, error, later, save };
}

function makeButton(className: string, label: string): HTMLButtonElement {
  const button = makeElement("button", `button ${className}`, label);
  button.type = "button";
  q(button).captureFocus();
  return button;
}
