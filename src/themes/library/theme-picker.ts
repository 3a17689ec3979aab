/** `<dovenix-theme-picker>`: shows themes as cards to choose from, and then the progress of the change. */
import "../../core/ui/progress-track.css";
import "./theme-picture.css";
import "./theme-picker.css";
import { lang } from "../../core/texts/index.ts";
import { Dialog, fill, makeElement } from "../../core/ui/index.ts";
import { getCuratedThemePreviewUrl } from "./catalog.ts";
import type { PickableTheme, ThemePickerOptions, ThemePickerResult, ThemePickerTab } from "./picker-options.ts";
import { localizeCuratedTheme } from "./shipped-texts.ts";

const TAG = "dovenix-theme-picker";
/** A class of the body while a picker is open */
const OPEN = "theme-first-run-open";
/**
 * A class of the picker while it shows progress. `renderPicker` takes it off again.
 */
const APPLYING = "applying";
const NONE = "[[There are no themes here. =thfemp]]";

/**
 * `resolve` is missing if the picker was opened just to show progress, so it is called optionally.
 */
type Options<Theme extends PickableTheme> = ThemePickerOptions<Theme> & {
  resolve?(result: ThemePickerResult<Theme>): void;
};

/**
 * Drops the gaps that callers may leave in lists. A missing list counts as empty.
 */
const present = <Item>(items: readonly (Item | null | undefined)[] = []): Item[] =>
  items.filter((item): item is Item => Boolean(item));

/**
 * An embedded picture wins over a path. Only the paths of curated themes are looked up in the
 * catalog, others are used as addresses unchanged. An empty result means a card without a picture.
 */
function previewOf({ previewDataUrl, previewPath = "", source }: PickableTheme): string {
  return previewDataUrl || (source === "curated" ? getCuratedThemePreviewUrl({ previewPath }) : previewPath);
}

/**
 * The class names matter beyond styling: `#makeActions` searches for "secondary" and "back" to
 * find the button that Escape presses.
 */
function makeButton(text: string, className: string, press: () => void): HTMLButtonElement {
  const button = makeElement("button", `theme-first-run-action captureFocus button ${className}`, text);
  button.type = "button";
  button.addEventListener("click", (event) => {
    event.preventDefault();
    press();
  });
  return button;
}

/**
 * Callers set the options first and then open the picker. The cards and the progress bar are two
 * contents of the same frame, each replacing the other. A choice leads to `renderApplyingState`,
 * after which the caller sends updates and finally calls `close`.
 */
export class ThemePickerElement<Theme extends PickableTheme = PickableTheme> extends HTMLElement {
  /**
   * Stays the same element through all renderings, because the dialog is opened on it. Only its
   * children are exchanged.
   */
  readonly #frame = makeElement("div", "theme-first-run-dialog floating");
  #dialog: Dialog | undefined;
  #options: Options<Theme> = {};
  #tabs: ThemePickerTab<Theme>[] = [];
  /**
   * Undefined if there are no tabs. Themes and texts then come from the options directly.
   */
  #activeTab: ThemePickerTab<Theme> | undefined;
  /** The selected theme in each tab */
  readonly #chosen = new Map<string, string>();
  /** In the active tab */
  #themes: Theme[] = [];
  /**
   * Applies to the active tab and is empty if nothing can be selected. `setActiveTab` moves it to
   * and from `#chosen`.
   */
  #selectedId = "";
  #defaultTheme: Theme | null = null;
  #isResolved = false;

  /**
   * A custom element made with `document.createElement` must not get attributes in its
   * constructor, so they are set here.
   */
  connectedCallback(): void {
    this.classList.add("theme-first-run-backdrop");
    this.role = "dialog";
    this.ariaModal = "true";
  }

  /** Shows the picker above the page, which it covers until it closes. */
  open(): void {
    document.body.classList.add(OPEN);
    this.#dialog = new Dialog(this.#frame, {
      backdrop: this,
      cross: false,
      isScreen: true,
      // Escape does the same as the visible button for leaving.
      mayDismiss: () => {
        // Finds nothing if the caller offers neither a back nor a secondary button, or while
        // progress is shown. Escape then has no effect.
        this.#frame.querySelector<HTMLElement>(".wayOut")?.click();
        return false;
      },
      onClose: () => this.#end(),
    }).open();
    // The first rendering came before the dialog existed and left out this call, so it is made up
    // for here.
    this.#options.focusEnhancer?.(this);
  }

  /** Starts again with other themes and without a result. */
  setPickerOptions(options: Options<Theme>): void {
    this.#options = options;
    // Selections are stored by tab id, so a tab without one can't be used.
    this.#tabs = present(options.tabs).filter(({ id }) => id);
    this.#chosen.clear();
    for (const tab of this.#tabs) this.#chosen.set(tab.id, tab.selectedThemeId || this.#defaultOf(tab)?.id || "");
    // Must come before `setActiveTab`, which would otherwise store the old selection under the old
    // tab's id and could overwrite a value just set above.
    this.#activeTab = undefined;
    const first = this.#tabs.find(({ id }) => id === options.activeTabId) ?? this.#tabs[0];
    // Doesn't render yet, because `renderPicker` follows below for both branches.
    if (first) this.setActiveTab(first.id, false);
    else this.#take(options, options.selectedThemeId);
    this.#isResolved = false;
    this.renderPicker();
  }

  /**
   * A named default counts even if it isn't in the list. Otherwise the first theme is used, or
   * null if there is none.
   */
  #defaultOf({ defaultTheme, themes }: Pick<ThemePickerTab<Theme>, "defaultTheme" | "themes">): Theme | null {
    return defaultTheme ?? present(themes)[0] ?? null;
  }

  #take(source: Pick<ThemePickerTab<Theme>, "defaultTheme" | "themes">, selectedId: string | undefined): void {
    this.#themes = present(source.themes);
    this.#defaultTheme = this.#defaultOf(source);
    this.#selectedId = selectedId || this.#defaultTheme?.id || "";
  }

  /** Shows the themes of a tab. The selection in other tabs is kept. */
  setActiveTab(id: string, render = true): void {
    const tab = this.#tabs.find((each) => each.id === id);
    if (!tab) return;
    // The old selection has to be saved before `#take` overwrites it. Showing the active tab again
    // is harmless, as the value is stored and read straight back.
    if (this.#activeTab) this.#chosen.set(this.#activeTab.id, this.#selectedId);
    this.#activeTab = tab;
    this.#take(tab, this.#chosen.get(id));
    if (render) this.renderPicker();
  }

  getActiveTab(): ThemePickerTab<Theme> | null {
    return this.#activeTab ?? null;
  }

  /** The selected theme, even if it has no card */
  getSelectedTheme(): Theme | null {
    // Searches the full list, so a theme cut off by `maxThemes` is found. An id that matches
    // nothing leads to the default theme.
    return this.#themes.find(({ id }) => id === this.#selectedId) ?? this.#defaultTheme ?? this.#themes[0] ?? null;
  }

  /** Resolves the promise of the caller that has opened the picker. Only the first call counts. */
  resolveOnce(result: ThemePickerResult<Theme> = {}): void {
    if (this.#isResolved) return;
    this.#isResolved = true;
    this.#options.resolve?.(result);
  }

  /**
   * May be called repeatedly: removing an element or a class that is already gone does nothing.
   * Code that closes with a result must call `resolveOnce` without awaiting anything in between,
   * or the answer from `#end` comes first.
   */
  close(): void {
    this.#dialog?.close();
    this.remove();
    document.body.classList.remove(OPEN);
  }

  /**
   * Also reached after a normal close, where the late `back` answer is ignored because the promise
   * is already resolved.
   */
  #end(): void {
    document.body.classList.remove(OPEN);
    // The picker's own buttons resolve right after closing it. If none has, the page was changed while it was open.
    queueMicrotask(() => this.resolveOnce({ back: true }));
  }

  renderPicker(): void {
    const { headline, progressElement } = this.#options;
    const tab = this.#activeTab;
    // Undoes what `renderApplyingState` has set, since the same element can be given new options.
    this.classList.remove(APPLYING);
    this.ariaBusy = null;
    // An empty headline is kept here, whereas an empty `copy` below falls back to the next text.
    const heading = makeElement("h1", "", headline ?? lang("[[Choose a theme =thfhea]]"));
    this.ariaLabel = heading.textContent;
    const copy = lang("[[Background, lists, picture and window change together. You can go back any time. =thpcop]]");
    this.#frame.replaceChildren(
      heading,
      ...(progressElement ? [progressElement] : []),
      ...(this.#tabs.length ? [this.#makeTabs()] : []),
      makeElement("p", "", tab?.copy || this.#options.copy || copy),
      this.#makeGrid(),
      this.#makeActions(),
    );
    this.replaceChildren(this.#frame);
    // Before `open` there is no dialog, and `open` makes this call itself.
    if (this.#dialog) this.#options.focusEnhancer?.(this);
  }

  #makeTabs(): HTMLElement {
    const strip = makeElement("div", "theme-first-run-tabs");
    strip.role = "tablist";
    strip.ariaLabel = this.#options.tabsLabel ?? lang("[[Themes =thptab]]");
    // Switching renders the whole picker again, which removes the focused tab. The focus therefore
    // goes to the new selected one, so that further arrow keys work.
    const show = (id: string) => {
      this.setActiveTab(id);
      this.#frame.querySelector<HTMLElement>('[role="tab"][aria-selected="true"]')?.focus();
    };
    const tabs = this.#tabs.map(({ id, label }, place) => {
      const tab = makeElement("button", "theme-first-run-tab captureFocus button plain", label || id);
      const isActive = id === this.#activeTab?.id;
      // Only the active tab can be reached with the Tab key. The arrow keys lead to the others.
      Object.assign(tab, { type: "button", role: "tab", ariaSelected: String(isActive), tabIndex: isActive ? 0 : -1 });
      tab.dataset["tabId"] = id;
      tab.addEventListener("click", (event) => {
        event.preventDefault();
        show(id);
      });
      tab.addEventListener("keydown", (event) => {
        // Other keys give undefined and pass through untouched.
        const step = { ArrowRight: 1, ArrowLeft: -1 }[event.key];
        if (!step) return;
        event.preventDefault();
        event.stopPropagation();
        // Wraps around at both ends. With three tabs, right from place 2 gives 3 % 3 = 0, and left
        // from place 0 gives -1, which `at` reads as the last one.
        show(this.#tabs.at((place + step) % this.#tabs.length)!.id);
      });
      return tab;
    });
    strip.append(...tabs);
    return strip;
  }

  #shownThemes(): Theme[] {
    const { maxThemes } = this.#options;
    // Without a finite number all themes get a card. With 0 there are none, so the empty text
    // appears and the apply button is disabled.
    return Number.isFinite(maxThemes) ? this.#themes.slice(0, maxThemes) : this.#themes;
  }

  #makeGrid(): HTMLElement {
    const grid = makeElement("div", "theme-first-run-grid");
    const themes = this.#shownThemes();
    const ifEmpty = this.#activeTab?.emptyText || this.#options.emptyText || lang(NONE);
    if (themes.length) grid.append(...themes.map((theme) => this.createThemeCard(theme)));
    else grid.append(makeElement("p", "theme-first-run-empty", ifEmpty));
    return grid;
  }

  createThemeCard(theme: Theme): HTMLButtonElement {
    const { description = "", name } = localizeCuratedTheme(theme);
    const card = makeElement("button", "theme-card captureFocus");
    card.type = "button";
    card.dataset["themeId"] = theme.id;
    const picture = makeElement("span", "themePicture");
    const address = previewOf(theme);
    if (address) {
      const image = makeElement("img");
      image.alt = "";
      // A picture that fails to load is taken out, which leaves the empty frame instead of a
      // broken image. The listener is added before the address is set.
      image.addEventListener("error", () => image.remove(), { once: true });
      image.src = address;
      picture.append(image);
    }
    card.append(
      picture,
      makeElement("strong", "", name || lang("[[Theme =thpnam]]")),
      makeElement("span", "", description),
    );
    card.addEventListener("click", (event) => {
      event.preventDefault();
      this.#selectedId = theme.id;
      if (this.#activeTab) this.#chosen.set(this.#activeTab.id, theme.id);
      // Changes the marks in place without rendering, so the clicked card keeps its focus. All
      // cards are visited, because the previous one has to lose its mark.
      for (const each of this.#frame.querySelectorAll<HTMLElement>(".theme-card")) this.#markCard(each);
    });
    this.#markCard(card);
    return card;
  }

  #markCard(card: HTMLElement): void {
    const isSelected = card.dataset["themeId"] === this.#selectedId;
    card.classList.toggle("selected", isSelected);
    card.ariaPressed = String(isSelected);
  }

  /**
   * Both steps run without a pause, so this result arrives before the one that `#end` has queued.
   */
  #leave(result: ThemePickerResult<Theme>): void {
    this.close();
    this.resolveOnce(result);
  }

  /**
   * The picker stays open while `onBack` runs. If it fails, the line that leaves is never reached
   * and the user can still choose.
   */
  async #goBack(): Promise<void> {
    await this.#options.onBack?.();
    this.#leave({ back: true });
  }

  #makeActions(): HTMLElement {
    const { applyLabel, backLabel, clearLabel, onBack, secondaryAction, secondaryLabel } = this.#options;
    // May be captured by the buttons below, because changing the tab renders them anew.
    const tabId = this.#activeTab?.id ?? "";
    const actions = makeElement("div", "theme-first-run-actions");
    if (clearLabel) actions.append(makeButton(clearLabel, "clear", () => this.#leave({ clear: true, tabId })));
    if (onBack) {
      const back = makeButton(backLabel || lang("[[Back =b99a26]]"), "back", () => void this.#goBack());
      actions.append(back);
    }
    if (secondaryAction !== "none") {
      const isClose = secondaryAction === "close";
      const label = secondaryLabel || lang(isClose ? "[[Close =thm181]]" : "[[Skip =thm260]]");
      const leave = () => {
        // The default comes first, so leaving this way ignores the card that the user has
        // selected.
        const theme = this.#defaultTheme ?? this.getSelectedTheme();
        this.#leave(isClose ? { closed: true, theme } : { skip: true, theme });
      };
      actions.append(makeButton(label, "theme-first-run-side-action secondary", leave));
    }
    // The list follows the order in the document, so the secondary button, added after the back
    // button, wins if both exist. If there is neither, the index is -1 and nothing is marked.
    const ways = actions.querySelectorAll(".secondary, .back");
    ways[ways.length - 1]?.classList.add("wayOut");
    const apply = makeButton(applyLabel || lang("[[Use this theme =thpuse]]"), "primary", () => this.#choose(tabId));
    apply.disabled = !this.#shownThemes().length;
    actions.append(apply);
    return actions;
  }

  #choose(tabId: string): void {
    const theme = this.getSelectedTheme();
    // Only an explicit false closes the picker here. If the option is missing, progress is shown.
    if (this.#options.showApplyingState === false) this.close();
    else this.renderApplyingState(theme);
    this.resolveOnce({
      skip: false,
      theme,
      tabId,
      // Also passed on if the picker has just closed. Closing again is harmless, and updates find
      // no bar and do nothing.
      close: () => this.close(),
      updateProgress: (label, percent) => this.updateApplyingProgress(label, percent),
    });
  }

  /** Turns the picker into a progress bar at the bottom of the window, above which the new look is visible. */
  renderApplyingState(theme?: Pick<PickableTheme, "name"> | null): void {
    const { applyingCopy, applyingHeadline } = this.#options;
    this.classList.add(APPLYING);
    this.ariaBusy = "true";
    const heading = makeElement("h1", "", applyingHeadline ?? lang("[[Changing your look =thphea]]"));
    this.ariaLabel = heading.textContent;
    // The cast is possible because a theme with just a name has no source and is returned
    // unchanged before its id is used.
    const name = (theme && localizeCuratedTheme(theme as PickableTheme).name) || lang("[[this theme =thpthi]]");
    const copy =
      applyingCopy ??
      fill(lang("[[If {name} can’t be saved, your previous look will be restored. =thpold]]"), { name });

    const status = makeElement("div");
    status.role = "status";
    const bar = makeElement("div", "theme-first-run-progress progress-track");
    Object.assign(bar, { role: "progressbar", ariaValueMin: "0", ariaValueMax: "100" });
    bar.append(makeElement("div", "theme-first-run-progress-bar"));
    const values = makeElement("div", "theme-first-run-progress-values");
    // Screen readers use the label above, which contains the same text.
    values.ariaHidden = "true";
    values.append(
      makeElement("span", "theme-first-run-progress-state"),
      makeElement("span", "theme-first-run-percent"),
    );
    status.append(makeElement("div", "theme-first-run-loading-label"), bar, values);
    // Removes the cards and buttons too, including the one that Escape would press.
    this.#frame.replaceChildren(heading, makeElement("p", "", copy), status);
    this.replaceChildren(this.#frame);
    // Needs the new elements in the frame, since it looks them up there.
    this.updateApplyingProgress(lang("[[Preparing theme... =thppre]]"), 8);
    // The focused button has just been removed. A plain `div` accepts focus only with a tab index,
    // and -1 keeps it out of the Tab order.
    this.#frame.tabIndex = -1;
    this.#frame.focus({ preventScroll: true });
  }

  /** Updates the progress bar. Does nothing while the user is still choosing. */
  updateApplyingProgress(label: string, percent?: number): void {
    const bar = this.#frame.querySelector<HTMLElement>(".theme-first-run-progress");
    if (!bar) return;
    // Keeps the share between 0 and 100: 140 becomes 100, -5 becomes 0, and a missing value or NaN
    // counts as 0.
    const share = Math.min(100, Math.max(0, Number(percent) || 0));
    const text = label || lang("[[Applying your look... =thfapp]]");
    const write = (name: string, words: string) => {
      const place = this.#frame.querySelector(`.theme-first-run-${name}`)!;
      // Screen readers announce a text again if it is written again.
      if (place.textContent !== words) place.textContent = words;
    };
    write("loading-label", text);
    write("progress-state", text);
    write("percent", `${share}%`);
    Object.assign(bar, { ariaValueNow: String(share), ariaLabel: text });
    (bar.firstElementChild as HTMLElement).style.width = `${share}%`;
  }
}

/** Creates a picker, and registers the element on first use. */
export function createThemePicker<Theme extends PickableTheme>(): ThemePickerElement<Theme> {
  // Defining the same name twice throws, so this is done once per page.
  if (!customElements.get(TAG)) customElements.define(TAG, ThemePickerElement);
  return document.createElement(TAG) as ThemePickerElement<Theme>;
}
