/** The row for exporting all bookmarks as shortcut files, on the "Data" page of the settings */
import type { StackChildren, StackMap } from "../../../shared/bookmarks/index.ts";
import { codeOf, REQUEST_CANCELED } from "../../core/errors/index.ts";
import { showHardMessage } from "../../core/notices/index.ts";
import { q } from "../../core/q/index.ts";
import { lang } from "../../core/texts/index.ts";
import { addButtonRow, installButtonLoader, type SettingsRow } from "../../core/ui/index.ts";
import { account, isPublicPage, startLongTask } from "../../server/state/index.ts";
import { countDocuments, ownItems } from "../own-items.ts";
import { waitForWholeAccount } from "../whole-account.ts";
import type { ShortcutPlatform } from "./shortcut-files.ts";

const LABELS: Readonly<Record<ShortcutPlatform, string>> = { windows: "Windows", macos: "Mac", linux: "Linux" };

/** Files for Linux are only offered on Linux, because few other users need them. */
function offeredPlatforms(): ShortcutPlatform[] {
  return navigator.userAgent.includes("X11") ? ["windows", "macos", "linux"] : ["windows", "macos"];
}

/** Returns the tree without documents and without items of other users, which can't be exported. */
async function treeToExport(tree: StackMap): Promise<StackMap> {
  const nextTurn = startLongTask();
  const left: Record<number, StackChildren> = {};
  for (const id of Object.keys(tree).map(Number)) {
    left[id] = Object.fromEntries(ownItems(tree, id).map((item) => [item.stack_id, [item]]));
    await nextTurn();
  }
  return left;
}

async function exportShortcuts(button: HTMLElement): Promise<void> {
  if (button.ariaBusy === "true") return;
  const platform = button.dataset["platform"] as ShortcutPlatform;
  const { hash } = account;
  installButtonLoader();
  q(button).buttonLoading();
  try {
    const [{ exportShortcutZip }] = await Promise.all([import("./export-shortcut-zip.ts"), waitForWholeAccount()]);
    // Another account may have been opened in the meantime.
    if (account.hash !== hash) return;
    const { stack } = account;
    await exportShortcutZip(await treeToExport(stack), platform, {
      untitled: lang("[[Untitled =imunti]]"),
      archive: lang("[[Dovenix bookmarks =gexarc]]"),
    });
    if (!countDocuments(stack)) return;
    showHardMessage(lang("[[Your folders and links are in the file. Text documents stay in Dovenix. =gexdoc]]"));
  } catch (error) {
    if (codeOf(error) === REQUEST_CANCELED) return;
    console.error("The shortcut files could not be exported.", error);
    showHardMessage(lang("[[The archive could not be created. Please try again. =gexzip]]"));
  } finally {
    q(button).buttonStopLoading();
  }
}

export const shortcutRow: SettingsRow = {
  page: "import",
  group: "out",
  place: 30,
  isShown: () => !isPublicPage(),
  mount(holder) {
    const platforms = offeredPlatforms();
    const { buttons } = addButtonRow(
      holder,
      { name: "[[As shortcut files =gexshc]]", hint: "[[One archive, with the same folders. =gexshh]]" },
      ...platforms.map((platform) => ({
        label: LABELS[platform],
        press: ({ currentTarget }: MouseEvent) => exportShortcuts(currentTarget as HTMLElement),
      })),
    );
    for (const [index, button] of buttons.entries()) button.dataset["platform"] = platforms[index];
  },
};
