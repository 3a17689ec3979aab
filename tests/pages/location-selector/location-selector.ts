/**
 * The folder selector with its preview of links, and next to it the preview from the quick bar, whose links open: `npx
 * vite tests/pages/location-selector`. "Music" can't be selected, folders without links have no preview, and the icon
 * of one link is missing. "?dim" and "?light" choose a theme, "?lang=de" a language.
 */
import "./location-selector.css";
import { installFocus } from "../../../src/core/focus/index.ts";
import { setLanguage } from "../../../src/core/texts/index.ts";
import { createFolderLocationSelector } from "../../../src/folders/location-selector/index.ts";
import { renderFolderPreview } from "../../../src/folders/preview/index.ts";
import { processIcon } from "../../../src/lists/index.ts";
import { buildFolderLocations } from "../../../src/suggestions/index.ts";
import { makeSampleTree } from "../lists/sample-tree.ts";

const REFUSED = 14;
const LINK_WITHOUT_ICON = 73;

const parameters = new URLSearchParams(location.search);
const part = (id: string) => document.getElementById(id)!;

installFocus();
for (const theme of ["dim", "light"]) {
  for (const element of [document.documentElement, document.body]) {
    element.classList.toggle(theme, parameters.has(theme));
  }
}
await setLanguage(
  { language: parameters.get("lang") ?? "en", modified: 1 },
  { writeLocal: false, writeCookie: false, applyDom: true },
);

const stacks = makeSampleTree(false);
for (const { 0: record } of Object.values(stacks).flatMap((children) => Object.values(children))) {
  record.icon = record.stack_id === LINK_WITHOUT_ICON ? "gone.svg" : record.icon.replace("sites/", "");
}
const rootLabel = parameters.get("lang") === "de" ? "Alle Ordner" : "All folders";
const locations = buildFolderLocations(stacks, rootLabel);
const iconRenderer = { processIcon };

let stop: (() => void) | undefined;

/** Shows the preview of the quick bar. */
function look(folderId: number): void {
  stop?.();
  part("look").replaceChildren();
  part("name").textContent = locations.find(({ id }) => id === folderId)!.name;
  const onBookmark = ({ nickname }: { nickname: string }) => {
    part("told").textContent = nickname;
  };
  const onKeyword = (term: string) => {
    part("told").textContent = `#${term}`;
  };
  stop = renderFolderPreview(part("look"), { stacks, folderId, iconRenderer, onBookmark, onKeyword });
}

const selector = createFolderLocationSelector(part("choice"), {
  locations,
  rootLabel,
  selectedFolderId: 42,
  previewFor: (folderId) => (stacks[folderId] ? { stacks, folderId, iconRenderer } : null),
  onSelect(folderId) {
    if (folderId === REFUSED) return false;
    look(folderId);
    return true;
  },
});
look(42);
Object.assign(window, { selector });
document.body.dataset["ready"] = "";
