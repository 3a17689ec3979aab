/** Where modules write debugging output: a tag, then any values. It is discarded. */
export function debugLog(..._details: unknown[]): void {}
