/**
 * Records that an account's look no longer comes from a theme once the user has changed a part of it. Only the page
 * where that happened does so, because changes from elsewhere may come from a theme.
 */
import { isPublicPage, onAccountChange, saveTogether, themeSystemEnabled } from "../../server/state/index.ts";
import { changedChoices, currentSelection, LOOK_KEYS, selectionChoices } from "./display-look.ts";

/** Removes the theme's name from the account, unless that was done already. */
export function markPrivateThemeCustomized(): void {
  if (!themeSystemEnabled() || isPublicPage()) return;
  const choices = changedChoices(selectionChoices({ source: "customized", id: "" }));
  if (choices.size) saveTogether(choices);
}

/** Watches the setting saver and the window's own settings until the visit ends. */
export function followCustomizing(visit: AbortSignal): void {
  const mark = () => {
    if (currentSelection().source !== "customized") markPrivateThemeCustomized();
  };
  const isLook = (name: string) => LOOK_KEYS.some((key) => key === name);
  onAccountChange(
    "settings",
    ({ isSaved, isTogether, name }, isOwn) => {
      if (isOwn && isSaved && !isTogether && isLook(name)) mark();
    },
    visit,
  );
  onAccountChange("windowLook", (_change, isOwn) => isOwn && mark(), visit);
}
