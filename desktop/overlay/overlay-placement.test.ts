import { expect, it, vi } from "vitest";
import type { DesktopOverlaySize } from "../../shared/desktop/records.ts";

vi.mock("electron", () => import("../testing/electron.ts"));

const { overlayBounds } = await import("./overlay-placement.ts");

type Area = [x: number, y: number, width: number, height: number];
const FULL_HD: Area = [0, 0, 1920, 1040];

it.each<[DesktopOverlaySize, Area, Area]>([
  ["default", FULL_HD, [241, 21, 1438, 998]],
  ["compact", FULL_HD, [496, 198, 929, 645]],
  ["large", FULL_HD, [271, 57, 1379, 926]],
  ["full", FULL_HD, [10, 10, 1900, 1020]],
  ["left-sidebar", FULL_HD, [0, 0, 730, 1040]],
  ["right-sidebar", FULL_HD, [1190, 0, 730, 1040]],
  ["top-half", FULL_HD, [0, 0, 1920, 520]],
  ["bottom-half", FULL_HD, [0, 520, 1920, 520]],
  // A second display to the left, below a menu bar
  ["right-sidebar", [-1280, 25, 1280, 775], [-486, 25, 486, 775]],
  ["default", [-1280, 25, 1280, 775], [-1280, 25, 1280, 775]],
  // Smaller than the minimum size of the window
  ["compact", [0, 0, 800, 600], [-30, -10, 860, 620]],
  ["right-sidebar", [0, 0, 400, 300], [-20, 0, 420, 360]],
])("places the overlay with the size %s on the area %j at %j", (mode, [x, y, width, height], expected) => {
  const bounds = overlayBounds(mode, { x, y, width, height });
  expect([bounds.x, bounds.y, bounds.width, bounds.height]).toEqual(expected);
});
