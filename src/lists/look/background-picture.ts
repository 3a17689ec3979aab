/**
 * The picture behind the manager page of an account or a public collection. If its motion is turned on, it follows the
 * lists.
 */
import "./look.css";
import { serverAddress } from "../../core/addresses/index.ts";
import { isMotionTurnedOff } from "../../core/preferences/index.ts";
import { account } from "../../server/state/index.ts";
import { panelStrip } from "../panels/panels.ts";
import {
  type BackgroundDone,
  type BackgroundImage,
  type BackgroundImageLoader,
  createBackgroundImageLoader,
} from "./background-image-loader.ts";

/** How far the picture moves while the lists scroll from one end to the other, in pixels */
const MOTION = 20;

/** The current picture, and the loader for the current screen's layers */
let shown: BackgroundImage | undefined;
let loader: BackgroundImageLoader | undefined;

function layer(id: string): HTMLElement | null {
  return document.querySelector<HTMLElement>(`#${id}`);
}

/** Shows a picture and notes it in the display settings. `done` is called with whether the picture is on screen. */
export function setBackgroundImage(image: BackgroundImage, done?: BackgroundDone): void {
  const [background, preview] = [layer("background"), layer("backgroundPreload")];
  if (!background || !preview) {
    done?.(false);
    return;
  }
  account.settings.display["background-image"] = JSON.stringify(image);
  shown = { full: pictureAddress(image.full), ...(image.thumb && { thumb: pictureAddress(image.thumb) }) };
  document.body.classList.add("has-background-image");
  loader ??= createBackgroundImageLoader({
    background,
    preview,
    isCurrent: ({ full }) => background.isConnected && shown?.full === full,
  });
  loader.set(shown, done);
  window.addEventListener("dovenix-viewport-scroll", followLists);
  followSoon();
}

export function clearBackgroundImage(): void {
  shown = undefined;
  document.body.classList.remove("has-background-image");
  loader?.clear();
  window.removeEventListener("dovenix-viewport-scroll", followLists);
}

/** Sets whether the picture moves with the lists. */
export function setBackgroundMotion(value: unknown): void {
  document.body.classList.toggle("backgroundMotion", Number(value) === 1);
  if (shown) followSoon();
}

/** The next screen has its own layers, so it needs another loader. */
export function releaseBackgroundImage(): void {
  clearBackgroundImage();
  loader = undefined;
}

/** Returns the picture in the display settings, undefined if there is none or it can't be read. */
export function storedBackgroundImage(): BackgroundImage | undefined {
  const text = account.settings.display?.["background-image"];
  if (typeof text !== "string" || !text) return undefined;
  try {
    const image = JSON.parse(text) as Partial<BackgroundImage> | null;
    return typeof image?.full === "string" && image.full ? (image as BackgroundImage) : undefined;
  } catch {
    return undefined;
  }
}

/** Pictures that are stored on the server are given by their path. */
function pictureAddress(address: string): string {
  return new URL(address, serverAddress).href;
}

let frame = 0;

/**
 * Waits for the next frame: the page may be changing its whole look, and measuring the lists in between would force an
 * extra layout.
 */
function followSoon(): void {
  cancelAnimationFrame(frame);
  frame = requestAnimationFrame(followLists);
}

function followLists(): void {
  const background = layer("background");
  if (!background) return;
  const moves = document.body.classList.contains("backgroundMotion") && !isMotionTurnedOff();
  const { clientHeight, clientWidth, scrollHeight, scrollLeft, scrollTop, scrollWidth } = panelStrip().scrollPort;
  const shift = (position: number, range: number) => (moves && range > 0 ? (-MOTION * position) / range : 0);
  const x = shift(scrollLeft, scrollWidth - clientWidth);
  const y = shift(scrollTop, scrollHeight - clientHeight);
  background.style.transform = x || y ? `translate3d(${x}px, ${y}px, 0)` : "";
}
