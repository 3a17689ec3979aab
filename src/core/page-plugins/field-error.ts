/** Shows an error in a line below a field, for forms with enough room. It disappears when the user types. */
import { q } from "../q/index.ts";
import { lang } from "../texts/index.ts";

/** Shows a text or marker below a field and focuses the field. */
export function showFieldError(input: HTMLInputElement, text: string): void {
  // A bubble that is part of the layout, so that it never covers the next field
  const bubble = q(input).info(lang(text), { appendTo: input.parentElement! });
  bubble.removeAttr("popover").removeClass("basicTooltip infoBubble").addClass("fieldError");
  input.classList.add("invalid");
  input.ariaInvalid = "true";
  q(input).smartFocus();
  const clear = () => clearFieldErrors(input.parentElement!);
  input.addEventListener("input", clear, { once: true });
}

/** Removes the errors of all fields in a form, or in the parent of a single field. */
export function clearFieldErrors(part: Element): void {
  q(part).find("input").infoClose();
  for (const line of part.querySelectorAll(".fieldError")) line.remove();
  for (const input of part.querySelectorAll(".invalid")) {
    input.classList.remove("invalid");
    input.ariaInvalid = null;
  }
}
