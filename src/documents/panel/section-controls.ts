/**
 * The buttons between the sections of an editable document, for inserting something there. They are in a layer above
 * the text, each below the section before its gap. The editor creates an instance for itself.
 */
import "./section-controls.css";
import { makeElement } from "../../core/ui/index.ts";
import type { ContinuousEditor, EditorSectionControls, EditorSelection } from "../editor/index.ts";
import {
  type DocumentBlock,
  type DocumentBookmarkBlock,
  type DocumentListStyle,
  type DocumentSectionType,
  withSectionIds,
} from "../model/index.ts";
import type { DocumentLabels } from "../store/index.ts";
import type { SectionTypeMenu } from "./section-type-menu.ts";

/** How long the mouse must rest on a gap before a click inserts something, rather than placing the caret in the text */
const HOVER_TIME = 500;
/** In pixels, from the section above a gap to its buttons. The stylesheet uses the same value. */
const SLOT = 20;
const FIRST_SLOT = 30;

interface ActiveGap {
  button: HTMLButtonElement;
  /** The element above the gap */
  previous: Element;
  /** The previous selection */
  source: EditorSelection;
}

interface Hover {
  button: HTMLButtonElement;
  timer: ReturnType<typeof setTimeout> | undefined;
}

export class SectionControls implements EditorSectionControls {
  readonly editor: ContinuousEditor;
  readonly layer = makeElement("div", "continuous-editor-tools");
  readonly menu: SectionTypeMenu;
  /** By the index of the section after each button */
  buttons: HTMLButtonElement[] = [];
  /** The open gap */
  active: ActiveGap | null = null;
  readonly #labels: DocumentLabels;
  readonly #ended = new AbortController();
  readonly #sizes = new ResizeObserver((entries) => this.#followSizes(entries));
  /** By the element above the gap */
  #slots = new Map<Element, HTMLElement>();
  readonly #tops = new WeakMap<HTMLElement, number>();
  #hover: Hover | undefined;
  #mayPress = false;
  #pointer = "";
  #picker: HTMLElement | undefined;
  #frame: number | undefined;
  #revealed = new AbortController();

  constructor(editor: ContinuousEditor, menu: SectionTypeMenu, labels: DocumentLabels) {
    this.editor = editor;
    this.menu = menu;
    this.#labels = labels;
    menu.onChoose = (index, type, style) => this.#choose(index, type, style);
    menu.allowBookmark = editor.bookmarks !== null;
    editor.container.append(this.layer);
    this.#sizes.observe(editor.element);
    this.#listen();
  }

  render(): void {
    const above = Array.from(this.editor.element.children);
    const slots = new Map(above.map((element) => [element, this.#slots.get(element) ?? this.#makeSlot()]));
    for (const [element, slot] of this.#slots) if (!slots.has(element)) slot.remove();
    let next = this.layer.firstElementChild;
    for (const slot of slots.values()) {
      if (slot === next) next = next.nextElementSibling;
      else this.layer.insertBefore(slot, next);
    }
    this.#slots = slots;
    this.buttons = Array.from(slots.values(), (slot) => slot.firstElementChild as HTMLButtonElement);
    for (const [index, button] of this.buttons.entries()) {
      if (button.dataset["insertion"] !== `${index}`) button.dataset["insertion"] = `${index}`;
      const isLast = index === this.buttons.length - 1;
      if (button.classList.contains("is-last") !== isLast) button.classList.toggle("is-last", isLast);
    }
    if (this.active && !slots.has(this.active.previous)) this.clear();
    this.queuePosition();
  }

  /** Opens a gap. Escape restores the selection `source`. */
  reveal(index: number, source: EditorSelection = this.#endAbove(index)): void {
    this.clear();
    const button = this.buttons[index];
    const previous = this.editor.element.children[index];
    if (!button || !previous) return;
    this.active = { button, previous, source };
    this.layer.classList.remove("is-typing");
    button.classList.add("is-active");
    this.#openGap(previous, true);
    button.focus({ preventScroll: true });
    button.scrollIntoView({ block: "nearest" });
    this.#revealed = new AbortController();
    const leave = ({ target }: Event) => {
      const isOwn = target instanceof Element && (button.parentElement?.contains(target) || this.menu.holds(target));
      if (!isOwn) this.clear();
    };
    for (const type of ["pointerdown", "focusin"]) {
      document.addEventListener(type, leave, { capture: true, signal: this.#revealed.signal });
    }
  }

  /** Closes the open gap, and the menu or picker in it. */
  clear(): void {
    this.#revealed.abort();
    this.menu.close();
    this.editor.bookmarks?.closePicker();
    const { active } = this;
    if (!active) return;
    this.active = null;
    active.button.classList.remove("is-active");
    this.#openGap(active.previous, false);
  }

  /** Handles Enter, and the key that moves from the text to the gap below it. */
  keydown(event: KeyboardEvent): boolean {
    const { editor } = this;
    const { altKey, ctrlKey, isComposing, key, metaKey, shiftKey } = event;
    if (isComposing || editor.composing || ctrlKey || metaKey || altKey) return false;
    const isReveal = key === "Escape" || (key === "Tab" && !shiftKey && isEscapeTaken());
    if (key !== "Enter" && !isReveal) return false;
    const range = editor.selectionRange();
    const selection = editor.selection();
    if (!range || !selection) return false;
    event.preventDefault();
    if (isReveal) this.reveal(range.fields[range.b.index]!.section + 1, selection);
    else editor.insertBreak(shiftKey);
    return true;
  }

  /** Updates the buttons' positions in the next frame. */
  queuePosition(): void {
    this.#frame ??= requestAnimationFrame(() => {
      this.#frame = undefined;
      this.#place();
    });
  }

  destroy(): void {
    this.#endHover();
    this.clear();
    if (this.#frame !== undefined) cancelAnimationFrame(this.#frame);
    this.#sizes.disconnect();
    this.#ended.abort();
    this.layer.remove();
  }

  #makeSlot(): HTMLElement {
    const slot = makeElement("div", "text-document-insertion");
    const button = makeElement("button");
    button.type = "button";
    button.tabIndex = -1;
    button.ariaLabel = this.#labels.addSection;
    button.ariaHasPopup = "menu";
    button.ariaExpanded = "false";
    const plus = makeElement("span", "", "+");
    plus.ariaHidden = "true";
    button.append(plus, makeElement("span", "", this.#labels.addSection));
    slot.append(button);
    return slot;
  }

  #place(): void {
    const places = Array.from(this.#slots, ([above, slot], index) => {
      const { offsetHeight, offsetTop } = above as HTMLElement;
      return { slot, top: offsetTop + offsetHeight + (index ? SLOT : FIRST_SLOT) };
    });
    for (const { slot, top } of places) {
      if (this.#tops.get(slot) === top) continue;
      this.#tops.set(slot, top);
      slot.style.top = `${top}px`;
    }
  }

  #listen(): void {
    const { signal } = this.#ended;
    const on = <Type extends keyof HTMLElementEventMap>(
      type: Type,
      handle: (event: HTMLElementEventMap[Type], button: HTMLButtonElement) => void,
    ) =>
      this.layer.addEventListener(
        type,
        (event) => {
          const button = (event.target as Element).closest<HTMLButtonElement>("button[data-insertion]");
          if (button) handle(event, button);
        },
        { signal },
      );
    on("pointerover", (event, button) => this.#startHover(event, button));
    on("pointerout", () => this.#endHover());
    on("pointermove", ({ clientX }, button) => {
      const { left, width } = button.getBoundingClientRect();
      const share = Math.min(1, Math.max(0, (clientX - left) / width));
      button.style.setProperty("--insert-pointer-x", `${100 * share}%`);
    });
    on("pointerdown", ({ pointerType }, button) => {
      this.#pointer = pointerType;
      this.#mayPress = this.#isReady(button);
    });
    on("mousedown", (event) => {
      // Keep the caret in the text.
      if (!this.#mayPress) event.preventDefault();
    });
    on("click", (event, button) => this.#press(event, button));
    on("keydown", (event, button) => {
      if (event.key !== "Escape" && event.key !== "Backspace") return;
      event.preventDefault();
      event.stopPropagation();
      this.#returnToText(button);
    });

    const { element } = this.editor;
    const hide = () => this.layer.classList.add("is-typing");
    for (const type of ["beforeinput", "compositionstart"]) element.addEventListener(type, hide, { signal });
    let last = "";
    document.addEventListener(
      "pointermove",
      ({ pointerType, screenX, screenY }) => {
        const place = `${screenX} ${screenY}`;
        if (pointerType !== "mouse" || place === last) return;
        last = place;
        this.layer.classList.remove("is-typing");
      },
      { signal, passive: true },
    );
  }

  #startHover({ pointerType }: PointerEvent, button: HTMLButtonElement): void {
    if (this.#hover?.button === button) return;
    this.#endHover();
    if (pointerType === "touch") return;
    const timer = setTimeout(() => button.classList.add("is-hover-ready"), HOVER_TIME);
    this.#hover = { button, timer };
  }

  #endHover(): void {
    clearTimeout(this.#hover?.timer);
    this.#hover?.button.classList.remove("is-hover-ready");
    this.#hover = undefined;
  }

  /**
   * Whether a press counts. Touch and pens don't hover first, and screen readers focus the button before pressing it.
   */
  #isReady(button: HTMLButtonElement): boolean {
    const isOpen = ["is-last", "is-active", "is-hover-ready"].some((name) => button.classList.contains(name));
    return this.#pointer !== "mouse" || isOpen || document.activeElement === button;
  }

  #press(event: MouseEvent, button: HTMLButtonElement): void {
    const isKeyboard = event.detail === 0;
    if (!isKeyboard && !this.#mayPress) {
      event.preventDefault();
      return;
    }
    this.#mayPress = false;
    const index = this.buttons.indexOf(button);
    if (!isKeyboard && this.active?.button !== button) this.reveal(index);
    else if (this.menu.isOpenAt(button)) this.menu.close(true);
    else this.menu.open(button, index, isKeyboard);
  }

  /** Returns the focus to the text. */
  #returnToText(button: HTMLButtonElement): void {
    const source = this.active?.source ?? this.#endAbove(this.buttons.indexOf(button));
    this.clear();
    this.editor.element.focus({ preventScroll: true });
    this.editor.restoreSelection(source);
  }

  #endAbove(index: number): EditorSelection {
    const { key, text } = this.editor.fields().findLast(({ section }) => section < index)!;
    const isCard = this.editor.cards.has(key);
    const point = { key, offset: isCard ? 1 : text.length };
    return { anchor: point, focus: point };
  }

  #choose(index: number, type: DocumentSectionType, style?: DocumentListStyle): void {
    // Others may have added sections above since the menu was opened.
    const place = this.active ? this.buttons.indexOf(this.active.button) : index;
    if (type === "bookmark") {
      this.#chooseBookmark(place);
      return;
    }
    const block: DocumentBlock =
      type === "list" ? { type, style: style ?? "bullet", items: [{ text: "", checked: false }] } : { type, text: "" };
    const { sections, title } = this.editor.value;
    const [section] = withSectionIds([block]);
    const point = { key: section!.type === "list" ? section!.items[0]!.id : section!.id, offset: 0 };
    const caret = { anchor: point, focus: point };
    if (!this.editor.commit({ title, sections: sections.toSpliced(place, 0, section!) }, caret)) return;
    this.editor.element.focus({ preventScroll: true });
    this.editor.restoreSelection(caret);
  }

  #chooseBookmark(index: number): void {
    const { editor } = this;
    const below = editor.value.sections[index]?.id;
    if (this.active?.button !== this.buttons[index]) this.reveal(index);
    const add = (block: DocumentBookmarkBlock) => {
      const { sections, title } = editor.value;
      const place = below ? sections.findIndex(({ id }) => id === below) : sections.length;
      // The section below has been deleted, so the intended position is unknown.
      if (editor.destroyed || place < 0) return;
      const [section] = withSectionIds([block]);
      if (!editor.commit({ title, sections: sections.toSpliced(place, 0, section!) }, null)) return;
      // Text that is typed next belongs below the card.
      const caret = { key: section!.id, offset: 1 };
      editor.element.focus({ preventScroll: true });
      editor.restoreSelection({ anchor: caret, focus: caret });
      // In Firefox, the focus stays in the text, because links in editable text can't have it.
      editor.cards.get(section!.id)?.querySelector<HTMLElement>("[data-icon=open]")?.focus();
    };
    this.#picker = editor.bookmarks?.chooseBookmark(this.buttons[index]!, add, () => {
      if (this.#picker) this.#sizes.unobserve(this.#picker);
      this.#picker = undefined;
      editor.container.style.removeProperty("--document-picker-height");
    });
    if (this.#picker) this.#sizes.observe(this.#picker);
  }

  #followSizes(entries: readonly ResizeObserverEntry[]): void {
    const picker = entries.find(({ target }) => target === this.#picker);
    if (picker) {
      const [size] = picker.borderBoxSize;
      this.editor.container.style.setProperty("--document-picker-height", `${size!.blockSize}px`);
      void this.#showPicker();
    }
    this.queuePosition();
  }

  /** Below the last section, scrolling is only possible after the gap has grown. */
  async #showPicker(): Promise<void> {
    await Promise.allSettled(this.active?.previous.getAnimations().map(({ finished }) => finished) ?? []);
    this.#picker?.scrollIntoView({ block: "nearest" });
  }

  #openGap(above: Element, isOpen: boolean): void {
    this.editor.decorate(() => {
      above.classList.toggle("continuous-section-gap", isOpen);
      if (!above.className) above.removeAttribute("class");
    });
  }
}

/** The overlay hides on Escape before its page receives the key. */
function isEscapeTaken(): boolean {
  return document.body.classList.contains("desktop-overlay-popover");
}
