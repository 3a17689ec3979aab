/**
 * The path to the selected location: existing folders from the root down, followed by new ones. Elements are reused, so
 * that neither the caret nor a running animation is lost. The field at the end is never changed.
 */
import { isMotionReduced } from "../../core/preferences/index.ts";
import { lang } from "../../core/texts/index.ts";
import { makeElement } from "../../core/ui/index.ts";
import type { PendingFolder } from "./folder-choice.ts";
import type { FolderMapEntry } from "./folder-map.ts";
import { Motion } from "./motion.ts";
import { type FillMenu, FolderSegment, makeDropSeparator, type PathItem, PendingItem } from "./path-items.ts";
import { PathScroll } from "./path-scroll.ts";
import { FOLDER_NAVIGATOR as BASE } from "./types.ts";

const LEAVING = "is-path-change-leaving";
const ENTERING = "is-path-change-entering";
const PATH_INDEX = `--${BASE}-path-change-index`;
/** In milliseconds, as in the stylesheet */
const PATH_TIME = 255;
const PATH_STEP = 41;

const NEW_ENTERING = "is-virtual-folder-entering";
const NEW_REMOVING = "is-virtual-folder-removing";
const NEW_INDEX = `--${BASE}-virtual-folder-change-index`;
const NEW_WIDTH = `--${BASE}-virtual-folder-target-width`;
const NEW_TIME = 300;
const NEW_STEP = 80;
const WIDEN = `${BASE}-widen`;
export const REMOVE = `${BASE}-remove`;

export interface PathState {
  /** From the root down */
  way: readonly FolderMapEntry[];
  pending: readonly PendingFolder[];
  /** The folder whose name is being edited */
  renamed: PendingFolder | undefined;
}

export interface PathRowOptions {
  idBase: string;
  /** Where to insert the lists of siblings */
  home: HTMLElement;
  fillMenu(folderId: number, ...list: Parameters<FillMenu>): void;
}

export interface PathDrawOptions {
  /** Whether the old path moves out before the new one appears */
  animates?: boolean;
  easesToEnd?: boolean;
}

export class PathRow {
  readonly element = makeElement("div", `${BASE}-path`);
  readonly scroll = makeElement("div", `${BASE}-path-scroll`);
  readonly scrolling: PathScroll;
  readonly #frame = makeElement("div", `${BASE}-path-frame`);
  readonly #lastSeparator = makeDropSeparator("is-last");
  readonly #options: PathRowOptions;
  readonly #segments = new Map<number, FolderSegment>();
  readonly #pending = new Map<PendingFolder, PendingItem>();
  readonly #leaving = new Motion();
  readonly #changing = new Motion();
  #state: PathState = { way: [], pending: [], renamed: undefined };
  #signature = "";
  /** Whether to scroll smoothly to the end after the old path has gone */
  #easesToEnd = false;
  #hasField = true;

  constructor(options: PathRowOptions) {
    this.#options = options;
    const { element, scroll } = this;
    element.role = "group";
    element.ariaLabel = lang("[[Folder path =4a8d2a]]");
    scroll.tabIndex = -1;
    this.#frame.append(scroll);
    element.append(this.#frame);
    this.scrolling = new PathScroll(scroll, this.#frame);
    for (const type of ["animationend", "animationcancel"] as const) {
      scroll.addEventListener(type, ({ animationName, target }) => {
        if (animationName === `${BASE}-path-enter`) (target as HTMLElement).classList.remove(ENTERING);
      });
    }
  }

  /** Puts the field at the end of the path or above it. */
  placeField(field: HTMLElement, isAbove: boolean): void {
    this.#hasField = !isAbove;
    this.element.classList.toggle("is-search", isAbove);
    if (isAbove) {
      this.#lastSeparator.remove();
      if (field.parentElement !== this.element) this.element.prepend(field);
    } else if (field.parentElement !== this.scroll) this.scroll.append(this.#lastSeparator, field);
  }

  draw(state: PathState, { animates = false, easesToEnd = false }: PathDrawOptions = {}): void {
    this.#state = state;
    this.#easesToEnd ||= easesToEnd;
    // The old path is still moving out. The new one will be built from this state.
    if (this.#leaving.isRunning) return;
    const hasChanged = this.#signature !== "" && this.#signature !== signatureOf(state);
    if (animates && hasChanged && this.scroll.isConnected && !isMotionReduced()) this.#leave();
    else this.#show(false);
  }

  /** The element of an existing folder by its index in the path, 0 for the root */
  segmentAt(index: number): HTMLElement | undefined {
    return this.#segments.get(this.#state.way[index]?.id ?? Number.NaN)?.element;
  }

  /** Closes the list of neighbors. Returns the place of its folder in the path, or -1 when none was open. */
  closeMenu(): number {
    const place = this.#state.way.findIndex(({ id }) => this.#segments.get(id)?.menu.isOpen);
    for (const { menu } of this.#segments.values()) menu.close();
    return place;
  }

  itemOf(folder: PendingFolder): PendingItem | undefined {
    return this.#pending.get(folder);
  }

  /** Animates a new folder that was added to the path. */
  enter(folder: PendingFolder): void {
    const item = this.#pending.get(folder);
    if (!item || isMotionReduced()) return;
    const parts = [item.separator, item.element];
    for (const [index, part] of parts.entries()) {
      part.style.setProperty(NEW_WIDTH, `${part.getBoundingClientRect().width}px`);
      part.style.setProperty(NEW_INDEX, String(index));
      part.classList.add(NEW_ENTERING);
    }
    this.#changing.start({
      time: NEW_TIME + NEW_STEP,
      animations: [[item.element, WIDEN]],
      done: () => parts.forEach(settlePart),
    });
  }

  /** Animates a new folder that is being removed. It stays in the path until `done` removes it. */
  remove(folder: PendingFolder, done: () => void): void {
    const item = this.#pending.get(folder);
    if (!item || isMotionReduced() || !this.scroll.isConnected) {
      done();
      return;
    }
    for (const [index, part] of [item.element, item.separator].entries()) {
      part.style.setProperty(NEW_WIDTH, `${part.getBoundingClientRect().width}px`);
      part.style.setProperty(NEW_INDEX, String(index));
      part.classList.add(NEW_REMOVING);
      part.inert = true;
    }
    this.#changing.start({ time: NEW_TIME + NEW_STEP, animations: [[item.separator, REMOVE]], done });
  }

  /** Finishes the animation of a new folder that is being added or removed. */
  finishPending(): void {
    this.#changing.finish();
  }

  /** Finishes all animations and runs their callbacks. */
  finish(): void {
    this.#changing.finish();
    this.#leaving.finish();
  }

  /** Finishes adding a new folder, and cancels removing one. */
  keepPending(): void {
    this.#changing.cancel();
    for (const { element, separator } of this.#pending.values()) [element, separator].forEach(settlePart);
  }

  #leave(): void {
    const items = [...this.#segments.values(), ...this.#pending.values()];
    this.closeMenu();
    for (const [index, { element, separator }] of items.entries()) {
      for (const part of [separator, element]) {
        if (!part) continue;
        part.classList.remove(ENTERING);
        part.classList.add(LEAVING);
        part.style.setProperty(PATH_INDEX, String(index));
        part.inert = true;
      }
    }
    this.#leaving.start({
      time: PATH_TIME + PATH_STEP * Math.max(0, items.length - 1),
      done: () => {
        for (const item of items) item.remove();
        this.#segments.clear();
        this.#pending.clear();
        this.#show(true);
      },
    });
  }

  #show(enters: boolean): void {
    const easesToEnd = this.#easesToEnd;
    this.#easesToEnd = false;
    this.scrolling.change(() => this.#build(enters), easesToEnd);
  }

  /** Updates the elements for the current state, reusing existing ones. */
  #build(enters: boolean): void {
    const { pending, renamed, way } = this.#state;
    this.#signature = way.length ? signatureOf(this.#state) : "";
    const ids = new Set(way.map(({ id }) => id));
    for (const [id, segment] of this.#segments) if (!ids.has(id)) removeFrom(this.#segments, id, segment);
    for (const [folder, item] of this.#pending) if (!pending.includes(folder)) removeFrom(this.#pending, folder, item);

    const items: PathItem[] = [
      ...way.map((folder) => this.#segmentOf(folder)),
      ...pending.map((folder, index) => this.#pendingItemOf(folder, index, folder === renamed)),
    ];
    this.#lastSeparator.dataset["folderNavVirtualInsertionIndex"] = String(pending.length);
    let next = this.scroll.firstChild;
    for (const [index, { control, element, separator }] of items.entries()) {
      control.ariaCurrent = !this.#hasField && index === items.length - 1 ? "true" : null;
      for (const part of separator ? [separator, element] : [element]) {
        if (part === next) next = next.nextSibling;
        else this.scroll.insertBefore(part, next);
        if (!enters) continue;
        part.classList.add(ENTERING);
        part.style.setProperty(PATH_INDEX, String(index));
      }
    }
  }

  #segmentOf(folder: FolderMapEntry): FolderSegment {
    const { fillMenu, home, idBase } = this.#options;
    let segment = this.#segments.get(folder.id);
    if (segment) segment.show(folder);
    else {
      segment = new FolderSegment(folder, `${idBase}-segment-${folder.id}`, home, (...list) =>
        fillMenu(folder.id, ...list),
      );
      this.#segments.set(folder.id, segment);
    }
    return segment;
  }

  #pendingItemOf(folder: PendingFolder, index: number, isRenamed: boolean): PendingItem {
    const item = this.#pending.get(folder) ?? new PendingItem(folder);
    this.#pending.set(folder, item);
    item.show(index, isRenamed);
    return item;
  }
}

/** Two paths look the same if these texts are equal. */
function signatureOf({ pending, way }: PathState): string {
  return JSON.stringify([way.map(({ id, name }) => [id, name]), pending.map(({ name }) => name)]);
}

function removeFrom<Key>(items: Map<Key, PathItem>, key: Key, item: PathItem): void {
  items.delete(key);
  item.remove();
}

function settlePart(part: HTMLElement): void {
  part.classList.remove(NEW_ENTERING, NEW_REMOVING);
  part.style.removeProperty(NEW_INDEX);
  part.style.removeProperty(NEW_WIDTH);
  part.inert = false;
}
