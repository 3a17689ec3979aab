/** Reads settings that come from files, themes and older versions, whose values may be of other types than they should. */

/** Whether something is switched on. */
export function isOn(value: unknown): boolean {
  return value === true || value === 1 || value === "1" || value === "true";
}

/** The whole number at the start of the value, as "30px" holds one, between 0 and `highest`; else `otherwise`. */
export function wholeNumber(value: unknown, highest: number, otherwise: number): number {
  const number = Number.parseInt(String(value), 10);
  return Number.isNaN(number) ? otherwise : Math.min(Math.max(number, 0), highest);
}
