/** The field for a key, with the button that shows the typed text. Used by both dialogs for entering keys. */
import "./passcode-area.css";
import { q } from "../../core/q/index.ts";
import { lang } from "../../core/texts/index.ts";
import { showTypedPassword } from "../../core/ui/index.ts";

const SHOWN = "showPassword";

export interface PasscodeField {
  id: string;
  /** A translation marker */
  label: string;
  /** A translation marker */
  placeholder?: string;
  className?: string;
}

/** The markup of the field, with untranslated markers */
export function passcodeArea({ className = "", id, label, placeholder = "" }: PasscodeField): string {
  // Prevents the browser's password manager from filling in or storing the key.
  return `<div class="passcode-area">
    <label class="label" for="${id}">${label}</label>
    <input id="${id}" class="textInputBox captureFocus ${className}" type="password" autocomplete="new-password" placeholder="${placeholder}" />
    <button type="button" class="iconButton captureFocus basic-tooltip">
      <svg class="glyph" viewBox="0 0 24 24" aria-hidden="true"><path d="M2.062 12.348a1 1 0 0 1 0-.696 10.75 10.75 0 0 1 19.876 0 1 1 0 0 1 0 .696 10.75 10.75 0 0 1-19.876 0" /><circle cx="12" cy="12" r="3" /><path class="crossing" d="m3 3 18 18" /></svg>
    </button>
  </div>`;
}

/** Shows or hides the typed text. */
export function showPasscode(area: HTMLElement, isShown: boolean): void {
  const button = area.querySelector("button")!;
  area.classList.toggle(SHOWN, isShown);
  showTypedPassword(area.querySelector("input")!, isShown);
  button.ariaLabel = lang(isShown ? "[[Hide password =b9b076]]" : "[[Show password =ba8e2d]]");
  button.dataset["title"] = lang(isShown ? "[[Hide =enchid]]" : "[[Show =encsho]]");
}

/** Binds the buttons of all such fields in an element. */
export function bindPasscodeAreas(element: HTMLElement): void {
  for (const area of element.querySelectorAll<HTMLElement>(".passcode-area")) {
    showPasscode(area, false);
    area.querySelector("button")!.addEventListener("click", ({ detail }) => {
      showPasscode(area, !area.classList.contains(SHOWN));
      // After a click, the focus moves to the field; the keyboard stays where it is.
      if (detail) q(area).find("input").smartFocus();
    });
  }
}
