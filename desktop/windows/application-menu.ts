/**
 * The application menu. macOS requires one for copying, pasting, closing and quitting; on other systems, windows have
 * no menu bar.
 */
import { Menu, type MenuItemConstructorOptions } from "electron";
import { DESKTOP_APP_NAME, IS_DEV_BUILD, IS_MAC, tDesktop } from "../core/index.ts";

const separator: MenuItemConstructorOptions = { type: "separator" };

const pageTools: MenuItemConstructorOptions[] = [
  { role: "reload" },
  { role: "forceReload" },
  { role: "toggleDevTools" },
  separator,
];

/** Returns the menus of macOS in the system's language. Electron's own labels are always English. */
function macMenus(): MenuItemConstructorOptions[] {
  const name = DESKTOP_APP_NAME;
  const application: MenuItemConstructorOptions[] = [
    { role: "about", label: tDesktop("[[About {name} =mnu001]]", { name }) },
    separator,
    { role: "services", label: tDesktop("[[Services =mnu002]]") },
    separator,
    { role: "hide", label: tDesktop("[[Hide {name} =mnu003]]", { name }) },
    { role: "hideOthers", label: tDesktop("[[Hide Others =mnu004]]") },
    { role: "unhide", label: tDesktop("[[Show All =mnu005]]") },
    separator,
    { role: "quit", label: tDesktop("[[Quit {name} =nl0nia]]", { name }) },
  ];
  const substitutions: MenuItemConstructorOptions[] = [
    { role: "showSubstitutions", label: tDesktop("[[Show Substitutions =mnu006]]") },
    separator,
    { role: "toggleSmartQuotes", label: tDesktop("[[Smart Quotes =mnu007]]") },
    { role: "toggleSmartDashes", label: tDesktop("[[Smart Dashes =mnu008]]") },
    { role: "toggleTextReplacement", label: tDesktop("[[Text Replacement =mnu009]]") },
  ];
  const speech: MenuItemConstructorOptions[] = [
    { role: "startSpeaking", label: tDesktop("[[Start Speaking =mnu010]]") },
    { role: "stopSpeaking", label: tDesktop("[[Stop Speaking =mnu011]]") },
  ];
  const edit: MenuItemConstructorOptions[] = [
    { role: "undo", label: tDesktop("[[Undo =mnu012]]") },
    { role: "redo", label: tDesktop("[[Redo =mnu013]]") },
    separator,
    { role: "cut", label: tDesktop("[[Cut =txtcut]]") },
    { role: "copy", label: tDesktop("[[Copy =txtcpy]]") },
    { role: "paste", label: tDesktop("[[Paste =txtpst]]") },
    { role: "pasteAndMatchStyle", label: tDesktop("[[Paste and Match Style =mnu014]]") },
    { role: "delete", label: tDesktop("[[Delete =mnu015]]") },
    { role: "selectAll", label: tDesktop("[[Select All =txtall]]") },
    separator,
    { label: tDesktop("[[Substitutions =mnu016]]"), submenu: substitutions },
    { label: tDesktop("[[Speech =mnu017]]"), submenu: speech },
  ];
  const view: MenuItemConstructorOptions[] = [
    { role: "resetZoom", label: tDesktop("[[Actual Size =mnu018]]") },
    { role: "zoomIn", label: tDesktop("[[Zoom In =mnu019]]") },
    { role: "zoomOut", label: tDesktop("[[Zoom Out =mnu020]]") },
    separator,
    { role: "togglefullscreen", label: tDesktop("[[Toggle Full Screen =mnu021]]") },
  ];
  const window: MenuItemConstructorOptions[] = [
    { role: "minimize", label: tDesktop("[[Minimize =mnu022]]") },
    { role: "zoom", label: tDesktop("[[Zoom =mnu023]]") },
    separator,
    { role: "front", label: tDesktop("[[Bring All to Front =mnu024]]") },
  ];
  return [
    { role: "appMenu", submenu: application },
    {
      role: "fileMenu",
      label: tDesktop("[[File =mnu025]]"),
      submenu: [{ role: "close", label: tDesktop("[[Close Window =mnu026]]") }],
    },
    { role: "editMenu", label: tDesktop("[[Edit =mnu027]]"), submenu: edit },
    {
      role: "viewMenu",
      label: tDesktop("[[View =mnu028]]"),
      submenu: IS_DEV_BUILD ? [...pageTools, ...view] : view,
    },
    { role: "windowMenu", label: tDesktop("[[Window =mnu029]]"), submenu: window },
  ];
}

/** Replaces Electron's default menu, which contains developer tools in every build. */
export function installApplicationMenu(): void {
  Menu.setApplicationMenu(IS_MAC ? Menu.buildFromTemplate(macMenus()) : null);
}
