/**
 * The lists behind the settings, and how to view them while choosing a look, without an account server: `npx vite
 * tests/pages/appearance-preview`. Make the window narrow, drag a slider or a color, and press the eye. "?dim" and
 * "?light" choose a look, "?lang=de" a language, and "?off" turns the preview off.
 */
import "../../../src/core/styles/base.css";
import "../../../src/manager/header.css";
import { accountEndpoint } from "../../../src/core/addresses/endpoint.ts";
import { setLanguage } from "../../../src/core/texts/index.ts";
import { addButtonRow, makeElement, makeGlyph, type SettingsRow } from "../../../src/core/ui/index.ts";
import { definePanelStrip } from "../../../src/lists/strip/index.ts";
import { account, installSettingSender, settingsLoaded } from "../../../src/server/state/index.ts";
import { bindAppearancePreview } from "../../../src/themes/editor/index.ts";
import { makeSampleTree, SAMPLE_ACCOUNT } from "../lists/sample-tree.ts";

const TEXTS = {
  en: {
    open: "See the lists",
    picture: "Another picture",
    returnLabel: "Return to settings",
    returnHint: "Tap to return to settings",
    backgroundChangedLabel: "Background changed",
    appearanceChangedLabel: "Appearance changed",
  },
  de: {
    open: "Listen ansehen",
    picture: "Anderes Bild",
    returnLabel: "Zurück zu den Einstellungen",
    returnHint: "Tippen führt zurück zu den Einstellungen",
    backgroundChangedLabel: "Hintergrund geändert",
    appearanceChangedLabel: "Aussehen geändert",
  },
};
/**
 * The first entry is the picture on display; `showNextPicture` changes the order.
 */
const PICTURES = [
  new URL("../../../src/assets/themes/dew/background.svg", import.meta.url).href,
  new URL("../../../src/assets/themes/space-suit/background.svg", import.meta.url).href,
];
const EYE = "M2.5 12s3.5-6.5 9.5-6.5 9.5 6.5 9.5 6.5-3.5 6.5-9.5 6.5S2.5 12 2.5 12ZM12 9a3 3 0 1 0 0 6 3 3 0 0 0 0-6";

const choices = new URLSearchParams(location.search);
/**
 * Any value other than exactly "de" gives English, so `TEXTS[language]` always exists.
 */
const language = choices.get("lang") === "de" ? "de" : "en";
const texts = TEXTS[language];
await setLanguage({ language, modified: 1 }, { writeLocal: false, writeCookie: false });

/**
 * These modules are imported dynamically because static imports are evaluated before the first
 * statement of this module, and so before the language is set above.
 */
const { installBookmarks } = await import("../../../src/bookmarks/index.ts");
const { installPagePlugins } = await import("../../../src/core/page-plugins/index.ts");
const lists = await import("../../../src/lists/index.ts");
const { SettingsScreen } = await import("../../../src/settings/screen/settings-screen.ts");
installPagePlugins();
installBookmarks();
lists.installLists();
// Answers each changed setting with "saved", so the page needs no server to accept it.
installSettingSender(async () => "saved");

/**
 * If both parameters are present, "light" wins. Without either, the look is dark.
 */
const brightness = choices.has("light") ? "light" : choices.has("dim") ? "dim" : "dark";
// The account is filled by hand in place of a login. This has to come before `settingsLoaded` and
// `loadMenu` below, which start the lists.
Object.assign(account, {
  hash: SAMPLE_ACCOUNT,
  name: "Marlene Voss",
  layout: "user",
  key_check: "",
  stack: makeSampleTree(false),
  web_feeds: {},
  intParent: 0,
  url: () => `${accountEndpoint}/${SAMPLE_ACCOUNT}`,
});
Object.assign(account.settings, {
  config: {},
  ui: {},
  display: {
    brightness,
    backgroundBlur: 6,
    stackBrightness: 80,
    stackBackgroundEnabled: 1,
    stackBackgroundOpacity: 70,
  },
});
settingsLoaded();
definePanelStrip();
await lists.loadMenu(true);
// The folders open one after the other, as each call is awaited before the next begins.
for (const folder of [10, 42]) await lists.openChildStack(folder);

// ---------- Simulated settings ----------

const pictureRow: SettingsRow = {
  page: "theme",
  group: "background",
  place: 0,
  isShown: () => true,
  // `void` discards what `addButtonRow` returns, so that mounting the row yields nothing.
  mount: (row) => void addButtonRow(row, { name: texts.picture }, { label: texts.picture, press: showNextPicture }),
};
const screen = new SettingsScreen([{ name: "pictures", settings: async () => ({ rows: [pictureRow] }) }]);
const root = (await screen.load())!;
const button = makeElement("button", "settingTopButton iconButton captureFocus");
Object.assign(button, { type: "button", id: "appearancePreview", ariaLabel: texts.open });
button.append(makeGlyph(EYE));
button.style.marginLeft = "auto";
// The button goes directly in front of the close button, which must therefore exist in the loaded
// screen.
root.querySelector("#settingClose")!.before(button);
const preview = bindAppearancePreview(root, {
  ...texts,
  enabled: !choices.has("off"),
  // Without `preventScroll`, the browser would scroll the element into view when it regains the
  // focus.
  restoreFocus: (element) => element.focus({ preventScroll: true }),
});

function showNextPicture(): void {
  // Reversing the two entries in place swaps them, so the first is always the next to show. From
  // dew and space-suit, the first press shows space-suit and the second dew again. The preview
  // hears of the change only if the callback reports that the picture is shown.
  PICTURES.reverse();
  lists.setBackgroundImage({ full: PICTURES[0]! }, (isShown) => isShown && preview.backgroundChanged());
}

// The first picture is set without a callback, so the preview isn't told of a change that the user
// didn't make.
lists.setBackgroundImage({ full: PICTURES[0]! });
lists.applyAccountDisplaySettings();
screen.open(false);
// The page has to be open before its controls are queried and marked below.
await screen.openPage("theme");
const page = root.querySelector("#settingsThemePage")!;
// Marks the controls that take part in the preview. Sliders and grids also mark the accordion or
// row around them as their group; color pickers skip that step.
for (const line of page.querySelectorAll(".xyselect-line, .xyselect-grid, dovenix-color-picker")) {
  line.toggleAttribute("data-appearance-preview", true);
  if (line.matches("dovenix-color-picker")) continue;
  line.closest(".settings-control-accordion, .settingsRow")?.toggleAttribute("data-appearance-preview-group", true);
}
page.querySelector("#mixSlider")?.toggleAttribute("data-appearance-preview-latch", true);
// Set last, after all awaited steps, so a script that drives the page can wait for this attribute.
document.body.dataset["ready"] = "";
