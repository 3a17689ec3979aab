/** Shows what is typed in a password's field, or hides it again. `hidden` is what browsers may do with it then. */
export function showTypedPassword(field: HTMLInputElement, isShown: boolean, hidden: AutoFill = "new-password"): void {
  field.type = isShown ? "text" : "password";
  // Browsers write down what stands in a field of text, so that it is there again after a restart.
  field.autocomplete = isShown ? "off" : hidden;
}
