/**
 * Reads the settings of public collections. Other users' administrators have stored them, so they may have any format.
 */

/** An integer within limits, or the default if the value isn't one */
export function readIntSetting(value: unknown, standard: number, least = 0, most = 86_400): number {
  const number = Number.parseInt(String(value), 10);
  return Math.min(Math.max(Number.isNaN(number) ? standard : number, least), most);
}

/** A percentage that is 100 by default. 0 counts as not set. */
export function readPercentOr100(value: unknown, most: number): number {
  return readIntSetting(value, 100, 0, most) || 100;
}

export function hexColorOr(value: unknown, standard: string): string {
  const text = String(value ?? "").trim();
  return /^#[0-9a-f]{6}$/i.test(text) ? text : standard;
}
