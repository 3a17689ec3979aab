/**
 * `LinkListEditor`, the list of links in a collection's branding. Each can be edited and removed, and a form adds new
 * ones.
 */
import { q } from "../../core/q/index.ts";
import { lang } from "../../core/texts/index.ts";
import { addSettingsField, makeElement, makeGlyph, makeSettingsButton } from "../../core/ui/index.ts";
import { type BrandingLink, readLinks, writeLinks } from "../visitors/index.ts";

export interface LinkListEditorOptions {
  /** The element that contains the editor */
  root: HTMLElement;
  /** Called with the text of all links after each change. */
  onSave(text: string): void;
}

const EDIT =
  "M21.2 6.8a1 1 0 0 0-4-4L3.8 16.2a2 2 0 0 0-.5.8l-1.3 4.4a.5.5 0 0 0 .6.6l4.4-1.3a2 2 0 0 0 .8-.5zM15 5l4 4";
const REMOVE = "M18 6 6 18M6 6l12 12";
const PLUS = "M5 12h14M12 5v14";

/** Normalizes a typed address. Spaces are removed, because they would end the address when the list is parsed. */
export function normalizeLinkUrl(typed: string): string {
  const url = typed.trim().replace(/\s/g, "%20");
  return !url || /^https?:\/\//i.test(url) ? url : `https://${url}`;
}

export class LinkListEditor {
  readonly $root: HTMLElement;
  readonly onSave: LinkListEditorOptions["onSave"];
  arrLinks: BrandingLink[] = [];
  /** The index of the link in the form; -1 for a new one */
  intEditingIndex = -1;
  boolFormOpen = false;

  constructor({ onSave, root }: LinkListEditorOptions) {
    this.$root = root;
    this.onSave = onSave;
  }

  /** Shows the links of a text, and discards what is in the form. */
  setValue(text: unknown): void {
    this.arrLinks = readLinks(text);
    this.#closeForm();
    this.render();
  }

  render(): void {
    const list = makeElement("ul");
    list.append(...this.arrLinks.map((link, index) => this.#makeLine(link, index)));
    if (!this.arrLinks.length) list.append(makeElement("li", "settingsHint", lang("[[No links yet. =cstnol]]")));
    const isOpen = this.boolFormOpen || this.intEditingIndex >= 0;
    this.$root.replaceChildren(list, isOpen ? this.#makeForm() : this.#makeAddButton());
    q(this.$root).find(".captureFocus").captureFocus();
  }

  edit(index: number): void {
    this.intEditingIndex = index;
    this.boolFormOpen = true;
    this.render();
    this.$root.querySelector("input")?.focus();
  }

  save(): void {
    this.#closeForm();
    this.arrLinks = this.arrLinks
      .map(({ label, url }) => ({ label: label.trim(), url: normalizeLinkUrl(url) }))
      .filter(({ url }) => url);
    this.render();
    this.#focusAdd();
    this.onSave(writeLinks(this.arrLinks));
  }

  #closeForm(): void {
    this.intEditingIndex = -1;
    this.boolFormOpen = false;
  }

  /** The button that was pressed no longer exists. */
  #focusAdd(): void {
    this.$root.querySelector<HTMLElement>(".addLink")?.focus({ preventScroll: true });
  }

  #makeLine({ label, url }: BrandingLink, index: number): HTMLElement {
    const line = makeElement("li");
    const name = label || url;
    line.append(makeElement("span", "", name), makeElement("small", "", url.replace(/^https?:\/\//i, "")));
    const addButton = (action: string, lines: string, press: (click: MouseEvent) => void) => {
      const button = makeElement("button", "iconButton small captureFocus basic-tooltip");
      button.type = "button";
      button.dataset["title"] = action;
      button.ariaLabel = `${action}: ${name}`;
      button.append(makeGlyph(lines));
      button.addEventListener("click", press);
      line.append(button);
    };
    addButton(lang("[[Edit =cstedi]]"), EDIT, () => this.edit(index));
    addButton(lang("[[Remove =d6a1f0]]"), REMOVE, ({ detail }) => {
      // The second click of a double click would remove the next link.
      if (detail === 2) return;
      this.arrLinks.splice(index, 1);
      this.save();
    });
    return line;
  }

  #makeAddButton(): HTMLElement {
    const button = makeElement("button", "button plain addLink captureFocus");
    button.type = "button";
    button.append(makeGlyph(PLUS), lang("[[Add link =kio047]]"));
    button.addEventListener("click", () => this.edit(-1));
    return button;
  }

  #makeForm(): HTMLElement {
    const edited = this.arrLinks[this.intEditingIndex];
    const form = makeElement("form", "linkForm");
    form.noValidate = true;
    const title = makeElement("h4", "", lang(edited ? "[[Edit link =cstedl]]" : "[[Add link =kio047]]"));
    const [label, url] = [makeElement("input"), makeElement("input")];
    Object.assign(label, { value: edited?.label ?? "", placeholder: lang("[[Our courses =cstlbp]]"), maxLength: 100 });
    Object.assign(url, { value: edited?.url ?? "", placeholder: "https://", type: "url", inputMode: "url" });
    form.append(title);
    addSettingsField(form, "[[Label =cstlbl]]", label);
    addSettingsField(form, "[[Address =shradr]]", url);

    const cancel = makeSettingsButton({
      label: "[[Cancel =b4995d]]",
      press: () => {
        this.#closeForm();
        this.render();
        this.#focusAdd();
      },
    });
    const submit = makeSettingsButton({ label: edited ? "[[Save =kio052]]" : "[[Add =cstadl]]", look: "primary" });
    submit.type = "submit";
    const buttons = makeElement("div", "settingsButtons");
    buttons.append(cancel, submit);
    form.append(buttons);
    form.addEventListener("submit", (event) => {
      event.preventDefault();
      const link = { label: label.value.trim(), url: normalizeLinkUrl(url.value) };
      if (!URL.canParse(link.url)) {
        q(url).info(lang("[[Enter a web address. =cstweb]]"));
        return;
      }
      if (edited) this.arrLinks[this.intEditingIndex] = link;
      else this.arrLinks.push(link);
      this.save();
    });
    return form;
  }
}
