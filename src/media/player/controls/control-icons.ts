/**
 * The icons of the player's controls and menus: one path each, in a square of 24 units. The stylesheet defines their
 * look.
 */
import { makeGlyph } from "../../../core/ui/index.ts";

const CLOSE = "M18 6 6 18 M6 6l12 12";
const PIN =
  "M12 17v5 M9 10.76a2 2 0 0 1-1.11 1.79l-1.78.9A2 2 0 0 0 5 15.24V16a1 1 0 0 0 1 1h12a1 1 0 0 0 1-1v-.76a2 2 0 0 0-1.11-1.79l-1.78-.9A2 2 0 0 1 15 10.76V7a1 1 0 0 1 1-1 2 2 0 0 0 0-4H8a2 2 0 0 0 0 4 1 1 0 0 1 1 1z";

/** By button name, and for temporary states */
export const CONTROL_ICONS = {
  loading: "M20 12a8 8 0 1 1-8-8",
  closeWindow: CLOSE,
  closePip: CLOSE,
  options: PIN,
  pin: PIN,
  previous: "M19 6v12L9 12z M5 6v12",
  play: "M8 5v14l11-7z",
  pause: "M8 5h2.5v14H8z M13.5 5H16v14h-2.5z",
  next: "M5 6v12l10-6z M19 6v12",
  video: "M2 12s4-7 10-7 10 7 10 7-4 7-10 7S2 12 2 12z M12 9a3 3 0 1 0 0 6 3 3 0 1 0 0-6",
  hideWidget:
    "M3 3l18 18 M10 5a12 12 0 0 1 2 0c6 0 10 7 10 7a22 22 0 0 1-4 4 M6 6a22 22 0 0 0-4 6s4 7 10 7a12 12 0 0 0 5-1 M9 9a4 4 0 0 0 6 6",
  detach:
    "M21 9V6a2 2 0 0 0-2-2H5a2 2 0 0 0-2 2v10a2 2 0 0 0 2 2h4 M14 13h6a1 1 0 0 1 1 1v5a1 1 0 0 1-1 1h-6a1 1 0 0 1-1-1v-5a1 1 0 0 1 1-1z",
  fullscreen: "M15 3h6v6 M21 3l-7 7 M3 21l7-7 M9 21H3v-6",
  exitFullscreen: "M9 4v5H4 M15 4v5h5 M9 20v-5H4 M15 20v-5h5",
  location: "M12 5a7 7 0 1 0 0 14 7 7 0 1 0 0-14 M12 2v3 M12 19v3 M2 12h3 M19 12h3",
  stageVisualizer: "M3 10v4 M7.5 6v12 M12 3v18 M16.5 7v10 M21 10v4",
  deleteTrack:
    "M10 11v6 M14 11v6 M19 6v14a2 2 0 0 1-2 2H7a2 2 0 0 1-2-2V6 M3 6h18 M8 6V4a2 2 0 0 1 2-2h4a2 2 0 0 1 2 2v2",
  frameIcon:
    "M5 3h14a2 2 0 0 1 2 2v14a2 2 0 0 1-2 2H5a2 2 0 0 1-2-2V5a2 2 0 0 1 2-2z M9 7a2 2 0 1 0 0 4 2 2 0 1 0 0-4 M21 15l-3.1-3.1a2 2 0 0 0-2.8 0L6 21",
  brightness:
    "M12 8a4 4 0 1 0 0 8 4 4 0 1 0 0-8 M12 2v2 M12 20v2 M4.9 4.9l1.4 1.4 M17.7 17.7l1.4 1.4 M2 12h2 M20 12h2 M6.3 17.7l-1.4 1.4 M19.1 4.9l-1.4 1.4",
  more: "M5 11a1 1 0 1 0 0 2 1 1 0 1 0 0-2 M12 11a1 1 0 1 0 0 2 1 1 0 1 0 0-2 M19 11a1 1 0 1 0 0 2 1 1 0 1 0 0-2",
} as const;
export type ControlIcon = keyof typeof CONTROL_ICONS;

/** The icons of the play order and its menu */
const ORDER_ICONS = {
  single: "M5 4h14a2 2 0 0 1 2 2v12a2 2 0 0 1-2 2H5a2 2 0 0 1-2-2V6a2 2 0 0 1 2-2z M10 9v6l5-3z",
  folder:
    "M20 20a2 2 0 0 0 2-2V8a2 2 0 0 0-2-2h-7.9a2 2 0 0 1-1.69-.9L9.6 3.9A2 2 0 0 0 7.93 3H4a2 2 0 0 0-2 2v13a2 2 0 0 0 2 2z",
  tree: "M4 3v14a2 2 0 0 0 2 2h6 M4 8h8 M12 5h8v6h-8z M12 16h8v6h-8z",
  search: "M11 4a7 7 0 1 0 0 14 7 7 0 1 0 0-14 M20 20l-4-4",
  repeat: "m17 2 4 4-4 4 M3 11v-1a4 4 0 0 1 4-4h14 M7 22l-4-4 4-4 M21 13v1a4 4 0 0 1-4 4H3",
  shuffle:
    "m18 14 4 4-4 4 M18 2l4 4-4 4 M2 18h2a4 4 0 0 0 3.3-1.7l5.4-8.6A4 4 0 0 1 16 6h6 M2 6h2a4 4 0 0 1 3.6 2.2 M22 18h-6a4 4 0 0 1-3.3-1.8l-.4-.5",
  randomFolders:
    "M10 20H4a2 2 0 0 1-2-2V5a2 2 0 0 1 2-2h3.9a2 2 0 0 1 1.7.9l.8 1.2a2 2 0 0 0 1.7.9H20a2 2 0 0 1 2 2v2 M13 20h1.5l4-6H22 M13 14h1.5l4 6H22 M20 12l2 2-2 2 M20 18l2 2-2 2",
  target: "M12 3a9 9 0 1 0 0 18 9 9 0 1 0 0-18 M12 8a4 4 0 1 0 0 8 4 4 0 1 0 0-8",
  players: "M3 6h18 M3 12h9 M3 18h9 M16 12v7l5-3.5z",
  box: "M6 4h12a2 2 0 0 1 2 2v12a2 2 0 0 1-2 2H6a2 2 0 0 1-2-2V6a2 2 0 0 1 2-2z",
  boxTicked: "M6 4h12a2 2 0 0 1 2 2v12a2 2 0 0 1-2 2H6a2 2 0 0 1-2-2V6a2 2 0 0 1 2-2z M8 12.5l3 3 5.5-6.5",
  back: "m15 18-6-6 6-6",
  reset: "M3 12a9 9 0 1 0 3-6.7L3 8 M3 3v5h5",
} as const;
export type OrderIcon = keyof typeof ORDER_ICONS;

/** Replaces the content of an element with an icon, unless it already shows it. */
export function setControlIcon(element: HTMLElement, name: ControlIcon): void {
  if (element.dataset["icon"] === name) return;
  element.dataset["icon"] = name;
  element.replaceChildren(makeGlyph(CONTROL_ICONS[name]));
}

/** The icon of a line in a menu */
export function makeOrderIcon(name: OrderIcon): SVGSVGElement {
  return makeGlyph(ORDER_ICONS[name]);
}
