/**
 * Makes a video brighter or darker, with a separate value for each place where videos are shown. The media session
 * applies every change and saves the slider's final value.
 */
import type { KeySuffixedStorage } from "../state/index.ts";

export const VIDEO_BRIGHTNESS_RANGE = { min: -100, max: 100, step: 5 } as const;

/** The floating panel, the desktop's small window, and the stage */
const SURFACES = ["pip", "window", "stage"] as const;
export type BrightnessSurface = (typeof SURFACES)[number];

const KEY = "dovenix_media_brightness";
const FILTERED = "media-brightness-filter";
const SVG = "http://www.w3.org/2000/svg";

/** Where a video is shown */
export interface VideoPlace {
  video: boolean;
  staged: boolean;
  compact: boolean;
  widgetVisible: boolean;
  pinned: boolean;
  floating: boolean;
}

/** The surface whose brightness applies; null if it can't be changed there */
export function videoBrightnessSurface(place: VideoPlace): BrightnessSurface | null {
  if (!place.video) return null;
  if (place.staged) return "stage";
  if (place.compact) return place.widgetVisible ? "window" : null;
  return place.pinned && place.floating ? "pip" : null;
}

export function clampVideoBrightness(value: unknown): number {
  const whole = Math.round(Number(value));
  const { max, min } = VIDEO_BRIGHTNESS_RANGE;
  return Number.isFinite(whole) ? Math.min(max, Math.max(min, whole)) : 0;
}

const isSurface = (surface: unknown): surface is BrightnessSurface => SURFACES.includes(surface as BrightnessSurface);

function readAll(store: KeySuffixedStorage | null): Record<string, unknown> {
  try {
    const stored: unknown = JSON.parse(store?.getItem(KEY) ?? "{}");
    return typeof stored === "object" && stored && !Array.isArray(stored) ? { ...stored } : {};
  } catch (error) {
    console.warn("[media brightness] Could not read the brightness.", error);
    return {};
  }
}

/** 0 leaves the video unchanged. */
export function readVideoBrightness(store: KeySuffixedStorage | null, surface: BrightnessSurface | null): number {
  return isSurface(surface) ? clampVideoBrightness(readAll(store)[surface]) : 0;
}

export function saveVideoBrightness(
  store: KeySuffixedStorage | null,
  surface: BrightnessSurface | null,
  value: number,
): void {
  if (!store || !isSurface(surface)) return;
  const all = readAll(store);
  const brightness = clampVideoBrightness(value);
  if (brightness) all[surface] = brightness;
  else delete all[surface];
  try {
    if (Object.keys(all).length) store.setItem(KEY, JSON.stringify(all));
    else store.removeItem(KEY);
  } catch (error) {
    console.warn("[media brightness] Could not save the brightness.", error);
  }
}

/** WebKit ignores SVG filters on videos, and there is no way to ask whether a browser does. */
const drawsCurves = !navigator.vendor.startsWith("Apple");

const idOfHost = new WeakMap<HTMLElement, string>();
let count = 0;

/** A curve instead of a factor brightens the dark parts without changing white. */
function curveFor(host: HTMLElement, exponent: number, amplitude: number): string {
  const id = idOfHost.get(host) ?? `media-brightness-curve-${++count}`;
  idOfHost.set(host, id);
  let filter = document.getElementById(id);
  if (!filter) {
    let holder = document.querySelector(".media-brightness-curves");
    if (!holder) {
      holder = document.createElementNS(SVG, "svg");
      holder.setAttribute("class", "media-brightness-curves");
      holder.setAttribute("aria-hidden", "true");
      holder.setAttribute("width", "0");
      holder.setAttribute("height", "0");
      document.body.append(holder);
    }
    const made = document.createElementNS(SVG, "filter");
    made.id = id;
    made.setAttribute("color-interpolation-filters", "sRGB");
    const transfer = document.createElementNS(SVG, "feComponentTransfer");
    for (const channel of ["R", "G", "B"]) {
      const curve = document.createElementNS(SVG, `feFunc${channel}`);
      curve.setAttribute("type", "gamma");
      curve.setAttribute("offset", "0");
      transfer.append(curve);
    }
    made.append(transfer);
    holder.append(made);
    filter = document.getElementById(id)!;
  }
  for (const curve of filter.firstElementChild!.children) {
    curve.setAttribute("exponent", exponent.toFixed(4));
    curve.setAttribute("amplitude", amplitude.toFixed(4));
  }
  return id;
}

/** Applies this brightness to the player. */
export function applyVideoBrightness(host: HTMLElement, value: number): void {
  const factor = clampVideoBrightness(value) / 100;
  if (!factor && !host.classList.contains(FILTERED)) return;
  host.classList.toggle(FILTERED, factor !== 0);
  if (!factor) host.style.removeProperty("--media-brightness");
  else if (factor < 0 || !drawsCurves) {
    host.style.setProperty("--media-brightness", `brightness(${Math.max(0.001, 1 + factor)})`);
  } else {
    const id = curveFor(host, 1 / (1 + 4 * factor), 1 + 0.5 * factor);
    host.style.setProperty("--media-brightness", `url("#${id}") saturate(${1 + 0.3 * factor})`);
  }
}

/** Removes the filter of this player. */
export function removeVideoBrightnessFilter(host: HTMLElement): void {
  const id = idOfHost.get(host);
  if (id) document.getElementById(id)?.remove();
}
