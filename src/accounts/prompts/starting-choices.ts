/**
 * Offers a new account a choice below its field for new items: sample bookmarks, those from a file, or none. It stays
 * until the user has chosen in any window.
 */
import "./starting-choices.css";
import { showHardMessage } from "../../core/notices/index.ts";
import { q } from "../../core/q/index.ts";
import { lang } from "../../core/texts/index.ts";
import { closeButton, makeElement, makeGlyph } from "../../core/ui/index.ts";
import { newItemSlot, panelOfFolder } from "../../lists/index.ts";
import { callProcedure } from "../../server/requests/index.ts";
import { account, followSetting, onAccountChange } from "../../server/state/index.ts";
import { promptHooks } from "./prompt-hooks.ts";
import { importSampleBookmarks } from "./sample-import.ts";
import { restOfFirstDay, wantsStartingChoices } from "./starting-rules.ts";

type StartingChoice = "sample" | "import" | "empty";

/**
 * The order of the entries is the order of the buttons. The labels are translated only when the
 * panel is built.
 */
const CHOICES: Record<StartingChoice, { label: string; icon: string }> = {
  sample: {
    label: "[[Look around with sample bookmarks =strsam]]",
    icon: "M11.017 2.814a1 1 0 0 1 1.966 0l1.051 5.558a2 2 0 0 0 1.594 1.594l5.558 1.051a1 1 0 0 1 0 1.966l-5.558 1.051a2 2 0 0 0-1.594 1.594l-1.051 5.558a1 1 0 0 1-1.966 0l-1.051-5.558a2 2 0 0 0-1.594-1.594l-5.558-1.051a1 1 0 0 1 0-1.966l5.558-1.051a2 2 0 0 0 1.594-1.594zM20 2v4M22 4h-4",
  },
  import: {
    label: "[[Import bookmarks from a file =strimp]]",
    icon: "M14 3H6a2 2 0 0 0-2 2v14a2 2 0 0 0 2 2h12a2 2 0 0 0 2-2V9zM14 3v6h6M12 18v-6M9 15l3-3 3 3",
  },
  empty: {
    label: "[[Start empty =stremp]]",
    icon: "M12 3H5a2 2 0 0 0-2 2v14a2 2 0 0 0 2 2h14a2 2 0 0 0 2-2v-7M18.375 2.625a1 1 0 0 1 3 3l-9.013 9.014a2 2 0 0 1-.853.505l-2.873.84a.5.5 0 0 1-.62-.62l.84-2.873a2 2 0 0 1 .506-.852z",
  },
};

/**
 * Owns one panel for one visit. The panel is put in place or taken away by `refresh`, which may be
 * called at any time and as often as needed. A choice is saved first, then the panel goes, and
 * only then is the choice carried out.
 */
class StartingChoices {
  readonly #visit: AbortSignal;
  /**
   * Remembered from the start, so that work finishing late can tell whether another account has
   * been opened meanwhile.
   */
  readonly #hash = account.hash;
  readonly #panel = makeElement("section", "startingChoices");
  #isForced: boolean;
  #isBusy = false;
  readonly #observer = new MutationObserver(() => this.refresh());

  constructor(visit: AbortSignal, isForced: boolean) {
    this.#visit = visit;
    this.#isForced = isForced;
    this.#build();
    visit.addEventListener("abort", () => {
      this.#observer.disconnect();
      this.#panel.remove();
    });
  }

  /**
   * An arrow function in a field, because it is handed to the sample import as a bare function and
   * must keep its `this`.
   */
  readonly isCurrent = (): boolean => !this.#visit.aborted && !account.unloading && account.hash === this.#hash;

  /** Shows the choices regardless of the rules, until the next one is made. */
  force(): void {
    // While a choice is being carried out, its last steps would act on a panel that had been shown
    // anew.
    if (this.#isBusy) throw new Error("Another starting choice is still being carried out.");
    this.#isForced = true;
    this.refresh();
  }

  /** Shows or removes the choices. */
  refresh(): void {
    if (!this.isCurrent()) return;
    if (!this.#isForced && !wantsStartingChoices(account)) {
      this.#observer.disconnect();
      // Has to be read before the removal, since an element taken out of the document loses the
      // focus.
      const hadFocus = this.#panel.contains(document.activeElement);
      this.#panel.remove();
      if (hadFocus) this.#focusField();
      return;
    }
    // The lists are sometimes rebuilt without elements that others have added.
    this.#observer.observe(document.querySelector("#menuStack")!, { childList: true, subtree: true });
    const field = this.#field;
    // A creation menu button directly after the field stays next to it, and the panel goes below
    // both.
    const next = field?.nextElementSibling;
    const place = next?.matches(".creationMenuButton") ? next : field;
    // Inserting the panel triggers the observer again. That second call finds it in place and
    // changes nothing, which ends the cycle. Without a list there is no place yet, and a later
    // change to the strip brings another try.
    if (place && place.nextElementSibling !== this.#panel) place.after(this.#panel);
  }

  get #field(): HTMLElement | null {
    const panel = panelOfFolder(0);
    return panel ? newItemSlot(panel) : null;
  }

  #focusField(): void {
    const field = this.#field;
    if (field) q(field).smartFocus({ preventScroll: true });
  }

  #build(): void {
    const header = makeElement("header");
    // The cross counts as starting empty. How it was pressed doesn't matter, as only the import
    // uses that.
    const close = closeButton("small").click(() => void this.#choose("empty", false))[0]!;
    header.append(makeElement("h2", "", lang("[[How would you like to start? =strhow]]")), close);
    this.#panel.append(header);
    const { importBookmarkFile, openImportSettings } = promptHooks;
    // Read once, while the panel is built. A hook that is set later doesn't add a button to it.
    const isOffered = { sample: importBookmarkFile, import: openImportSettings, empty: true };
    for (const [choice, { icon, label }] of Object.entries(CHOICES) as [
      StartingChoice,
      { label: string; icon: string },
    ][]) {
      if (!isOffered[choice]) continue;
      const button = makeElement("button", "starting-choice-action captureFocus");
      button.type = "button";
      button.append(makeGlyph(icon), lang(label));
      // `detail` is 0 for clicks made with the keyboard.
      button.addEventListener("click", ({ detail }) => void this.#choose(choice, detail === 0));
      this.#panel.append(button);
    }
  }

  /**
   * The flag holds off a second choice and `force`, and the disabled buttons show the same state
   * to the user.
   */
  #setBusy(isBusy: boolean): void {
    this.#isBusy = isBusy;
    for (const button of this.#panel.querySelectorAll("button")) button.disabled = isBusy;
  }

  async #choose(choice: StartingChoice, fromKeyboard: boolean): Promise<void> {
    if (this.#isBusy || !this.isCurrent()) return;
    // Noted before the buttons are disabled, because a disabled button can lose the focus. After a
    // failure it gets the focus back, once it is enabled again.
    const focused = document.activeElement;
    this.#setBusy(true);
    try {
      // Saved before anything is imported. If this fails, the panel stays and nothing else has
      // happened. If a later step fails, the choice still counts as made and the panel doesn't
      // return by itself.
      await callProcedure("starting_choices_dismiss", {}, { ofAccount: true, appliesEvents: true });
    } catch (error) {
      console.error("A starting choice could not be saved.", error);
      if (!this.isCurrent()) return;
      this.#setBusy(false);
      if (focused instanceof HTMLElement) q(focused).smartFocus();
      showHardMessage(lang("[[Your choice could not be saved. Please try again. =strfai]]"));
      return;
    }
    if (!this.isCurrent()) return;
    // The answer contained the event for this, unless the page has to catch up first.
    account.settings.config["starting_choices_dismiss"] = 1;
    // A forced panel ignores the rules, so this must be cleared before the refresh, or the panel
    // would stay.
    this.#isForced = false;
    this.refresh();
    try {
      if (choice === "import") await promptHooks.openImportSettings!(fromKeyboard);
      if (choice === "sample") await importSampleBookmarks(this.isCurrent);
    } catch (error) {
      console.error("A starting choice could not be carried out.", error);
      const text =
        choice === "sample"
          ? "[[The sample bookmarks could not be loaded. =strsaf]]"
          : "[[Could not open import settings. Please try again from Settings. =smpa07]]";
      if (this.isCurrent()) showHardMessage(lang(text));
    }
    // Also reached after a failed import. The same panel can be shown again by `force`, and its
    // buttons must work then.
    this.#setBusy(false);
    // After an import, the focus is left to the settings that were opened.
    if (choice !== "import" && this.isCurrent()) this.#focusField();
  }
}

/** Shows the choices as long as the open account should see them. */
export function mountStartingChoices(visit: AbortSignal, isForced = false): void {
  const choices = new StartingChoices(visit, isForced);
  const refresh = () => choices.refresh();
  account.refreshStartingChoices = refresh;
  // Takes the place of the loader's function, so that a later reset shows this panel again instead
  // of loading it.
  account.resetOnboarding = () => choices.force();
  onAccountChange("items", refresh, visit);
  followSetting("starting_choices_dismiss", refresh, visit);
  const rest = restOfFirstDay(account.created);
  // When the first day ends, the number of items alone decides. An account created 23 hours ago
  // gets a timer of 3,600,000 ms, and one with no time left gets none.
  const timer = rest ? setTimeout(refresh, rest) : undefined;
  visit.addEventListener("abort", () => {
    clearTimeout(timer);
    // Cleared only if it is still this visit's function, so that one set by a later mount
    // survives.
    if (account.refreshStartingChoices === refresh) account.refreshStartingChoices = undefined;
  });
}
