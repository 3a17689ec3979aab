/** The settings page for themes. Only its entry is loaded at first. */
export { themesPage } from "./page.ts";
