/**
 * Shows that a drop would go into a folder. The folder fills with its colour from where the pointer came in, and full, it
 * opens, so that the drag can go on inside. Left earlier, it empties again.
 */
import { isMotionTurnedOff } from "../../../core/preferences/index.ts";
import { CENTRE, type GlowOrigin, makeGlow, originAt, placeGlow } from "./glow.ts";

/** How long the pointer stays on a folder until it opens, in milliseconds. */
const FOLDER_COMMIT_DELAY = 1200;
/** Until then the light begins where the pointer is; then it has begun. */
const ORIGIN_TIME = 150;
const FADE_TIME = 250;
/** Times the way to the row's farthest corner: the light has a soft edge. */
const REACH = 1.1;

/** The preview that a folder's row shows, also while its light still shrinks. */
const previews = new WeakMap<HTMLElement, FolderDropPreview>();

export class FolderDropPreview {
  readonly folder: HTMLElement;
  /** The folder has opened. */
  opened = false;
  readonly #marker: HTMLElement;
  readonly #layer: HTMLElement;
  readonly #glow: HTMLElement;
  readonly #started = performance.now();
  readonly #startSize: string = "0% 0%";
  readonly #timer: ReturnType<typeof setTimeout>;
  /** Ends with the light. */
  readonly #gone = new AbortController();
  #origin: GlowOrigin;
  /** An earlier light goes on from where it is. */
  readonly #keepsOrigin: boolean;
  #animation: Animation | undefined;
  #cleared = false;
  #stopped = false;

  /** `open` is called with the folder's row. The marker is the dragged row's place; it moves behind the folder. */
  constructor(
    folder: HTMLElement,
    marker: HTMLElement,
    open: (folder: HTMLElement) => void,
    pointer?: Pick<MouseEvent, "clientX" | "clientY">,
  ) {
    this.folder = folder;
    this.#marker = marker;
    const previous = previews.get(folder);
    const isTaken = previous !== undefined && !previous.opened && previous.#layer.isConnected;
    if (isTaken) this.#startSize = getComputedStyle(previous.#glow).backgroundSize;
    this.#keepsOrigin = isTaken;
    this.#origin = isTaken ? previous.#origin : CENTRE;
    if (previous) {
      previous.clear();
      previous.#removeLight();
    }
    previews.set(folder, this);

    ({ glow: this.#glow, layer: this.#layer } = makeGlow("folder-drop-layer"));
    placeGlow(this.#glow, folder, this.#origin, REACH);
    folder.append(this.#layer);
    folder.classList.add("folderOver", "folder-drop-preview");
    marker.classList.add("into-folder");
    if (folder.nextElementSibling !== marker) folder.after(marker);
    if (pointer) this.updatePointer(pointer.clientX, pointer.clientY);

    const followMotion = () => {
      if (!this.#cleared) this.#grow();
      else if (isMotionTurnedOff()) this.#removeLight();
    };
    window.addEventListener("dovenix-motion-change", followMotion, { signal: this.#gone.signal });
    this.#grow();
    this.#timer = setTimeout(() => this.#commit(open), FOLDER_COMMIT_DELAY);
  }

  /** The pointer is at a place of the window, over the folder. */
  updatePointer(x: number, y: number): void {
    const isLate = performance.now() - this.#started >= ORIGIN_TIME;
    if (this.#cleared || this.#stopped || this.opened || this.#keepsOrigin || isLate) return;
    const origin = originAt(this.folder, x, y);
    if (!origin) return;
    this.#origin = origin;
    placeGlow(this.#glow, this.folder, origin, REACH);
  }

  /** Holds everything as it is: the folder won't open any more. */
  stop(): void {
    this.#stopped = true;
    clearTimeout(this.#timer);
    this.#animation?.pause();
  }

  /** The drop goes elsewhere. */
  clear(): void {
    if (this.#cleared) return;
    this.#cleared = true;
    this.stop();
    this.folder.classList.remove("folderOver");
    this.#marker.classList.remove("into-folder");
    const grown = Number(this.#animation?.currentTime ?? 0);
    if (this.opened || isMotionTurnedOff() || !this.folder.isConnected || !(grown > 0)) {
      this.#removeLight();
      return;
    }
    const size = getComputedStyle(this.#glow).backgroundSize;
    const share = Number.parseFloat(size) / 100;
    this.#animation?.cancel();
    this.#animate([{ backgroundSize: size }, { backgroundSize: "0% 0%" }], (share * FOLDER_COMMIT_DELAY) / 2);
    this.#animation?.addEventListener("finish", () => this.#removeLight());
  }

  #commit(open: (folder: HTMLElement) => void): void {
    const { classList, isConnected } = this.#marker;
    const isRefused = classList.contains("hidden") || classList.contains("invalid");
    if (!this.folder.isConnected || !isConnected || isRefused) {
      this.clear();
      return;
    }
    this.opened = true;
    this.#animation?.cancel();
    open(this.folder);
    if (isMotionTurnedOff()) this.#removeLight();
    else {
      this.#glow.style.backgroundSize = "100% 100%";
      this.#animation = this.#layer.animate({ opacity: [1, 0] }, { duration: FADE_TIME, fill: "forwards" });
      this.#animation.addEventListener("finish", () => this.#removeLight());
    }
  }

  #grow(): void {
    if (this.#cleared || this.#stopped || this.opened) return;
    this.#animation?.cancel();
    this.#animation = undefined;
    if (isMotionTurnedOff()) return;
    this.#animate([{ backgroundSize: this.#startSize }, { backgroundSize: "100% 100%" }], FOLDER_COMMIT_DELAY);
    // After a change of the preference it goes on where it stands.
    this.#animation!.currentTime = performance.now() - this.#started;
  }

  #animate(keyframes: Keyframe[], duration: number): void {
    this.#animation = this.#glow.animate(keyframes, { duration: Math.max(1, duration), fill: "both" });
  }

  #removeLight(): void {
    this.#gone.abort();
    this.#animation?.cancel();
    this.#layer.remove();
    if (!this.#cleared || previews.get(this.folder) !== this) return;
    previews.delete(this.folder);
    this.folder.classList.remove("folder-drop-preview");
  }
}
