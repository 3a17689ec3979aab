/**
 * The frame of an open document: the bar with its buttons, the save status, the document's icon, and space for the
 * text. A subclass adds the editing surface. The owner inserts `bar` and `element` and sets the callbacks.
 */
import "./panel.css";
import { undoDirection } from "../../core/shortcuts/index.ts";
import { makeElement, makeGlyph } from "../../core/ui/index.ts";
import { WriteRefused } from "../../server/requests/index.ts";
import type { DocumentValue } from "../model/index.ts";
import type { DocumentLabels, DocumentViewState } from "../store/index.ts";
import { SectionTypeMenu } from "./section-type-menu.ts";
import { trackHeadline } from "./track-headline.ts";

/** SVG paths in a square of 24 units */
const GLYPHS = {
  undo: "M9 14 4 9l5-5M4 9h10.5a5.5 5.5 0 0 1 5.5 5.5 5.5 5.5 0 0 1-5.5 5.5H11",
  redo: "m15 14 5-5-5-5M20 9H9.5A5.5 5.5 0 0 0 4 14.5 5.5 5.5 0 0 0 9.5 20H13",
  download: "M12 15V3M21 15v4a2 2 0 0 1-2 2H5a2 2 0 0 1-2-2v-4M7 10l5 5 5-5",
  retry: "M21 12a9 9 0 1 1-9-9c2.52 0 4.93 1 6.74 2.74L21 8M21 3v5h-5",
  reload:
    "M3 12a9 9 0 0 1 9-9 9.75 9.75 0 0 1 6.74 2.74L21 8M21 3v5h-5M21 12a9 9 0 0 1-9 9 9.75 9.75 0 0 1-6.74-2.74L3 16M8 16H3v5",
  discard:
    "M6 22a2 2 0 0 1-2-2V4a2 2 0 0 1 2-2h8a2.4 2.4 0 0 1 1.704.706l3.588 3.588A2.4 2.4 0 0 1 20 8v12a2 2 0 0 1-2 2zM14 2v5a1 1 0 0 0 1 1h5M14.5 12.5l-5 5M9.5 12.5l5 5",
  expand: "M15 3h6v6M21 3l-7 7M3 21l7-7M9 21H3v-6",
  collapse: "M14 10l7-7M20 10h-6V4M3 21l7-7M4 14h6v6",
};

export interface TextDocumentViewOptions {
  value: DocumentValue;
  labels: DocumentLabels;
  editable: boolean;
}

function nameButton(button: HTMLElement, name: string): void {
  button.ariaLabel = button.dataset["title"] = name;
}

export abstract class TextDocumentView {
  readonly labels: DocumentLabels;
  readonly element = makeElement("div", "text-document-view");
  readonly bar = makeElement("div", "text-document-bar");
  readonly content = makeElement("div", "text-document-content");
  readonly status = makeElement("p", "text-document-status");
  readonly iconControls = makeElement("div", "text-document-icon-controls");
  readonly iconButton = makeElement("button", "text-document-icon-button basic-tooltip");
  readonly iconImage = makeElement("img", "text-document-custom-icon");
  readonly iconRemoveButton = makeElement("button", "text-document-icon-remove basic-tooltip");
  /** The editing surface uses it, and defines the effect of a choice. */
  readonly sectionMenu: SectionTypeMenu;
  /** The element that contains the view in full screen. Set by the owner before `setExpanded`. */
  overlay: HTMLElement | null = null;
  editable: boolean;
  value: DocumentValue;
  onRetry?: (() => void) | undefined;
  onReload?: (() => void) | undefined;
  onDiscard?: (() => void) | undefined;
  onDownload?: (() => void) | undefined;
  onToggleFullscreen?: (() => void) | undefined;
  onEscape?: (() => void) | undefined;
  /** Both are only set if the user may change the document's icon. */
  onChooseIcon?: (() => void) | undefined;
  onRemoveIcon?: (() => void) | undefined;
  onIconChange?: ((url: string | null) => void) | undefined;

  protected readonly undoButton: HTMLButtonElement;
  protected readonly redoButton: HTMLButtonElement;
  readonly #barTitle = makeElement("div", "text-document-bar-title");
  readonly #barImage = makeElement("img", "text-document-custom-icon");
  readonly #titleText = makeElement("span");
  readonly #defaultIcons = [0, 1].map(() => makeElement("span", "text-document-icon"));
  readonly #failureButtons: readonly HTMLButtonElement[];
  readonly #expandButton: HTMLButtonElement;
  #hasCustomIcon = false;
  #stopTracking: (() => void) | undefined;

  constructor({ editable, labels, value }: TextDocumentViewOptions) {
    this.labels = labels;
    this.editable = editable;
    this.value = value;
    this.element.role = "group";
    this.element.ariaLabel = labels.document;
    this.status.role = "status";
    this.element.append(this.status, this.content);
    this.sectionMenu = new SectionTypeMenu(labels);

    this.#barTitle.hidden = true;
    this.#barTitle.append(this.#defaultIcons[0]!, this.#barImage, this.#titleText);
    this.bar.append(this.#barTitle);
    this.undoButton = this.button(labels.undo, () => this.restore(-1), "undo");
    this.redoButton = this.button(labels.redo, () => this.restore(1), "redo");
    this.button(labels.download, () => this.onDownload?.(), "download");
    this.#failureButtons = [
      this.button(labels.retry, () => this.onRetry?.(), "retry"),
      this.button(labels.reload, () => this.onReload?.(), "reload"),
      this.button(labels.discard, () => this.onDiscard?.(), "discard"),
    ];
    for (const button of this.#failureButtons) button.hidden = true;
    this.#expandButton = this.button(labels.expand, () => this.onToggleFullscreen?.(), "expand");
    this.#makeIconControls();
    for (const part of [this.element, this.bar]) part.addEventListener("keydown", (event) => this.#followKey(event));
  }

  /** The element of the title in the text */
  abstract get headline(): HTMLElement | null;
  /** Renders the text again after `editable` has changed. */
  abstract render(): void;
  /** -1 undoes, 1 redoes. */
  abstract restore(direction: -1 | 1): void;

  /** Adds a button to the bar. */
  button(label: string, onClick: () => void, kind: keyof typeof GLYPHS): HTMLButtonElement {
    const button = makeElement("button", `stackBarAction basic-tooltip captureFocus text-document-${kind}`);
    button.type = "button";
    nameButton(button, label);
    button.append(makeGlyph(GLYPHS[kind]));
    button.addEventListener("click", onClick);
    this.bar.append(button);
    return button;
  }

  /**
   * Call this when full screen begins or ends. In full screen, the bar shows the title once that is scrolled out of
   * view.
   */
  setExpanded(expanded: boolean): void {
    this.stopTrackingHeadline();
    const { bar, content, element, overlay } = this;
    if (expanded && overlay) {
      const parts = { bar, content, element, overlay, title: this.#barTitle };
      this.#stopTracking = trackHeadline(parts, () => this.headline);
    }
    nameButton(this.#expandButton, expanded ? this.labels.collapse : this.labels.expand);
    this.#expandButton.classList.toggle("is-expanded", expanded);
    this.#expandButton.replaceChildren(makeGlyph(expanded ? GLYPHS.collapse : GLYPHS.expand));
  }

  stopTrackingHeadline(): void {
    this.#stopTracking?.();
    this.#stopTracking = undefined;
    this.#barTitle.hidden = true;
  }

  /** Focuses the button for full screen. */
  focusExpandButton(): void {
    this.#expandButton.focus({ preventScroll: true });
  }

  /** Shows the document's icon. Without an address, or if it can't be loaded, shows the default icon. */
  setIcon(url: string | null, custom = Boolean(url)): void {
    this.#hasCustomIcon = custom;
    for (const icon of this.#defaultIcons) icon.hidden = Boolean(url);
    for (const image of [this.iconImage, this.#barImage]) {
      image.hidden = !url;
      if (url) image.src = url;
      else image.removeAttribute("src");
    }
    this.renderIconControls();
    this.onIconChange?.(url);
  }

  /** Shows the controls for the icon only to users who may change it. */
  renderIconControls(): void {
    const canChange = this.editable && this.onChooseIcon !== undefined;
    this.iconButton.disabled = !canChange;
    this.iconRemoveButton.hidden = !canChange || !this.#hasCustomIcon;
  }

  updateHistory(): void {
    this.#titleText.textContent = this.value.title || this.labels.untitled;
  }

  /**
   * Shows whether everything is saved. Screen readers only announce failures, because "Saved" would interrupt every
   * pause in writing.
   */
  showState(state: DocumentViewState, error?: unknown): void {
    const hasFailed = state === "failed";
    this.status.ariaLive = hasFailed ? "polite" : "off";
    // Only refusals of the server have a message for users.
    const reason = error instanceof WriteRefused ? error.message : "";
    const text = [this.labels[state], reason].join(" ").trim();
    if (this.status.textContent !== text) this.status.textContent = text;
    for (const button of this.#failureButtons) button.hidden = !hasFailed;
    this.element.dataset["saveState"] = this.bar.dataset["saveState"] = state;
  }

  destroy(): void {
    this.stopTrackingHeadline();
    this.sectionMenu.close();
  }

  #makeIconControls(): void {
    const { changeIcon, removeIcon } = this.labels;
    this.iconButton.type = this.iconRemoveButton.type = "button";
    nameButton(this.iconButton, changeIcon);
    nameButton(this.iconRemoveButton, removeIcon);
    const cross = makeElement("span", "", "×");
    cross.ariaHidden = "true";
    this.iconRemoveButton.append(cross);
    for (const image of [this.iconImage, this.#barImage]) image.alt = "";
    for (const icon of this.#defaultIcons) icon.ariaHidden = "true";
    this.iconButton.append(this.#defaultIcons[1]!, this.iconImage);
    this.iconControls.append(this.iconButton, this.iconRemoveButton);
    this.iconImage.addEventListener("error", () => this.setIcon(null, this.#hasCustomIcon));
    this.iconButton.addEventListener("click", () => this.editable && this.onChooseIcon?.());
    this.iconRemoveButton.addEventListener("click", () => {
      if (this.editable && this.#hasCustomIcon) this.onRemoveIcon?.();
    });
    this.setIcon(null);
  }

  /** Keys on the bar and the icon. The text handles its own, and the lists receive none of them. */
  #followKey(event: KeyboardEvent): void {
    event.stopPropagation();
    const direction = this.editable && undoDirection(event);
    if (event.key === "Escape") this.onEscape?.();
    else if (direction) {
      event.preventDefault();
      this.restore(direction);
    }
  }
}
