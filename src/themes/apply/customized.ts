/**
 * Notes that an account's look no longer comes from a theme, once somebody has changed a part of it by hand. Only the page where that
 * has happened does so: what it hears from elsewhere may be a theme.
 */
import { isPublicPage, onAccountChange, saveTogether, themeSystemEnabled } from "../../server/state/index.ts";
import { currentSelection, LOOK_KEYS, newChoices, selectionChoices } from "./display-look.ts";

/** Has the account name no theme any more. Nothing is sent where that holds already. */
export function markPrivateThemeCustomized(): void {
  if (!themeSystemEnabled() || isPublicPage()) return;
  const choices = newChoices(selectionChoices({ source: "customized", id: "" }));
  if (choices.size) saveTogether(choices);
}

/** Listens to the saver and to the window's own settings until the visit ends. */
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
