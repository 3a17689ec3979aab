/** The line on the page "Data" of the settings that takes all bookmarks along as shortcut files. */
import type { StackMap } from "../../../shared/bookmarks/index.ts";
import { showHardMessage } from "../../core/notices/index.ts";
import { q } from "../../core/q/index.ts";
import { lang } from "../../core/texts/index.ts";
import { addButtonRow, installButtonLoader, type SettingsRow } from "../../core/ui/index.ts";
import { wholeTreeOpen } from "../../encryption/index.ts";
import { account, isPublicPage } from "../../server/state/index.ts";
import { countDocuments, ownItems } from "../own-items.ts";
import type { ShortcutPlatform } from "./shortcut-files.ts";

const LABELS: Readonly<Record<ShortcutPlatform, string>> = { windows: "Windows", macos: "Mac", linux: "Linux" };

/** Few people want files for Linux who don't have it before them. */
function offeredPlatforms(): ShortcutPlatform[] {
  return navigator.userAgent.includes("X11") ? ["windows", "macos", "linux"] : ["windows", "macos"];
}

/** The tree without what stays here: documents, and what belongs to others. */
function treeToExport(tree: StackMap): StackMap {
  const folders = Object.keys(tree).map((id) => {
    const items = ownItems(tree, Number(id)).map((item) => [item.stack_id, [item]]);
    return [id, Object.fromEntries(items)];
  });
  return Object.fromEntries(folders);
}

async function exportShortcuts(button: HTMLElement): Promise<void> {
  if (button.ariaBusy === "true") return;
  const platform = button.dataset["platform"] as ShortcutPlatform;
  const { hash } = account;
  installButtonLoader();
  q(button).buttonLoading();
  try {
    const [{ exportShortcutZip }] = await Promise.all([import("./export-shortcut-zip.ts"), wholeTreeOpen()]);
    // Somebody may have opened another account meanwhile.
    if (account.hash !== hash) return;
    const documents = countDocuments(account.stack);
    await exportShortcutZip(treeToExport(account.stack), platform, {
      untitled: lang("[[Untitled =imunti]]"),
      archive: lang("[[Dovenix bookmarks =gexarc]]"),
    });
    if (!documents) return;
    showHardMessage(lang("[[Your folders and links are in the file. Text documents stay in Dovenix. =gexdoc]]"));
  } catch (error) {
    console.error("The shortcut files could not be exported.", error);
    showHardMessage(lang("[[The archive could not be made. Please try again. =gexzip]]"));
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
      { name: "[[As shortcut files =gexshc]]", hint: "[[Folders as on your disk, in one archive. =gexshh]]" },
      ...platforms.map((platform) => ({
        label: LABELS[platform],
        press: ({ currentTarget }: MouseEvent) => exportShortcuts(currentTarget as HTMLElement),
      })),
    );
    for (const [index, button] of buttons.entries()) button.dataset["platform"] = platforms[index];
  },
};
