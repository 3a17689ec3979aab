/** Exporting and deleting bookmarks. Another subsystem adds importing them. */
import {
  addButtonRow,
  SETTINGS_PAGE_PLACES,
  type SettingsButton,
  type SettingsPage,
  type SettingsRow,
  type SettingsText,
} from "../../core/ui/index.ts";
import { isPublicPage } from "../../server/state/index.ts";
import { exportBookmarks } from "../../transfer/index.ts";
import { askToDeleteBookmarks } from "./delete-bookmarks.ts";
import { PAGE_ICONS } from "./page-icons.ts";

export const dataPage: SettingsPage = {
  name: "import",
  place: SETTINGS_PAGE_PLACES.import,
  label: "[[Data =d6a205]]",
  icon: PAGE_ICONS.import,
  groups: [
    { name: "in", label: "[[Import =stgdin]]" },
    { name: "out", label: "[[Export =stgdou]]" },
    { name: "clear", label: "[[Delete =stgdcl]]" },
  ],
  isShown: () => !isPublicPage(),
};

function row(group: string, place: number, text: SettingsText, button: SettingsButton): SettingsRow {
  return {
    page: "import",
    group,
    place,
    isShown: () => !isPublicPage(),
    mount: (holder) => void addButtonRow(holder, text, button),
  };
}

export const dataRows: readonly SettingsRow[] = [
  row(
    "out",
    10,
    { name: "[[All bookmarks =stexal]]", hint: "[[A file that any browser can import. =stexah]]" },
    {
      id: "exportAll",
      label: "[[Export =stexpo]]",
      press: ({ currentTarget }) => exportBookmarks("file", currentTarget as HTMLElement),
    },
  ),
  row(
    "out",
    20,
    { name: "[[As a table =stexta]]", hint: "[[CSV, for spreadsheets. =stexth]]" },
    {
      id: "exportTable",
      label: "[[Export =stexpo]]",
      press: ({ currentTarget }) => exportBookmarks("table", currentTarget as HTMLElement),
    },
  ),
  row(
    "clear",
    10,
    { name: "[[Delete all bookmarks =stdela]]", hint: "[[Asks first. This can’t be undone. =stdelh]]" },
    { id: "deleteBookmarks", label: "[[Delete … =stdelb]]", look: "loss", press: askToDeleteBookmarks },
  ),
];
