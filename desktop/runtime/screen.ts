/** The displays, as reported by Chromium at the start or set by a test. */
import type { Chromium } from "./chromium.ts";
import { RuntimeEmitter } from "./events.ts";

export interface Rectangle {
  x: number;
  y: number;
  width: number;
  height: number;
}

export interface Display {
  id: number;
  label: string;
  bounds: Rectangle;
  /** Without task bars and menu bars */
  workArea: Rectangle;
  size: { width: number; height: number };
  workAreaSize: { width: number; height: number };
  scaleFactor: number;
  rotation: number;
  internal: boolean;
}

/**
 * The area that both rectangles share. Each side is the smaller end minus the larger start, so it
 * is negative when there is a gap. Both sides are tested, since two negative ones would multiply
 * to a positive area.
 */
function overlap(first: Rectangle, second: Rectangle): number {
  const width = Math.min(first.x + first.width, second.x + second.width) - Math.max(first.x, second.x);
  const height = Math.min(first.y + first.height, second.y + second.height) - Math.max(first.y, second.y);
  return width > 0 && height > 0 ? width * height : 0;
}

/**
 * Zero inside the area or on its edge, otherwise the straight distance to the nearest edge or
 * corner. For an area of 1920 × 1080 at the origin, the point (1923, 1084) gives 3 and 4, so 5.
 */
function distance(point: { x: number; y: number }, area: Rectangle): number {
  const x = Math.max(area.x - point.x, 0, point.x - (area.x + area.width));
  const y = Math.max(area.y - point.y, 0, point.y - (area.y + area.height));
  return Math.hypot(x, y);
}

class Screen extends RuntimeEmitter {
  #displays: Display[] = [];
  #cursor = { x: 0, y: 0 };

  constructor() {
    super("the screen", ["display-added", "display-removed", "display-metrics-changed"]);
  }

  async read(chromium: Chromium): Promise<void> {
    // The session needs a page to attach to, so at least one must be open by now.
    const page = chromium.context.pages()[0]!;
    const cdp = await chromium.context.newCDPSession(page);
    const { screenInfos } = await cdp.send("Emulation.getScreenInfos");
    await cdp.detach();
    this.setDisplays(
      screenInfos.map((info) => ({
        bounds: { x: info.left, y: info.top, width: info.width, height: info.height },
        workArea: { x: info.availLeft, y: info.availTop, width: info.availWidth, height: info.availHeight },
        scaleFactor: info.devicePixelRatio,
      })),
    );
  }

  /** Sets the displays reported by Chromium or a test. The first one is the primary display. */
  setDisplays(displays: { bounds: Rectangle; workArea: Rectangle; scaleFactor?: number }[]): void {
    // Ids follow the order of the list, so a display that changes its position there also changes
    // its id.
    this.#displays = displays.map(({ bounds, workArea, scaleFactor = 1 }, index) => ({
      id: index + 1,
      label: `Display ${index + 1}`,
      bounds,
      workArea,
      size: { width: bounds.width, height: bounds.height },
      workAreaSize: { width: workArea.width, height: workArea.height },
      scaleFactor,
      rotation: 0,
      internal: false,
    }));
    this.emit("display-metrics-changed", {}, this.#displays[0], ["bounds", "workArea"]);
  }

  /** Only tests set the position of the mouse. */
  setCursor(point: { x: number; y: number }): void {
    this.#cursor = point;
  }

  getCursorScreenPoint(): { x: number; y: number } {
    // A copy, so that callers can't move the stored cursor.
    return { ...this.#cursor };
  }

  getPrimaryDisplay(): Display {
    const primary = this.#displays[0];
    if (!primary) throw new Error("The screen can't be queried before the application is ready.");
    return primary;
  }

  getDisplayMatching(area: Rectangle): Display {
    // A display must overlap more than the best so far, starting at 0, so a tie keeps the earlier
    // one and mere contact doesn't count. With two displays 1920 wide side by side, an area from x
    // = 1800 to 2200 covers 120 and 280, which selects the second.
    const best = this.#displays.reduce<Display | undefined>(
      (found, display) => (overlap(display.bounds, area) > (found ? overlap(found.bounds, area) : 0) ? display : found),
      undefined,
    );
    // An area outside all displays is matched by its centre.
    return best ?? this.getDisplayNearestPoint({ x: area.x + area.width / 2, y: area.y + area.height / 2 });
  }

  getDisplayNearestPoint(point: { x: number; y: number }): Display {
    // Starting with the primary display makes it win ties, and throws while the list is empty.
    return this.#displays.reduce(
      (found, display) => (distance(point, display.bounds) < distance(point, found.bounds) ? display : found),
      this.getPrimaryDisplay(),
    );
  }
}

export const screen = new Screen();
