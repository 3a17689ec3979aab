/** The keys for moving through a page, for all code that has to recognize them */
export const ARROW_KEYS = ["ArrowUp", "ArrowDown", "ArrowLeft", "ArrowRight"] as const;

/** In a text they move the caret, elsewhere the focus or the scroll position. */
export const NAVIGATION_KEYS: ReadonlySet<string> = new Set([...ARROW_KEYS, "Home", "End", "PageUp", "PageDown"]);
