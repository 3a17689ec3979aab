/** The place where modules leave a trace for debugging: a tag, then whatever belongs to it. Nobody keeps it. */
export function debugLog(..._details: unknown[]): void {}
