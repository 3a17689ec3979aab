/**
 * Menus of the application, of windows and of the tray. A plain browser doesn't show them, but tests can read them and
 * choose items.
 */
import { EventEmitter } from "node:events";
import type { BrowserWindow } from "./browser-window.ts";
import { createEvent } from "./events.ts";
import { record } from "./records.ts";

type ItemType = "normal" | "separator" | "submenu" | "checkbox" | "radio";

export interface MenuItemOptions {
  id?: string;
  label?: string;
  type?: ItemType;
  role?: string;
  enabled?: boolean;
  visible?: boolean;
  checked?: boolean;
  accelerator?: string;
  click?: (item: MenuItem, window: BrowserWindow | undefined, event: object) => void;
  submenu?: MenuItemOptions[] | Menu;
}

export class MenuItem {
  readonly id: string;
  readonly type: ItemType;
  readonly role: string | undefined;
  readonly accelerator: string | undefined;
  readonly submenu: Menu | undefined;
  label: string;
  enabled: boolean;
  visible: boolean;
  checked: boolean;
  click: NonNullable<MenuItemOptions["click"]>;

  constructor(options: MenuItemOptions) {
    const { submenu } = options;
    this.submenu = Array.isArray(submenu) ? Menu.buildFromTemplate(submenu) : submenu;
    this.id = options.id ?? "";
    this.type = options.type ?? (submenu ? "submenu" : "normal");
    this.role = options.role?.toLowerCase();
    this.accelerator = options.accelerator;
    this.label = options.label ?? options.role ?? "";
    this.enabled = options.enabled ?? true;
    this.visible = options.visible ?? true;
    this.checked = options.checked ?? false;
    this.click = options.click ?? (() => {});
  }
}

/** The state of a menu for tests */
export interface MenuState {
  label: string;
  type: ItemType;
  role?: string;
  enabled: boolean;
  checked: boolean;
  submenu?: MenuState[];
}

let applicationMenu: Menu | null = null;
let openMenu: Menu | undefined;

export class Menu extends EventEmitter {
  readonly items: MenuItem[] = [];

  static buildFromTemplate(template: (MenuItemOptions | MenuItem)[]): Menu {
    const menu = new Menu();
    for (const entry of template) menu.append(entry instanceof MenuItem ? entry : new MenuItem(entry));
    return menu;
  }

  static setApplicationMenu(menu: Menu | null): void {
    applicationMenu = menu;
  }

  static getApplicationMenu(): Menu | null {
    return applicationMenu;
  }

  append(item: MenuItem): void {
    this.items.push(item);
  }

  popup(options: { callback?: () => void } = {}): void {
    openMenu = this;
    this.emit("menu-will-show", createEvent());
    this.once("menu-will-close", () => options.callback?.());
  }

  closePopup(): void {
    if (openMenu !== this) return;
    openMenu = undefined;
    this.emit("menu-will-close", createEvent());
  }

  /** Returns the visible items. */
  read(): MenuState[] {
    return this.items
      .filter((item) => item.visible)
      .map(({ label, type, role, enabled, checked, submenu }) => ({
        label,
        type,
        role,
        enabled,
        checked,
        submenu: submenu?.read(),
      }));
  }

  /** Chooses an item by the labels that lead to it, like a user. */
  choose(labels: string[], window?: BrowserWindow): void {
    const [label, ...rest] = labels;
    const item = this.items.find((entry) => entry.visible && entry.label === label);
    if (!item) throw new Error(`The menu has no entry "${label}", only ${this.read().map((entry) => entry.label)}.`);
    if (!item.enabled) throw new Error(`The menu entry "${label}" is disabled.`);
    if (rest.length > 0) {
      if (!item.submenu) throw new Error(`The menu entry "${label}" has no submenu.`);
      item.submenu.choose(rest, window);
      return;
    }
    if (item.type === "checkbox") item.checked = !item.checked;
    this.closePopup();
    // Actions for a role that Electron performs itself, such as copying, need no menu in a browser.
    if (item.role) record(`menu role ${item.role}`);
    item.click(item, window, createEvent());
  }
}

/** Returns the context menu that is currently open. */
export function getOpenMenu(): Menu | undefined {
  return openMenu;
}
