/**
 * The suggested folders above the path. New ones replace the old ones in a single animation, and the elements below
 * move smoothly instead of jumping.
 */
import "./suggested-paths.css";
import { focusedElement } from "../../core/focus/index.ts";
import { isMotionReduced } from "../../core/preferences/index.ts";
import { lang } from "../../core/texts/index.ts";
import { fill, makeElement, type Press } from "../../core/ui/index.ts";
import { type FolderIndex, type FolderMapEntry, foldersForIds } from "./folder-map.ts";
import type { NavigatorAction } from "./folder-rows.ts";
import { Motion } from "./motion.ts";
import { FOLDER_NAVIGATOR as BASE } from "./types.ts";

const FADING_IN = "is-recommendation-fading-in";
const FADING_OUT = "is-recommendation-fading-out";
const CROSSFADING = "is-recommendation-crossfading";
const ENTERING = "is-recommendation-entering";
const LEAVING = "is-recommendation-leaving";
const ACTIVATING = "is-activating";
const INDEX = `--${BASE}-recommendation-index`;
const ENTER_MOTION = `${BASE}-recommendation-enter-motion`;
const LEAVE_MOTION = `${BASE}-recommendation-leave-motion`;
/** In milliseconds, as in the stylesheet */
const ENTER_TIME = 400;
const ENTER_STEP = 120;
const GLIDE: KeyframeAnimationOptions = { duration: 240, easing: "cubic-bezier(0.2, 0.8, 0.2, 1)" };

export interface Suggested {
  folders: readonly FolderMapEntry[];
  /** The reason why there are none */
  error: string;
}

export interface SuggestedState {
  /** The selected folder; undefined while a name is being typed */
  chosenId: number | undefined;
  /** The folder that is being selected */
  activatingId: number | undefined;
  tabIndex: number;
}

const signatureOf = ({ error, folders }: Suggested) =>
  JSON.stringify([error, folders.map(({ id, name, path }) => [id, name, path])]);

const buttonsOf = (group: HTMLElement | undefined) => [...(group?.querySelectorAll<HTMLElement>("button") ?? [])];

export class SuggestedPaths {
  readonly #home: HTMLElement;
  /** The elements below the suggestions */
  readonly #below: HTMLElement;
  readonly #folders: () => FolderIndex;
  readonly #press: Press;
  readonly #motion = new Motion();
  /** The latest animation that moves the elements below */
  #resizing: Animation | undefined;
  #block: HTMLElement | undefined;
  /** The folders that can be selected or are appearing, but not those that are fading out */
  #group: HTMLElement | undefined;
  #wanted: Suggested = { folders: [], error: "" };
  #shown = this.#wanted;
  #state: SuggestedState = { chosenId: undefined, activatingId: undefined, tabIndex: -1 };

  constructor(home: HTMLElement, below: HTMLElement, folders: () => FolderIndex, press: Press) {
    this.#home = home;
    this.#below = below;
    this.#folders = folders;
    this.#press = press;
  }

  get hasFocus(): boolean {
    return this.#block?.contains(focusedElement() ?? null) === true;
  }

  /**
   * Shows these suggestions instead of the previous ones, either animated after the current animation has ended, or
   * immediately.
   */
  show(wanted: Suggested, animates = true): void {
    this.#wanted = wanted;
    const isRunning = this.#motion.isRunning;
    if (!animates || !this.#home.isConnected || isMotionReduced()) {
      this.#motion.cancel();
      if (isRunning || signatureOf(wanted) !== signatureOf(this.#shown)) this.#build();
    } else if (!isRunning) this.#change();
    // While the old ones are fading out without a replacement, new ones can appear immediately.
    else if (!this.#group && wanted.folders.length) this.#bring([]);
  }

  /** Updates the buttons for the current selection. */
  mark(state: SuggestedState): void {
    this.#state = state;
    for (const button of buttonsOf(this.#group)) this.#markButton(button);
  }

  /** Keeps the elements below in their place until the current press has ended. */
  holdStill(): void {
    const resizing = this.#resizing;
    if (resizing?.playState !== "running") return;
    const { currentTime } = resizing;
    resizing.pause();
    resizing.currentTime = currentTime;
    this.#press.whenOver(() => resizing.play());
  }

  /** Finishes an animation and shows the latest suggestions. */
  finish(): void {
    if (this.#motion.isRunning) this.show(this.#wanted, false);
  }

  #change(): void {
    const { error, folders } = this.#wanted;
    if (signatureOf(this.#wanted) === signatureOf(this.#shown)) return;
    const old = this.#group;
    if (error || !(old || folders.length)) {
      this.#build();
      return;
    }
    this.#group = undefined;
    if (old) {
      old.classList.add(FADING_OUT);
      old.inert = true;
      number(old, LEAVING);
    }
    const leaving: Animations = old ? [[buttonsOf(old).at(-1)!, LEAVE_MOTION]] : [];
    if (folders.length) this.#bring(leaving, buttonsOf(old).length);
    else {
      this.#shown = this.#wanted;
      this.#wait(leaving, buttonsOf(old).length);
    }
  }

  /** Animates the new suggestions, while old ones may still be fading out. */
  #bring(leaving: Animations, leavingCount = 0): void {
    const { folders } = this.#wanted;
    this.#shown = this.#wanted;
    const group = this.#makeGroup(folders);
    group.classList.add(FADING_IN);
    number(group, ENTERING);
    this.#group = group;
    this.#glide(() => {
      const block = this.#block ?? this.#makeBlock();
      block.querySelector(`.${BASE}-recommendations-error`)?.remove();
      block.classList.toggle(CROSSFADING, block.querySelector(`.${FADING_OUT}`) !== null);
      block.append(group);
    });
    this.#wait([...leaving, [buttonsOf(group).at(-1)!, ENTER_MOTION]], Math.max(leavingCount, folders.length));
  }

  #wait(animations: Animations, count: number): void {
    this.#motion.start({
      time: ENTER_TIME + ENTER_STEP * Math.max(0, count - 1),
      animations,
      done: () => {
        this.#settle();
        this.#change();
      },
    });
  }

  /** Removes what has faded out, and the classes for the animation. */
  #settle(): void {
    const [block, group] = [this.#block, this.#group];
    if (!group) {
      this.#removeBlock();
      return;
    }
    this.#glide(() => {
      for (const gone of block?.querySelectorAll(`.${FADING_OUT}`) ?? []) gone.remove();
      block?.classList.remove(CROSSFADING);
    });
    group.classList.remove(FADING_IN);
    for (const button of buttonsOf(group)) button.classList.remove(ENTERING);
  }

  /** Shows the latest suggestions without an animation. */
  #build(): void {
    const { error, folders } = this.#wanted;
    this.#shown = this.#wanted;
    this.#group = undefined;
    this.#glide(() => {
      this.#block?.remove();
      this.#block = undefined;
      if (error) {
        const text = makeElement("p", `${BASE}-recommendations-error`, error);
        text.role = "alert";
        this.#makeBlock().append(text);
      } else if (folders.length) {
        this.#group = this.#makeGroup(folders);
        this.#makeBlock().append(this.#group);
      }
    });
  }

  #makeBlock(): HTMLElement {
    const block = makeElement("div", `${BASE}-recommendations`);
    block.append(makeElement("p", `${BASE}-recommendations-heading`, lang("[[Suggested folders =fnvsug]]")));
    this.#home.prepend(block);
    this.#block = block;
    return block;
  }

  /** Removes the empty block. */
  #removeBlock(): void {
    const block = this.#block;
    this.#block = undefined;
    if (!block || isMotionReduced()) {
      block?.remove();
      return;
    }
    const closing = this.#resize(block, block.getBoundingClientRect().height, 0);
    closing.onfinish = closing.oncancel = () => block.remove();
  }

  /** Changes the suggestions, and smoothly moves the elements below to their new position. */
  #glide(change: () => void): void {
    const below = this.#below;
    const before = below.getBoundingClientRect().top;
    change();
    const block = this.#block;
    if (!block?.isConnected || isMotionReduced()) return;
    const distance = below.getBoundingClientRect().top - before;
    const { height } = block.getBoundingClientRect();
    if (Math.abs(distance) < 1) return;
    this.#resize(block, Math.max(0, height - distance), height);
  }

  #resize(block: HTMLElement, from: number, to: number): Animation {
    const sizes = [from, to].map((height) => ({ height: `${height}px`, overflow: "clip" }));
    const resizing = block.animate(sizes, GLIDE);
    this.#resizing = resizing;
    if (this.#press.isRunning) this.holdStill();
    return resizing;
  }

  #makeGroup(folders: readonly FolderMapEntry[]): HTMLElement {
    const group = makeElement("div", `${BASE}-recommended-paths`);
    group.role = "group";
    group.ariaLabel = lang("[[Suggested folders =fnvsug]]");
    group.append(...folders.map((folder) => this.#makeButton(folder)));
    return group;
  }

  #makeButton({ id, name, path, pathIds }: FolderMapEntry): HTMLElement {
    const button = makeElement("button", `${BASE}-recommended-path`);
    button.type = "button";
    const action: NavigatorAction = "recommended-folder";
    button.dataset["folderNavAction"] = action;
    button.dataset["folderId"] = String(id);
    button.ariaLabel = fill(lang("[[Put it in {path} =fnvput]]"), { path });
    button.title = path;
    const icon = makeElement("span", `${BASE}-folder-icon`);
    icon.ariaHidden = "true";
    const main = makeElement("span", `${BASE}-recommended-main`);
    main.append(icon, makeElement("span", `${BASE}-path-label`, name));
    button.append(main);
    if (pathIds.length > 1) button.append(this.#makeTrail(pathIds.slice(0, -1)));
    this.#markButton(button);
    return button;
  }

  /** The parent folders, from the root down */
  #makeTrail(ids: readonly number[]): HTMLElement {
    const trail = makeElement("span", `${BASE}-recommended-trail`);
    const mark = makeElement("span", `${BASE}-recommended-home-mark`);
    mark.ariaHidden = "true";
    trail.append(mark);
    for (const [index, folder] of foldersForIds(ids, this.#folders()).entries()) {
      if (index) trail.append(makeElement("span", `${BASE}-recommended-separator`, "›"));
      trail.append(makeElement("span", "", folder.name));
    }
    return trail;
  }

  #markButton(button: HTMLElement): void {
    const { activatingId, chosenId, tabIndex } = this.#state;
    const id = Number(button.dataset["folderId"]);
    const isActivating = id === activatingId;
    button.tabIndex = isActivating ? -1 : tabIndex;
    button.classList.toggle("selected", id === chosenId);
    button.classList.toggle(ACTIVATING, isActivating);
    button.ariaDisabled = isActivating ? "true" : null;
  }
}

type Animations = [Element, string][];

/** Numbers the buttons of a group, so that they are animated one after the other. */
function number(group: HTMLElement, className: string): void {
  for (const [index, button] of buttonsOf(group).entries()) {
    button.classList.remove(ENTERING);
    button.classList.add(className);
    button.style.setProperty(INDEX, String(index));
  }
}
