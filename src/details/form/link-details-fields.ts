/** The description, tags and notes of a bookmark, each as high as its text */
import "./form.css";
import { validateBookmarkField } from "../../../shared/bookmarks/index.ts";
import { guardTextInput, type TextInputGuard } from "../../core/focus/index.ts";
import { q } from "../../core/q/index.ts";
import { lang } from "../../core/texts/index.ts";
import { makeElement } from "../../core/ui/index.ts";
import { announceEdit, bindSaver } from "./saved-field.ts";
import { TagSuggestionMenu } from "./tag-suggestion-menu.ts";
import type { FieldName, LinkDetailsEditorOptions } from "./types.ts";

/** In displayed order */
const FIELDS: Record<FieldName, { label: string; className: string }> = {
  description: { label: "[[Description =dtdesc]]", className: "linkDeailsDescription" },
  tags: { label: "[[Tags =dttags]]", className: "linkDetailsTags" },
  notes: { label: "[[Notes =dtnote]]", className: "linkDetailsNotes" },
};
const NAMES = Object.keys(FIELDS) as FieldName[];

const FILLED = "hasData";
const LOADING = "loading";

export interface FieldsOptions
  extends Pick<
    LinkDetailsEditorOptions,
    "editable" | "stackId" | "parentId" | "loadingFields" | "tagSuggestions" | "onFieldChange" | "onFieldInput"
  > {
  values: Readonly<Record<FieldName, string>>;
}

interface Field {
  row: HTMLElement;
  holder: HTMLElement;
  input: HTMLTextAreaElement;
  guard: TextInputGuard;
}

export class LinkDetailsFields {
  readonly #options: FieldsOptions;
  readonly #fields: Record<FieldName, Field>;
  readonly #tagMenu: TagSuggestionMenu | undefined;

  constructor(options: FieldsOptions) {
    this.#options = options;
    this.#fields = Object.fromEntries(NAMES.map((name) => [name, this.#makeField(name)])) as Record<FieldName, Field>;
    const { holder, input } = this.#fields.tags;
    if (options.editable !== false && options.tagSuggestions) {
      this.#tagMenu = new TagSuggestionMenu({ ...options.tagSuggestions, input, field: holder });
    }
  }

  appendTo(container: Element): this {
    container.append(...NAMES.map((name) => this.#fields[name].row));
    return this;
  }

  /** In displayed order */
  get inputs(): HTMLTextAreaElement[] {
    return NAMES.map((name) => this.input(name));
  }

  input(name: FieldName): HTMLTextAreaElement {
    return this.#fields[name].input;
  }

  /** The element with the name of a field and its text area */
  field(name: FieldName): HTMLElement {
    return this.#fields[name].holder;
  }

  /** Shows other texts without calling the callbacks. If a field saves itself, the caller has to notify it. */
  setValues(values: Partial<Record<FieldName, string | null | undefined>>): this {
    for (const name of NAMES) if (name in values) this.setValue(name, values[name] ?? "");
    return this;
  }

  setValue(name: FieldName, value: string): this {
    const { guard, input } = this.#fields[name];
    if (input.value !== value) input.value = value;
    guard.sync();
    this.#refresh(name);
    return this;
  }

  /** Sets whether the field is waiting for its text. */
  setLoading(name: FieldName, isLoading: boolean): this {
    this.field(name).classList.toggle(LOADING, isLoading);
    return this;
  }

  /** Closes open menus. Call this before the fields are removed. */
  destroy(): void {
    this.#tagMenu?.close();
  }

  #makeField(name: FieldName): Field {
    const { editable, loadingFields, onFieldChange, onFieldInput, parentId, stackId, values } = this.#options;
    const { className, label } = FIELDS[name];
    const row = makeElement("div", "linkDetailsRow");
    const holder = makeElement("div", `linkInput captureHolder ${className}`);
    const input = makeElement("textarea", "value");
    input.name = name;
    input.autocomplete = "off";
    input.rows = 1;
    input.ariaLabel = lang(label);
    input.value = values[name];
    if (name === "notes") input.spellcheck = false;
    const words = makeElement("span", "label", lang(label));
    words.addEventListener("click", () => input.focus());
    holder.append(words, input);
    row.append(holder);
    if (loadingFields?.includes(name)) holder.classList.add(LOADING);

    const guard = guardTextInput(input, (text) => !validateBookmarkField(name, text));
    q(input).captureFocus().textarea();
    const field = { row, holder, input, guard };
    if (editable === false) input.readOnly = true;
    else bindSaver(input, stackId, parentId);
    input.addEventListener("input", () => {
      // The user is already writing, so no text is awaited any more.
      this.setLoading(name, false);
      this.#refresh(name);
      onFieldInput?.(name, input.value);
      announceEdit(input, name);
    });
    input.addEventListener("change", (event) => onFieldChange?.(name, input.value, event));
    markFilled(field);
    return field;
  }

  #refresh(name: FieldName): void {
    markFilled(this.#fields[name]);
  }
}

/** Read-only fields are hidden if they are empty. */
function markFilled({ holder, input, row }: Field): void {
  const isFilled = input.value !== "";
  holder.classList.toggle(FILLED, isFilled);
  row.classList.toggle(FILLED, isFilled);
  row.hidden = input.readOnly && !isFilled;
}
