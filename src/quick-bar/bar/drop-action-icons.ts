/** The icon next to a dragged item. It shows what a drop would do, and stays visible for a moment afterwards. */
import { isMotionTurnedOff } from "../../core/preferences/index.ts";
import { makeElement } from "../../core/ui/index.ts";
import type { DropAction } from "./save-drops.ts";

export type ShownAction = DropAction | "remove";

const ACTIONS: readonly ShownAction[] = ["remove", "move", "copy", "link"];
const ICONS = "drag-action-icons";

/** In milliseconds */
const RING_TIME = 900;
const FADE_TIME = 280;
const FLIGHT_TIME = 440;
const SIGN_TIME = 1260;
const REMOVAL_TIME = 1300;
const FLIGHT_STEPS = 24;
/** Four times the height of the arc along which a removed item flies into the icon, in pixels */
const ARC = 144;

function iconsOf(element: HTMLElement): HTMLElement | null {
  return element.querySelector<HTMLElement>(`:scope > .${ICONS}`);
}

/** Shows the icon of an action next to an element, or none. */
export function renderDropActionIcons(element: HTMLElement, action: ShownAction | undefined): void {
  let icons = iconsOf(element);
  if (!icons) {
    if (!action) return;
    icons = makeIcons();
    element.append(icons);
    // Makes transitions start from the initial style.
    void icons.offsetWidth;
  }
  const { dataset } = icons;
  if ((dataset["action"] ?? "") === (action ?? "")) return;
  dataset["action"] = action ?? "";
  if (!action || isMotionTurnedOff() || dataset["animatedAction"] === action) return;
  dataset["animatedAction"] = action;
  animateDropActionIcon(iconOf(icons, action));
}

/** Animates a noise and a halo around a new icon. */
function animateDropActionIcon(icon: HTMLElement, delay = 0): void {
  for (const layer of icon.querySelectorAll<HTMLElement>(".drag-action-noise, .drag-action-halo")) {
    const isNoise = layer.matches(".drag-action-noise");
    for (const earlier of layer.getAnimations()) earlier.cancel();
    const { backgroundPosition, filter, opacity } = getComputedStyle(layer);
    const { angle, peak } = isNoise ? { angle: 150, peak: 0.35 } : { angle: 0, peak: 0.3 };
    const at = (turn: number) => `hue-rotate(${angle + turn}deg)${isNoise ? " blur(0.4px)" : ""}`;
    const light: Keyframe[] = [
      { opacity, filter: filter === "none" ? at(0) : filter },
      { opacity: peak, filter: at(80), offset: 0.28 },
      { opacity: 0.8 * peak, filter: at(220), offset: 0.65 },
      { opacity: 0, filter: at(360) },
    ];
    layer.animate(light, { duration: RING_TIME, delay, easing: "ease-in-out" });
    const positions = isNoise ? [backgroundPosition, "-18px 12px", "14px -10px"] : [backgroundPosition, "8px 0", "0 0"];
    const drift = positions.map((each) => ({ backgroundPosition: each }));
    layer.animate(drift, { duration: RING_TIME, delay, fill: "backwards" });
  }
}

/**
 * The element was dropped. Its icons stay in place and fade out. For a removal, the element first flies into its icon.
 */
export function finishDropActionIcons(element: HTMLElement, isRemoval: boolean): void {
  const icons = iconsOf(element);
  if (!icons || isMotionTurnedOff()) {
    icons?.remove();
    return;
  }
  const { height, left, top, width } = icons.getBoundingClientRect();
  document.body.append(icons);
  icons.classList.add("left-behind");
  Object.assign(icons.style, { left: `${left}px`, top: `${top}px`, width: `${width}px`, height: `${height}px` });
  if (isRemoval) {
    playRemovalFlight(element, icons);
    return;
  }
  void icons.offsetWidth;
  icons.dataset["action"] = "";
  setTimeout(() => icons.remove(), FADE_TIME);
}

/** Animates the dropped element into the icon that has removed it. */
function playRemovalFlight(element: HTMLElement, icons: HTMLElement): void {
  const { height, left, top, width } = element.getBoundingClientRect();
  const sign = iconOf(icons, "remove");
  const goal = sign.getBoundingClientRect();
  const flight = makeElement("div", "shortcut-removal-flight");
  flight.ariaHidden = "true";
  const { folderId, letters } = element.dataset;
  if (letters) {
    const folder = makeElement("span", "quick-bar-letters", letters);
    folder.translate = false;
    if (folderId) flight.dataset["folderId"] = folderId;
    flight.append(folder);
  }
  const image = element.style.getPropertyValue("--drag-preview-icon");
  const place = { left: `${left}px`, top: `${top}px`, width: `${width}px`, height: `${height}px` };
  Object.assign(flight.style, { ...place, backgroundImage: image });
  document.body.append(flight);

  const dx = goal.left + goal.width / 2 - left - width / 2;
  const dy = goal.top + goal.height / 2 - top - height / 2;
  const way = Array.from({ length: FLIGHT_STEPS + 1 }, (_, step): Keyframe => {
    const part = step / FLIGHT_STEPS;
    const y = dy * part - ARC * part * (1 - part);
    const scale = (letters ? 0.5 : 1) * (1 - 0.92 * part ** 2);
    return { transform: `translate(${dx * part}px, ${y}px) scale(${scale})`, opacity: Math.min(1, (1 - part) / 0.25) };
  });
  flight.animate(way, { duration: FLIGHT_TIME, fill: "forwards" });
  const stay = [{}, { opacity: 1, offset: 0.32 }, { opacity: 1, offset: 0.58 }, { opacity: 0 }];
  sign.animate(stay, { duration: SIGN_TIME, fill: "forwards" });
  animateDropActionIcon(sign, FLIGHT_TIME - 80);
  setTimeout(() => flight.remove(), FLIGHT_TIME);
  setTimeout(() => icons.remove(), REMOVAL_TIME);
}

function iconOf(icons: HTMLElement, action: ShownAction): HTMLElement {
  return icons.querySelector<HTMLElement>(`.drag-action-${action}`)!;
}

function makeIcons(): HTMLElement {
  const icons = makeElement("div", ICONS);
  icons.ariaHidden = "true";
  for (const action of ACTIONS) {
    const icon = makeElement("span", `drag-action drag-action-${action}`);
    icon.append(makeElement("span", "drag-action-noise"), makeElement("span", "drag-action-halo"));
    icons.append(icon);
  }
  return icons;
}
