/**
 * The application menu. macOS requires one for copying, pasting, closing and quitting; on other systems, windows have
 * no menu bar.
 */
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

/** Replaces Electron's default menu, which contains developer tools in every build. */
export function installApplicationMenu(): void {
  const menu: MenuItemConstructorOptions[] = [
    { role: "appMenu" },
    { role: "fileMenu" },
    { role: "editMenu" },
    { role: "viewMenu", submenu: IS_DEV_BUILD ? [...pageTools, ...view] : view },
    { role: "windowMenu" },
  ];
  Menu.setApplicationMenu(IS_MAC ? Menu.buildFromTemplate(menu) : null);
}
