/** The entry of the Themes page in the settings. The content is loaded at its first visit. */
import { SETTINGS_PAGE_PLACES, type SettingsPage } from "../../core/ui/index.ts";
import { mayChangeLook, themeSystemEnabled } from "../../server/state/index.ts";

export const themesPage: SettingsPage = {
  name: "themes",
  place: SETTINGS_PAGE_PLACES.themes,
  label: "[[Themes =thptab]]",
  icon: "M12 22a10 10 0 1 1 10-10c0 2.5-2 4-4 4h-2.500a1.900 1.900 0 0 0-1.400 3.200 1.700 1.700 0 0 1-2.100 2.800M13.500 6.500h.01M17.500 10.500h.01M8.500 7.500h.01M6.500 12.500h.01",
  // The comparison is strict: a result other than 1 hides the entry, and so does a user who may
  // not change the look.
  isShown: () => themeSystemEnabled() === 1 && mayChangeLook(),
  async mount(body, signal) {
    let page: typeof import("./theme-settings.ts");
    try {
      // Failures are rethrown with the original error as the cause, so callers see one message and
      // can still find the reason.
      page = await import("./theme-settings.ts");
    } catch (cause) {
      throw new Error("[Dovenix Theme Actions] Could not load theme settings module.", { cause });
    }
    // The visit can end during the import. Binding afterwards would attach controls to a page that
    // the user has left.
    if (!signal.aborted) page.bindThemeSettings(body, signal);
  },
};
