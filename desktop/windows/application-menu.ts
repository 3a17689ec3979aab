/** The application menu. macOS needs one for copy, paste, close and quit to work; elsewhere windows have no menu bar. */
import { Menu, type MenuItemConstructorOptions } from "electron";
import { IS_DEV_BUILD, IS_MAC } from "../core/index.ts";

const pageTools: MenuItemConstructorOptions[] = [
  { role: "reload" },
  { role: "forceReload" },
  { role: "toggleDevTools" },
  { type: "separator" },
];

const view: MenuItemConstructorOptions[] = [
  { role: "resetZoom" },
  { role: "zoomIn" },
  { role: "zoomOut" },
  { type: "separator" },
  { role: "togglefullscreen" },
];

/** Puts our menu in the place of the platform's default one, which offers the page tools in every build. */
export function installApplicationMenu(): void {
  const menu: MenuItemConstructorOptions[] = [
    { role: "appMenu" },
    { role: "editMenu" },
    { role: "viewMenu", submenu: IS_DEV_BUILD ? [...pageTools, ...view] : view },
    { role: "windowMenu" },
  ];
  Menu.setApplicationMenu(IS_MAC ? Menu.buildFromTemplate(menu) : null);
}
