/** Shows or hides the typed text of a password field. `hidden` is its `autocomplete` value while it is hidden. */
export function showTypedPassword(field: HTMLInputElement, isShown: boolean, hidden: AutoFill = "new-password"): void {
  // Keyboards of phones would correct visible text, and browsers may have it checked by a service.
  field.setAttribute("autocorrect", "off");
  field.autocapitalize = "off";
  field.spellcheck = false;
  field.type = isShown ? "text" : "password";
  // Browsers store the content of text fields to restore it after a restart.
  field.autocomplete = isShown ? "off" : hidden;
}
