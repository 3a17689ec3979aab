/** The themes saved in the account: saving the current look, updating, renaming and deleting. */
import { ask, type PromptHandle } from "../../core/page-plugins/index.ts";
import { q } from "../../core/q/index.ts";
import { lang } from "../../core/texts/index.ts";
import { fill } from "../../core/ui/index.ts";
import { plainThemeText } from "../file/index.ts";
import {
  CURRENT_LOOK,
  checkSavedThemeLimit,
  deleteUserTheme,
  renameSavedThemeEntry,
  renameUserTheme,
  saveUserTheme,
  type ThemeLibraryEntry,
  type UserThemeManifest,
  upsertSavedThemeEntry,
} from "../library/index.ts";
import type { ThemePageState } from "./page-state.ts";
import { stageSavedTheme } from "./read-themes.ts";
import { copyLookPicture } from "./saved-picture.ts";
import { currentLookPicture } from "./theme-choices.ts";
import { writeCurrentLook } from "./write-look.ts";

const MAX_NAME_LENGTH = 64;
/**
 * This limits only the words taken from the name. The hyphen and the time are added afterwards, so
 * a finished id is longer than 42 characters when the name is long.
 */
const MAX_SLUG_LENGTH = 42;
const CANCEL = "[[Cancel =thm170]]";

/** An id for a new theme, derived from its name. Two themes with the same name get different ids. */
export function makeSavedThemeId(name: string, now = Date.now()): string {
  // The order of these steps matters. Lowercasing comes first because the next pattern keeps only
  // a-z, digits and hyphens, and would turn capitals into hyphens. Hyphens at the start go before
  // the cut, so that they don't use up any of the 42 characters. Those at the end go after it,
  // because the cut can fall right behind a word and leave one there.
  const words = plainThemeText(name)
    .toLowerCase()
    .replace(/[^a-z\d-]+/g, "-")
    .replace(/^-+/, "")
    .slice(0, MAX_SLUG_LENGTH)
    .replace(/-+$/, "");
  // A name with no usable characters, such as "♥", leaves an empty string here and becomes
  // "theme". The time is written in base 36 to keep it short: 36 becomes "10".
  return `${words || "theme"}-${now.toString(36)}`;
}

/** Asks for a name. Resolves with "" if the user cancels or leaves the page. */
export function promptThemeName(
  message: string,
  defaultName: string,
  title: string,
  confirmLabel: string,
  visit: AbortSignal,
): Promise<string> {
  return new Promise((resolve) => {
    const confirm = (dialog: PromptHandle) => {
      const field = dialog.textInput![0]!;
      const name = field.value.trim();
      if (name) {
        // The name has to be resolved before the dialog closes. The replaced close() below
        // resolves with "", and a promise keeps only its first result, so the other order would
        // turn each confirmed name into a cancellation.
        resolve(name);
        dialog.close();
        return;
      }
      // A blank name neither resolves nor closes anything. The dialog stays open with the cursor
      // in the field, and the caller keeps waiting.
      q(dialog.model).shake();
      field.focus();
      dialog.textInput!.info(lang("[[Enter a theme name. =thm172]]"));
    };
    const dialog = q("body").prompt(lang(message), {
      title: lang(title),
      type: "text",
      buttons: [
        [lang(CANCEL), null, "close", "cancel", "dark"],
        [lang(confirmLabel), confirm, "submit"],
      ],
    });
    // The dialog's own close() is kept and then wrapped, so that closing it through this handle
    // also settles the promise. It is called with the dialog as its receiver, since it was taken
    // off the object.
    const { close } = dialog;
    dialog.close = () => {
      close.call(dialog);
      resolve("");
    };
    // Leaving the page closes the dialog, which resolves with "". Callers therefore need no
    // separate check for an ended visit before they give up.
    visit.addEventListener("abort", () => dialog.close(), { once: true });
    const field = dialog.textInput![0]!;
    field.maxLength = MAX_NAME_LENGTH;
    // A caller without a name of its own passes "", and the field then starts with the general
    // one. Renaming passes the present name instead.
    field.value = defaultName || lang("[[Saved Theme =thm113]]");
    // The suggestion is selected so that typing replaces it.
    field.select();
  });
}

async function confirms(page: ThemePageState, title: string, message: string, label: string): Promise<boolean> {
  const choices = [
    { label: lang(CANCEL), value: false },
    { label: lang(label), value: true, primary: true },
  ];
  // Only the value true counts as consent. Any other result of the question is treated as a
  // refusal.
  return (await ask(title, lang(message), choices, page.visit)) === true;
}

/**
 * Saves the current look under a name, and prepares it to be applied. Resolves with undefined if that isn't possible.
 */
async function keepCurrentLook(
  page: ThemePageState,
  name: string,
  existing?: ThemeLibraryEntry,
): Promise<ThemeLibraryEntry | undefined> {
  page.setThemeStatus("[[Saving your look... =thfsav]]");
  const { file, report } = await writeCurrentLook(name, { description: "Private saved theme.", isPrivate: true });
  // The picture is copied before the theme is saved because it is sent along with it, and the same
  // copy goes into the page's own entry below.
  const previewDataUrl = await copyLookPicture(currentLookPicture(page.library));
  // Writing the look and copying the picture take time, and the user may have left meanwhile.
  // Throwing here ends the whole action, callers included, before the page is touched or anything
  // is saved.
  page.visit.throwIfAborted();
  // The report is shown for a success too. It has to come before the check, because the error
  // message refers the user to it.
  page.showThemeDiagnostics(report);
  if (!report.ok) {
    page.setThemeStatus("[[This look can’t be saved. The report below says why. =tspsnr]]", "error");
    return undefined;
  }
  // An existing entry lends its id, so the save and the list update below refer to that theme.
  // Without one, the name gives a new id.
  const id = existing?.id ?? makeSavedThemeId(name);
  const { manifest, theme } = await saveUserTheme({ id, name, themeFile: file.base64, previewDataUrl });
  page.visit.throwIfAborted();
  // What the server returned comes first and is then overruled by the id, picture and file used
  // here. Only the name prefers the server's version. If no theme was returned, the spread adds
  // nothing and the entry consists of the local values.
  const kept = { ...theme, id, name: theme?.name ?? name, previewDataUrl, themeFile: file.base64 };
  // An answer without themes falls back to the list the page already has, so the other saved
  // themes don't vanish from view.
  const list = manifest.themes.length ? manifest.themes : page.library.userSaved.themes;
  const themes = upsertSavedThemeEntry(list, { ...kept, storage: "account" });
  page.setSavedThemes(themes);
  // The entry is looked up in the finished list, so the one staged and returned is the one the
  // page shows. If it isn't there, the result is undefined and callers report no success.
  const entry = themes.find((each) => each.id === id);
  if (entry) await stageSavedTheme(page, entry);
  return entry;
}

export async function saveCurrentTheme(page: ThemePageState): Promise<void> {
  // The limit is checked before the name is asked for, so nobody types one in vain. Updating skips
  // this check, as it reuses the id of an existing theme.
  if (!checkSavedThemeLimit(page.library.userSaved.themes).ok) {
    const text = "[[Saved theme limit reached. Delete a private saved theme before saving another. =thm207]]";
    page.setThemeStatus(text, "error");
    return;
  }
  const name = await promptThemeName(
    "[[Give this look a name. =tspgiv]]",
    "",
    "[[Save Theme =thm171]]",
    "[[Save =thssav]]",
    page.visit,
  );
  if (!name) return;
  const entry = await keepCurrentLook(page, name);
  if (!entry) return;
  // The selection follows only after keepCurrentLook has listed and staged the theme.
  page.select({ source: "user-saved", id: entry.id });
  page.setThemeStatus(fill(lang("[[“{name}” has been saved to My Themes. =tspkep]]"), { name: entry.name }), "success");
}

export async function updateSavedTheme(page: ThemePageState, entry: ThemeLibraryEntry): Promise<void> {
  const question = "[[Update the selected theme from the current visual settings? =thm213]]";
  if (!(await confirms(page, entry.name, question, "[[Update =tspupd]]"))) return;
  if (await keepCurrentLook(page, entry.name, entry)) {
    page.setThemeStatus("[[Private saved theme updated. =thm216]]", "success");
  }
}

export async function renameSavedTheme(page: ThemePageState, entry: ThemeLibraryEntry): Promise<void> {
  const name = await promptThemeName(
    "[[What should it be called? =tspwha]]",
    entry.name,
    "[[Rename Theme =thm220]]",
    "[[Rename =tspren]]",
    page.visit,
  );
  // Cancelling, leaving the page and confirming the unchanged name all end here without a request.
  if (!name || name === entry.name) return;
  const { manifest } = await renameUserTheme(entry.id, name);
  page.visit.throwIfAborted();
  // If the answer lists no themes, the name is changed in the page's own list instead.
  applyManifest(page, manifest, () => renameSavedThemeEntry(page.library.userSaved.themes, entry.id, name));
  page.setThemeStatus("[[Private saved theme renamed. =thm221]]", "success");
}

export async function deleteSavedTheme(page: ThemePageState, entry: ThemeLibraryEntry): Promise<void> {
  const question = "[[Delete this theme from your account? Your current look won’t change. =tspdlq]]";
  if (!(await confirms(page, entry.name, question, "[[Delete =tspdel]]"))) {
    // A refusal also results when the user has left the page. The message is then left out, since
    // the visit it belongs to is over.
    if (!page.visit.aborted) {
      page.setThemeStatus("[[Delete canceled. The selected private theme was not changed. =thm225]]");
    }
    return;
  }
  const { manifest } = await deleteUserTheme(entry.id);
  page.visit.throwIfAborted();
  // Unlike after renaming, an empty answer is shown as an empty list, because deleting the last
  // theme leaves none.
  applyManifest(page, manifest, () => []);
  // The deleted theme can't stay selected, so the selection returns to the current look.
  page.select({ source: CURRENT_LOOK, id: "current" });
  const text = "[[Private saved theme deleted from this account. =thm226]]";
  page.setThemeStatus(text, "success", "[[Deleted =thm227]]");
}

/** Shows the account's new list. Its themes have to be read again before they can be applied. */
export function applyManifest(
  page: ThemePageState,
  { themes }: UserThemeManifest,
  otherwise: () => ThemeLibraryEntry[] = () => [],
): void {
  // What was read of the saved themes is dropped before the new list is shown, because a theme may
  // have changed under the same id. The fallback is a function, so it is worked out only when the
  // list is empty.
  page.forgetSavedThemes();
  page.setSavedThemes(themes.length ? themes : otherwise());
}
