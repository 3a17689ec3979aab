/** Navigation: the functions of keys and pointer in the lists */
import "./navigation.css";
import { clientPlatformSlug } from "../../core/preferences/index.ts";
import { formatShortcut, getAddHelperShortcut } from "../../core/shortcuts/index.ts";
import { lang } from "../../core/texts/index.ts";
import { makeElement, makeGlyph, makeKeyCap, SETTINGS_PAGE_PLACES, type SettingsPage } from "../../core/ui/index.ts";
import { playHaptic } from "../haptic.ts";
import { PAGE_ICONS } from "./page-icons.ts";

interface Section {
  readonly label: string;
  /** The keys for a function, and its description */
  readonly lines: readonly (readonly [keys: readonly string[], text: string])[];
}

function sections(): Section[] {
  const isMac = clientPlatformSlug() === "desktop-mac";
  const command = isMac ? "⌘" : "[[Ctrl =stkctr]]";
  const shift = isMac ? "⇧" : "[[Shift =stkshi]]";
  const alt = isMac ? "⌥" : "Alt";
  return [
    {
      label: "[[With the arrow keys =stnarr]]",
      lines: [
        [["↑", "↓"], "[[From row to row =stnrow]]"],
        [["→"], "[[Open a folder or the details of a bookmark, and go in =stnopn]]"],
        [["←"], "[[Back =stnbck]]"],
      ],
    },
    {
      label: "[[With other keys =stnoth]]",
      lines: [
        [["↵"], "[[Open; if it is already open, go to its page =stnent]]"],
        [["1", "…", "0"], "[[Open one of the first ten rows =stnnum]]"],
        [["A", "…", "Z"], "[[Show only rows that start with what you type =stntyp]]"],
        [[command, "F"], "[[Search =mgsrch]]"],
        [formatShortcut(getAddHelperShortcut()), "[[New bookmark =stnnew]]"],
        [[isMac ? "⌦" : "[[Del =stkdel]]"], "[[Delete =stndel]]"],
        [[alt, "↵"], "[[Select several rows =stnsev]]"],
        [[shift, "↵"], "[[Select all rows up to here =stnupt]]"],
        [[command, "X"], "[[Move the selected rows =stnmov]]"],
        [[alt, "Q"], "[[Open quick bar =qbopen]]"],
      ],
    },
    {
      label: "[[With the pointer =stnpoi]]",
      lines: [
        [["[[Drag =stkdrg]]"], "[[Move a row, also into a folder =stndrg]]"],
        [["[[Double click =stkdbl]]"], "[[Rename a folder, or open a bookmark’s page =stndbl]]"],
        [[command, "[[Click =stkclk]]"], "[[Open a page in the background =stnbgr]]"],
        [[alt, "[[Click =stkclk]]"], "[[Select several rows =stnsev]]"],
        [[shift, "[[Click =stkclk]]"], "[[Select all rows up to here =stnupt]]"],
      ],
    },
  ];
}

function addSection(body: HTMLElement, { label, lines }: Section): void {
  const section = makeElement("section", "navSection");
  const header = makeElement("button", "settingsRow nav-section-header captureFocus");
  header.type = "button";
  header.ariaExpanded = "false";
  header.append(makeElement("span", "settingsName", lang(label)), makeGlyph("m6 9 6 6 6-6"));
  header.addEventListener("click", () => {
    header.ariaExpanded = String(section.classList.toggle("open"));
    playHaptic();
  });
  const list = makeElement("dl", "settingsBody");
  for (const [keys, text] of lines) {
    // The shortcut may have been removed.
    if (!keys.length) continue;
    const names = makeElement("dt");
    names.append(...keys.map((key) => (key === "…" ? key : makeKeyCap(key))));
    list.append(names, makeElement("dd", "", lang(text)));
  }
  section.append(header, list);
  body.append(section);
}

export const navigationPage: SettingsPage = {
  name: "navigation",
  place: SETTINGS_PAGE_PLACES.navigation,
  label: "[[Navigation =d6a208]]",
  icon: PAGE_ICONS.navigation,
  isShown: () => true,
  mount(body) {
    for (const section of sections()) addSection(body, section);
  },
};
