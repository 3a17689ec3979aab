/** The button in a password field that shows and hides the characters */
import { lang } from "../../../core/texts/index.ts";
import { makeElement, makeGlyph, showTypedPassword } from "../../../core/ui/index.ts";

/** An eye for showing the password, a crossed-out one for hiding it */
const EYES = [
  "M2.062 12.348a1 1 0 0 1 0-.696 10.75 10.75 0 0 1 19.876 0 1 1 0 0 1 0 .696 10.75 10.75 0 0 1-19.876 0M9 12a3 3 0 1 0 6 0 3 3 0 1 0-6 0",
  "M10.733 5.076a10.744 10.744 0 0 1 11.205 6.575 1 1 0 0 1 0 .696 10.8 10.8 0 0 1-1.444 2.49M14.084 14.158a3 3 0 0 1-4.242-4.242M17.479 17.499a10.75 10.75 0 0 1-15.417-5.151 1 1 0 0 1 0-.696 10.75 10.75 0 0 1 4.446-5.143M2 2l20 20",
];

/** Updates the labels to the current language. */
export function labelPasswordToggles(box: HTMLElement): void {
  for (const toggle of box.querySelectorAll<HTMLElement>(".hidePassword")) {
    const visible = toggle.classList.contains("visible");
    const label = lang(visible ? "[[Hide password =b9b076]]" : "[[Show password =ba8e2d]]");
    toggle.title = label;
    toggle.ariaLabel = label;
  }
}

/** Adds the button to a field. */
export function addPasswordToggle(input: HTMLInputElement): void {
  const toggle = makeElement("button", "iconButton hidePassword captureFocus");
  toggle.type = "button";
  toggle.append(...EYES.map((eye) => makeGlyph(eye)));
  input.after(toggle);
  labelPasswordToggles(input.parentElement!);
  const { autocomplete } = input;
  toggle.addEventListener("click", ({ detail }) => {
    const visible = toggle.classList.toggle("visible");
    showTypedPassword(input, visible, autocomplete);
    labelPasswordToggles(input.parentElement!);
    // After a click, return to the field.
    if (detail) input.focus();
  });
}
