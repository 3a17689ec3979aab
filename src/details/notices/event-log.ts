/** The notices in the details of a link, in a row that opens with the first one and closes with the last */
import "./notices.css";
import { q } from "../../core/q/index.ts";
import { makeElement } from "../../core/ui/index.ts";
import { slideClose, slideOpen, whenNotTypingBelow } from "../panels/index.ts";
import { focusAbove } from "./focus-above.ts";

export interface NoticeAction {
  label: string;
  className?: string;
  /** While its promise is pending, the notice is busy. It has to show errors itself. */
  onClick(): unknown;
}

export interface EventLogOptions {
  text: string;
  actions?: readonly NoticeAction[];
  /** The address of a picture; "" if it will be set later */
  icon?: string;
  entryClass?: string;
  /** What the text is about */
  label?: string;
  /** False for notices that already existed when the details were opened */
  flash?: boolean;
}

interface EventLogEntry {
  $el: HTMLElement;
  $text: HTMLElement;
  $actions: HTMLElement;
  $icon: HTMLImageElement | null;
  $label: HTMLElement | null;
}

export class LinkDetailsEventLog {
  readonly $row = makeElement("div", "eventLogRow");
  readonly $list = makeElement("div", "eventLogList");
  /** In displayed order */
  readonly entries = new Map<string, EventLogEntry>();
  _visible = false;
  /** The notices that open the row don't need a highlight. */
  _flashReady = false;
  readonly #ended = new AbortController();

  /** For owners that wait for styles, although these are loaded with the module */
  static async loadCss(): Promise<void> {}

  constructor(container: HTMLElement) {
    this.$list.role = "log";
    this.$list.ariaRelevant = "additions";
    this.#fold();
    this.$row.append(this.$list);
    container.append(this.$row);
  }

  has(key: string): boolean {
    return this.entries.has(key);
  }

  /** Adds a notice, or updates the one with this key. */
  set(key: string, options: EventLogOptions): void {
    const known = this.entries.get(key);
    if (known) {
      this.#update(known, options);
      return;
    }
    const entry = this.#makeEntry(options);
    this.entries.set(key, entry);
    whenNotTypingBelow(this.$row, this.#ended.signal, () => {
      if (this.entries.get(key) !== entry) return;
      this.$list.append(entry.$el);
      if (this._visible && this.$row.isConnected) slideOpen(entry.$el);
      this._updateVisibility();
    });
  }

  setText(key: string, text: string): void {
    const $text = this.entries.get(key)?.$text;
    if (!$text || $text.textContent === text) return;
    // Announce a notice only when it appears, not with every second of a countdown. Some screen readers ignore
    // `aria-relevant`.
    $text.ariaLive = "off";
    $text.textContent = text;
  }

  remove(key: string): void {
    const entry = this.entries.get(key);
    if (!entry) return;
    this.entries.delete(key);
    const { $el } = entry;
    if ($el.contains(document.activeElement)) this.#focusBeside($el);
    $el.inert = true;
    whenNotTypingBelow(this.$row, this.#ended.signal, () => {
      if (!this._visible || !this.$row.isConnected) $el.remove();
      // The last notice disappears together with the row.
      else if (this.entries.size) slideClose($el, () => $el.remove());
      this._updateVisibility();
    });
  }

  /** Removes all notices immediately. */
  destroy({ preserveContent = false } = {}): void {
    this.#ended.abort();
    this.entries.clear();
    if (!preserveContent) this.$row.remove();
  }

  _updateVisibility(): void {
    const isWanted = [...this.entries.values()].some(({ $el }) => this.$list.contains($el));
    if (isWanted === this._visible) return;
    this._visible = isWanted;
    const { $row } = this;
    for (const animation of $row.getAnimations()) animation.cancel();
    if (!$row.isConnected) {
      // When details open, the row is shown without an animation.
      if (isWanted) $row.style.height = $row.style.opacity = "";
      else this.#fold();
      this._flashReady ||= isWanted;
    } else if (isWanted) {
      slideOpen($row).addEventListener("finish", () => {
        this._flashReady = true;
      });
    } else {
      const gone = [...this.$list.children];
      slideClose($row, () => {
        for (const element of gone) element.remove();
        if (!this._visible) this.#fold();
      });
    }
  }

  #fold(): void {
    this.$row.style.height = this.$row.style.opacity = "0";
  }

  /** Moves the keyboard focus to the next notice or, from the last one, out of the row. */
  #focusBeside($el: HTMLElement): void {
    const others = [...this.entries.values()].map((entry) => entry.$el);
    const isAfter = (other: Element) => $el.compareDocumentPosition(other) & Node.DOCUMENT_POSITION_FOLLOWING;
    const next = (others.find(isAfter) ?? others.at(-1))?.querySelector("button");
    if (next) next.focus({ preventScroll: true });
    else focusAbove(this.$row);
  }

  #makeEntry({ actions = [], entryClass = "", flash = true, icon, label, text }: EventLogOptions): EventLogEntry {
    const $el = makeElement("div", `eventLogEntry ${entryClass}`.trim());
    $el.classList.toggle("flash", flash && this._flashReady);
    const $icon = icon === undefined ? null : makeElement("img", "eventLogIcon");
    if ($icon) $icon.alt = "";
    if ($icon && icon) $icon.src = icon;
    const $label = label === undefined ? null : makeElement("span", "eventLogLabel", label);
    const $text = makeElement("span", "eventLogText", text);
    const $content = makeElement("div", "eventLogContent");
    $content.append(...($label ? [$label] : []), $text);
    const $actions = makeElement("div", "eventLogActions");
    const entry = { $el, $text, $actions, $icon, $label };
    $actions.append(...actions.map((action) => this.#makeAction(entry, action)));
    $el.append(...($icon ? [$icon] : []), $content, $actions);
    return entry;
  }

  #update(entry: EventLogEntry, { actions = [], icon, label = "", text }: EventLogOptions): void {
    entry.$text.textContent = text;
    if (entry.$label) entry.$label.textContent = label;
    if (icon === undefined) {
      entry.$icon?.remove();
      entry.$icon = null;
    } else if (icon && entry.$icon) entry.$icon.src = icon;
    entry.$actions.replaceChildren(...actions.map((action) => this.#makeAction(entry, action)));
  }

  #makeAction({ $el }: EventLogEntry, { className = "", label, onClick }: NoticeAction): HTMLButtonElement {
    const button = makeElement("button", `button eventLogAction ${className}`.trim(), label);
    button.type = "button";
    q(button).captureFocus();
    button.addEventListener("click", async (event) => {
      event.preventDefault();
      event.stopPropagation();
      if ($el.ariaBusy) return;
      const answer = onClick();
      if (!(answer instanceof Promise)) return;
      $el.ariaBusy = "true";
      button.classList.add("buttonLoading");
      try {
        await answer;
      } finally {
        $el.ariaBusy = null;
        button.classList.remove("buttonLoading");
      }
    });
    return button;
  }
}
