/** Reads messages from services' frames, in which any part may be missing. */

/** A nested value of a message, by the names that lead to it */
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

/**
 * Whether a message belongs to the open protocol Player.js. Its players report "ready"; any other message also proves
 * that they have loaded.
 */
export function speaksPlayerJs({ context }: Readonly<Record<string, unknown>>): boolean {
  return context === "player.js";
}
