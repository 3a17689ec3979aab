/** "Collection Mode": the page of the settings for sharing the whole account */
import { lang } from "../../core/texts/index.ts";
import { makeElement, SETTINGS_PAGE_PLACES, type SettingsPage } from "../../core/ui/index.ts";
import { AppState, isPublicPage } from "../../server/state/index.ts";

const ICON = "M2 12a10 10 0 1 0 20 0 10 10 0 1 0-20 0M12 2a14.5 14.5 0 0 0 0 20 14.5 14.5 0 0 0 0-20M2 12h20";

export const collectionModePage: SettingsPage = {
  name: "accountCollection",
  place: SETTINGS_PAGE_PLACES.accountCollection,
  label: "[[Collection Mode =8c7beb]]",
  icon: ICON,
  // The page concerns the user's own account, so it is left out while a public collection is open.
  isShown: () => !isPublicPage(),
  // Adds the two texts and an empty editor, which `embed` receives at each "activated" event. If
  // `proc` or `embed` is missing, the optional calls leave it empty. The function passed along
  // tells whether the editor is still wanted: it returns false once the signal is aborted or the
  // editor is hidden, which matters for work that finishes late.
  mount(body, signal) {
    const editor = makeElement("div", "accountCollectionEditor");
    const text = makeElement(
      "p",
      "collectionModeText",
      lang(
        "[[This Collection includes every folder and bookmark in this account, including items at the account root and anything you add in the future. Enabling sharing makes them available according to the Collection’s password and access controls. =eeba50]]",
      ),
    );
    const hint = makeElement(
      "p",
      "settingsHint",
      lang(
        "[[Open the Collection URL to manage access, branding, display options and kiosk mode. These settings do not change your private bookmark manager. =5ab469]]",
      ),
    );
    body.append(text, editor, hint);
    // Checks at each visit whether the account can be shared.
    body.addEventListener(
      "activated",
      () => void AppState.bookmarks.proc?.sharing.embed?.(editor, () => !signal.aborted && editor.checkVisibility()),
      { signal },
    );
  },
};
