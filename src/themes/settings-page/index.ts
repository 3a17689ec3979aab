/** What others may use of `src/themes/settings-page/`. It brings the page's entry only; the rest is loaded with the first visit. */
export { themesPage } from "./page.ts";
