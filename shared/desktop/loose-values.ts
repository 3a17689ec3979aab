/** Reads values from files, themes and older versions, which may not have the expected type. */

/** Whether a value means "on" */
export function isOn(value: unknown): boolean {
  return value === true || value === 1 || value === "1" || value === "true";
}

/**
 * Returns the integer at the start of a value such as "30px" if it is between 0 and `highest`, and `otherwise` if not.
 */
export function wholeNumber(value: unknown, highest: number, otherwise: number): number {
  const number = Number.parseInt(String(value), 10);
  return Number.isNaN(number) ? otherwise : Math.min(Math.max(number, 0), highest);
}
