/** Where a look comes from: one of our themes, a file, the account's saved themes, or the user's own choices. */
export const THEME_SOURCES = ["curated", "imported", "user-saved", "customized"] as const;
export type ThemeSource = (typeof THEME_SOURCES)[number];
