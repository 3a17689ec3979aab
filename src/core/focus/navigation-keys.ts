/** The keys by which people move through a page, for everybody who has to tell them from others. */
export const ARROW_KEYS = ["ArrowUp", "ArrowDown", "ArrowLeft", "ArrowRight"] as const;

/** In a text they move the caret, elsewhere the focus or what is scrolled. */
export const NAVIGATION_KEYS: ReadonlySet<string> = new Set([...ARROW_KEYS, "Home", "End", "PageUp", "PageDown"]);
