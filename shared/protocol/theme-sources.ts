/** Where a look comes from: our own themes, a file, the account's saved themes, or somebody's own choices. */
export const THEME_SOURCES = ["curated", "imported", "user-saved", "customized"] as const;
export type ThemeSource = (typeof THEME_SOURCES)[number];
