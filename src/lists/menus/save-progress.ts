/** The dialog that shows how much of a new order is saved */
import "./save-progress.css";
import { q } from "../../core/q/index.ts";
import { currentLanguage, lang, translateHtml } from "../../core/texts/index.ts";
import { Dialog } from "../../core/ui/index.ts";

/**
 * The class names and tags are also the selectors that #part() looks up, so a change here has to
 * be made in its callers too.
 */
const MARKUP = `
  <h2 id="sortSaveTitle">[[Saving the new order =lsto1a]]</h2>
  <p role="status"></p>
  <div class="sortSaveLoadingBar" role="progressbar" aria-labelledby="sortSaveTitle">
    <div class="sortSaveLoadingBarInner"></div>
  </div>
  <span class="sortSavePercentage"></span>`;

export class SaveProgress {
  readonly #frame = document.createElement("div");
  /**
   * Undefined while the order is being saved, which makes mayDismiss refuse; fail() sets it, and
   * from then on the dialog can be dismissed.
   */
  #onRead: (() => void) | undefined;
  readonly #dialog = new Dialog(this.#frame, {
    cross: false,
    mayDismiss: () => this.#onRead !== undefined,
    onDismiss: () => this.#onRead?.(),
  });

  /** Opens the dialog. The user can't close it before the end. */
  constructor(total: number) {
    // The markup has to be in the frame before the first update, because #part() would find no
    // element to fill.
    this.#frame.innerHTML = translateHtml(MARKUP);
    this.updateLoadingBar(total, total);
    this.#dialog.backdrop.classList.add("sortSaveDialog");
    this.#dialog.open();
  }

  /**
   * An arrow function, because the menu passes it on as a bare callback and `this` must still be
   * this object.
   */
  updateLoadingBar = (remaining: number, total: number): void => {
    // Rounded down, so that 100% appears only when nothing remains: 1,000 of 2,500 saved gives
    // 40%, and 2,499 gives 99%. A total of zero counts as done, which avoids a division by zero.
    const percentage = total ? Math.floor((100 * (total - remaining)) / total) : 100;
    const count = remaining.toLocaleString(currentLanguage());
    this.#part("p").textContent = lang("[[Items still to save: {count} =lsto2b]]").replace("{count}", count);
    this.#part(".sortSavePercentage").textContent = `${percentage}%`;
    this.#part(".sortSaveLoadingBar").ariaValueNow = String(percentage);
    this.#part(".sortSaveLoadingBarInner").style.width = `${percentage}%`;
  };

  /** Shows that not everything was saved, until the user confirms it. */
  fail(onRead: () => void): void {
    this.#onRead = onRead;
    this.#dialog.backdrop.classList.add("failed");
    this.#part("h2").textContent = lang("[[The folder could not be sorted =lsto3c]]");
    this.#part("p").textContent = lang("[[Anything not saved yet is back in its old place. =lsto4d]]");
    const button = q("<button type='button' class='button primary'></button>");
    // The button and a dismissal lead to the same callback. The one from the menu closes the menu,
    // which also removes this dialog.
    button.plainText(lang("[[Okay =e2eoky]]")).captureFocus().click(onRead);
    q(this.#frame).append(q("<div class='promptButtons'></div>").append(button));
    button.smartFocus();
  }

  remove(): void {
    this.#dialog.close();
  }

  #part(selector: string): HTMLElement {
    return this.#frame.querySelector<HTMLElement>(selector)!;
  }
}
