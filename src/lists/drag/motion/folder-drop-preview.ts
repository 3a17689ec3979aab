/**
 * Shows that a drop would go into a folder. The folder's color spreads from where the pointer entered. When it fills
 * the row, the folder opens, so that the drag can continue inside. If the pointer leaves earlier, the color retreats.
 */
import { isMotionTurnedOff } from "../../../core/preferences/index.ts";
import { CENTER, type GlowOrigin, makeGlow, originAt, placeGlow } from "./glow.ts";

/** How long the pointer has to stay on a folder until the folder opens, in milliseconds */
const FOLDER_COMMIT_DELAY = 1200;
/** In milliseconds: until then the glow's center follows the pointer, afterwards it stays. */
const ORIGIN_TIME = 150;
const FADE_TIME = 250;
/**
 * The glow's radius as a multiple of the distance to the row's farthest corner. It is larger because the glow has a
 * soft edge.
 */
const REACH = 1.1;

/** The preview of each folder row, also while its glow is still shrinking */
const previews = new WeakMap<HTMLElement, FolderDropPreview>();

export class FolderDropPreview {
  readonly folder: HTMLElement;
  /** Whether the folder has opened */
  opened = false;
  readonly #marker: HTMLElement;
  readonly #layer: HTMLElement;
  readonly #glow: HTMLElement;
  readonly #started = performance.now();
  readonly #startSize: string = "0% 0%";
  readonly #timer: ReturnType<typeof setTimeout>;
  /** Aborted when the glow is gone */
  readonly #gone = new AbortController();
  #origin: GlowOrigin;
  /** Set if the folder's previous glow was still visible: the new one continues from there. */
  readonly #keepsOrigin: boolean;
  #animation: Animation | undefined;
  #cleared = false;
  #stopped = false;

  /** `open` is called with the folder's row. The marker for the dragged row's place moves behind the folder. */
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
    this.#origin = isTaken ? previous.#origin : CENTER;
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

  /** Call this when the pointer has moved over the folder. */
  updatePointer(x: number, y: number): void {
    const isLate = performance.now() - this.#started >= ORIGIN_TIME;
    if (this.#cleared || this.#stopped || this.opened || this.#keepsOrigin || isLate) return;
    const origin = originAt(this.folder, x, y);
    if (!origin) return;
    this.#origin = origin;
    placeGlow(this.#glow, this.folder, origin, REACH);
  }

  /** Keeps everything as it is: the folder won't open any more. */
  stop(): void {
    this.#stopped = true;
    clearTimeout(this.#timer);
    this.#animation?.pause();
  }

  /** Call this when the drop would no longer go into the folder. */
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
    // If the motion preference changes, the animation continues at the same position.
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
