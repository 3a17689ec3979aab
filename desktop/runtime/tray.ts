/** Icons in the system's tray. Tests can read and click them. */
import { createEvent, RuntimeEmitter } from "./events.ts";
import type { Menu, MenuState } from "./menu.ts";
import { NativeImage, nativeImage } from "./native-image.ts";

export interface TrayState {
  toolTip: string;
  /** The icon as a data URL, for comparing and viewing it */
  image: string;
  isTemplateImage: boolean;
  menu: MenuState[];
}

const trays = new Set<Tray>();

export class Tray extends RuntimeEmitter {
  #image: NativeImage;
  #toolTip = "";
  #menu: Menu | null = null;
  /** The last menu that was opened, for applications that don't set one */
  #shown: Menu | undefined;

  constructor(image: NativeImage | string) {
    super("the tray", ["click", "double-click", "right-click"]);
    this.#image = toImage(image);
    trays.add(this);
  }

  destroy(): void {
    trays.delete(this);
  }

  isDestroyed(): boolean {
    return !trays.has(this);
  }

  setImage(image: NativeImage | string): void {
    this.#image = toImage(image);
  }

  setToolTip(toolTip: string): void {
    this.#toolTip = toolTip;
  }

  setContextMenu(menu: Menu | null): void {
    this.#menu = menu;
  }

  popUpContextMenu(menu?: Menu): void {
    this.#shown = menu ?? this.#menu ?? undefined;
    this.#shown?.popup();
  }

  getBounds(): { x: number; y: number; width: number; height: number } {
    return { x: 0, y: 0, ...this.#image.getSize() };
  }

  /** Clicks the icon like a user. */
  click(button: "left" | "right" = "left"): void {
    this.emit(button === "left" ? "click" : "right-click", createEvent(), this.getBounds(), { x: 0, y: 0 });
  }

  get menu(): Menu | undefined {
    return this.#menu ?? this.#shown;
  }

  read(): TrayState {
    return {
      toolTip: this.#toolTip,
      image: this.#image.toDataURL(),
      isTemplateImage: this.#image.isTemplateImage(),
      menu: this.menu?.read() ?? [],
    };
  }
}

function toImage(image: NativeImage | string): NativeImage {
  return image instanceof NativeImage ? image : nativeImage.createFromPath(image);
}

/** Returns the tray icon. An application has only one. */
export function getTray(): Tray | undefined {
  return [...trays][0];
}
