/**
 * The menu below the tags of a bookmark, with the account's tags and other suggestions. It opens with the field and is
 * filtered by the typed text. The focus stays in the field.
 */
import {
  appendTag,
  normalizeTag,
  replaceTagAtCaret,
  tagMatchesPrefix,
  tagTokenAtCaret,
  uniqueTagTokens,
  validateBookmarkField,
} from "../../../shared/bookmarks/index.ts";
import { lang } from "../../core/texts/index.ts";
import {
  AnchoredPopover,
  buildPathButton,
  createNewFolderNameButton,
  createPopoverFrame,
  fill,
  makeElement,
} from "../../core/ui/index.ts";
import { nextListIndexForKey } from "../../folders/navigator/index.ts";
import type { TagSuggestion, TagSuggestionAnswer, TagSuggestionOptions } from "./types.ts";

export interface TagMenuOptions extends TagSuggestionOptions {
  input: HTMLTextAreaElement;
  /** Contains the text area, and the menu while it is open */
  field: HTMLElement;
}

const LIST_KEYS = ["ArrowDown", "ArrowUp", "Home", "End"];
/** The option that Enter selects */
const ACTIVE = "focus";
/** The last one is dispatched when the page itself scrolls. */
const MOVES = ["resize", "dovenix-viewport-scroll"];

let count = 0;

export class TagSuggestionMenu {
  readonly #options: TagMenuOptions;
  readonly #listId = `tag-suggestions-${++count}`;
  readonly #popover = new AnchoredPopover();
  /** The last answer, even from an earlier opening */
  #results: Required<TagSuggestionAnswer> = { savedTags: [], suggestedTags: [] };
  #active = -1;
  /** The number of the latest request. Answers to earlier ones are ignored. */
  #question = 0;
  #isLoading = false;
  #hasFailed = false;
  #opened: AbortController | undefined;
  #scroll: HTMLElement | undefined;
  /** True until the user types: the tag at the caret is complete, so another one is added at the end. */
  #isTagFinished = false;

  constructor(options: TagMenuOptions) {
    const { input } = options;
    this.#options = options;
    input.role = "combobox";
    input.ariaAutoComplete = "list";
    input.ariaExpanded = "false";
    input.setAttribute("aria-controls", this.#listId);
    input.addEventListener("focus", () => this.#open());
    input.addEventListener("input", () => this.#followInput());
    input.addEventListener("keydown", (event) => this.#followKey(event));
    input.addEventListener("blur", () => {
      requestAnimationFrame(() => {
        if (document.activeElement !== input) this.close();
      });
    });
  }

  #open(): void {
    const { field, input } = this.#options;
    if (!this.#opened) {
      this.#opened = new AbortController();
      const { signal } = this.#opened;
      this.#isTagFinished = true;
      const { frame, scroll } = createPopoverFrame(this.#listId, lang("[[Tags =dttags]]"), "tagSuggestions");
      scroll.classList.add("menu");
      // Browsers would make the scroll area a tab stop. As the list closes with its field, the focus would be lost.
      scroll.tabIndex = -1;
      this.#scroll = scroll;
      // Keeps the focus in the field when the list or its scrollbar is pressed.
      frame.addEventListener("mousedown", (event) => event.preventDefault());
      frame.addEventListener("click", ({ detail, target }) => {
        // The second click of a double click would also add the tag that has moved up.
        if (detail > 1) return;
        const option = target instanceof Element ? target.closest<HTMLElement>("[data-tag-suggestion]") : null;
        if (option) this.#choose(option.dataset["tagSuggestion"]!);
      });
      field.append(frame);
      input.ariaExpanded = "true";
      this.#render();
      this.#popover.open(frame, input);
      const follow = (event: Event) => this.#popover.queuePosition(event);
      document.addEventListener("scroll", follow, { signal, capture: true, passive: true });
      for (const type of MOVES) window.addEventListener(type, follow, { signal });
      // The field moves when something above it changes its height, such as the suggested folders.
      const sizes = new ResizeObserver(() => this.#popover.queuePosition());
      const details = field.closest(".linkDetails");
      if (details) sizes.observe(details);
      signal.addEventListener("abort", () => sizes.disconnect());
    }
    void this.#load();
  }

  close(): void {
    if (!this.#opened) return;
    const { frame } = this.#popover;
    this.#opened.abort();
    this.#opened = this.#scroll = undefined;
    this.#active = -1;
    this.#popover.close();
    frame?.remove();
    this.#options.input.ariaExpanded = "false";
    this.#options.input.removeAttribute("aria-activedescendant");
  }

  async #load(): Promise<void> {
    const { getDraft, input, request } = this.#options;
    const question = ++this.#question;
    this.#hasFailed = !request;
    this.#isLoading = Boolean(request);
    this.#render();
    if (!request) return;
    try {
      const answer = await request({ draft: getDraft?.() ?? { tags: input.value } });
      if (question !== this.#question) return;
      if (answer) this.#results = { savedTags: answer.savedTags ?? [], suggestedTags: answer.suggestedTags ?? [] };
    } catch (error) {
      if (question !== this.#question) return;
      this.#hasFailed = true;
      console.warn("Tag suggestions could not be loaded.", error);
    }
    this.#isLoading = false;
    this.#render();
  }

  #render(): void {
    const scroll = this.#scroll;
    if (!scroll) return;
    const { savedTags, suggestedTags } = this.#fitting();
    const emptyText = savedTags.length || suggestedTags.length ? "" : this.#emptyText();
    // Keep an unchanged message. Otherwise screen readers would repeat it with every letter.
    if (!emptyText || scroll.querySelector("[role=status]")?.textContent !== emptyText) {
      scroll.replaceChildren(...savedTags.map(makeSavedTag));
    }
    if (suggestedTags.length) {
      const group = makeElement("div", "dovenix-folder-navigator-names");
      group.role = "group";
      group.append(...suggestedTags.map(makeSuggestedTag));
      scroll.append(group);
    }
    if (!scroll.childElementCount) {
      const status = makeElement("p", "dovenix-folder-navigator-empty", emptyText);
      status.role = "status";
      scroll.append(status);
    }
    this.#markActive();
    this.#popover.position();
  }

  #emptyText(): string {
    const { savedTags, suggestedTags } = this.#results;
    if (!savedTags.length && !suggestedTags.length) {
      if (this.#isLoading) return lang("[[Loading tag suggestions... =tagld1]]");
      if (this.#hasFailed) return lang("[[Tags can’t be suggested right now. Type the ones you want. =tagerr]]");
    }
    return lang("[[No other tags =tagnon]]");
  }

  /** The tags that aren't in the field yet and match the typed text */
  #fitting(): Required<TagSuggestionAnswer> {
    const { value } = this.#options.input;
    const typed = this.#isTagFinished ? "" : this.#tokenAtCaret().key;
    const present = new Set(uniqueTagTokens(value).map(({ key }) => key));
    if (typed) present.delete(typed);
    const fits = ({ label, tag }: TagSuggestion) => {
      const names = [tag, label];
      if (names.some((name) => present.has(normalizeTag(name)))) return false;
      return !typed || names.some((name) => tagMatchesPrefix(name, typed));
    };
    const { savedTags, suggestedTags } = this.#results;
    return { savedTags: savedTags.filter(fits), suggestedTags: suggestedTags.filter(fits) };
  }

  #tokenAtCaret() {
    const { selectionStart, value } = this.#options.input;
    return tagTokenAtCaret(value, selectionStart);
  }

  #markActive(): HTMLElement | undefined {
    const options = this.#optionElements();
    this.#active = Math.min(this.#active, options.length - 1);
    for (const [index, option] of options.entries()) {
      option.id = `${this.#listId}-option-${index}`;
      option.tabIndex = -1;
      option.classList.toggle(ACTIVE, index === this.#active);
      option.ariaSelected = String(index === this.#active);
    }
    const active = options[this.#active];
    if (active) this.#options.input.setAttribute("aria-activedescendant", active.id);
    else this.#options.input.removeAttribute("aria-activedescendant");
    return active;
  }

  #optionElements(): HTMLElement[] {
    return [...(this.#scroll?.querySelectorAll<HTMLElement>("[data-tag-suggestion]") ?? [])];
  }

  #followInput(): void {
    if (!this.#opened) return;
    this.#isTagFinished = false;
    this.#active = -1;
    this.#render();
  }

  #followKey(event: KeyboardEvent): void {
    if (!this.#opened || event.isComposing || event.altKey || event.ctrlKey || event.metaKey) return;
    const { key, shiftKey } = event;
    const options = this.#optionElements();
    const active = options[this.#active];
    if (key === "Escape") this.close();
    else if (key === "Enter" && active) this.#choose(active.dataset["tagSuggestion"]!);
    else if (LIST_KEYS.includes(key) && !shiftKey && options.length) {
      this.#active = nextListIndexForKey(key, this.#active, options.length);
      this.#popover.revealOption(this.#markActive()!);
    } else return;
    event.preventDefault();
  }

  /** Adds a tag to the field as if it had been typed. */
  #choose(tag: string): void {
    const { input } = this.#options;
    const { selectionStart, value } = input;
    const edited = this.#isTagFinished ? appendTag(value, tag) : replaceTagAtCaret(value, tag, selectionStart);
    if (edited.value === value || validateBookmarkField("tags", edited.value)) return;
    input.value = edited.value;
    input.setSelectionRange(edited.caret, edited.caret);
    input.dispatchEvent(new InputEvent("input", { bubbles: true }));
    input.dispatchEvent(new Event("change", { bubbles: true }));
    this.#isTagFinished = true;
    this.#render();
    input.focus();
    void this.#load();
  }
}

function makeSavedTag({ count: uses = 0, label, tag }: TagSuggestion): HTMLElement {
  const text = uses === 1 ? lang("[[1 bookmark =tagone]]") : lang("[[{count} bookmarks =tagcnt]]");
  const option = buildPathButton({ label, meta: fill(text, { count: uses }), iconClass: "tagIcon" });
  option.dataset["tagSuggestion"] = tag;
  return option;
}

function makeSuggestedTag({ label, source, tag }: TagSuggestion): HTMLElement {
  const option = createNewFolderNameButton({ label, kind: lang("[[Suggested =b05926]]") });
  option.dataset["tagSuggestion"] = tag;
  if (source) option.ariaLabel = `${source}: ${tag}`;
  return option;
}
