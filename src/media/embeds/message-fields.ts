/** Reads what frames of services say. Nothing in it is sure to be there. */

/** A value within a message, by the names that lead to it */
export function fieldAt(message: unknown, ...names: readonly string[]): unknown {
  let value = message;
  for (const name of names) {
    if (typeof value !== "object" || !value || !Object.hasOwn(value, name)) return undefined;
    value = (value as Record<string, unknown>)[name];
  }
  return value;
}

export function numberAt(message: unknown, ...names: readonly string[]): number | null {
  const value = fieldAt(message, ...names);
  return typeof value === "number" ? value : null;
}

/** Players of the open protocol Player.js announce themselves with "ready"; one that says anything else is alive as well. */
export function speaksPlayerJs({ context }: Readonly<Record<string, unknown>>): boolean {
  return context === "player.js";
}
