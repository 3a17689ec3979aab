/** What is wrong with a field, in a line below it, for forms that have the room. It goes as soon as somebody types. */
import { q } from "../q/index.ts";
import { lang } from "../texts/index.ts";

/** Shows a text or marker below a field, which gets the focus. */
export function showFieldError(input: HTMLInputElement, text: string): void {
  // A bubble that takes its place in the field, so that it never lies over the next one.
  const bubble = q(input).info(lang(text), { appendTo: input.parentElement! });
  bubble.removeAttr("popover").removeClass("basicTooltip infoBubble").addClass("fieldError");
  input.classList.add("invalid");
  input.ariaInvalid = "true";
  q(input).smartFocus();
  const mend = () => clearFieldErrors(input.parentElement!);
  input.addEventListener("input", mend, { once: true });
}

/** Forgets what was wrong with the fields within a form, or within the place of a single one. */
export function clearFieldErrors(part: Element): void {
  q(part).find("input").infoClose();
  for (const line of part.querySelectorAll(".fieldError")) line.remove();
  for (const input of part.querySelectorAll(".invalid")) {
    input.classList.remove("invalid");
    input.ariaInvalid = null;
  }
}
