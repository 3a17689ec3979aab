/** The "Sort by" menu of a folder's sort button. The page has a single one, which is loaded when it first opens. */
import "./sort-menu.css";
import { codeOf, REQUEST_CANCELED } from "../../core/errors/index.ts";
import { q } from "../../core/q/index.ts";
import { translateHtml } from "../../core/texts/index.ts";
import { Menu } from "../../core/ui/index.ts";
import { account, canEditItems } from "../../server/state/index.ts";
import { panelId } from "../panels/panels.ts";
import { SaveProgress } from "./save-progress.ts";
import { sortFolder } from "./sort-folder.ts";
import type { SortMode } from "./sort-orders.ts";

const ROWS: readonly (readonly [mode: SortMode, label: string, down: string, up: string])[] = [
  ["title", "[[Title =bd02dd]]", "[[Sort title down =b58d66]]", "[[Sort title up =bdb24d]]"],
  ["url", "[[URL =b860ca]]", "[[Sort URL down =b568c0]]", "[[Sort URL up =b3f3cf]]"],
  ["tags", "[[Tags =bea4e5]]", "[[Sort tags down =bfc8f9]]", "[[Sort tags up =b95f1b]]"],
  ["keywords", "[[Keywords =bc66de]]", "[[Sort keywords down =bbcd2e]]", "[[Sort keywords up =b52786]]"],
  ["created", "[[Date Added =b55f41]]", "[[Sort date added down =b50a42]]", "[[Sort date added up =b67636]]"],
  ["type", "[[Type =bc7f4e]]", "[[Sort type down =b9f56b]]", "[[Sort type up =b39e8b]]"],
  ["algo", "[[Algorithmic =b072fa]]", "[[Sort algorithmic down =b7b42b]]", "[[Sort algorithmic up =bdb01d]]"],
];

const button = (direction: "asce" | "desc", mode: SortMode, name: string, tooltip: string) =>
  `<button type="button" id="sort-${mode}-${direction}" class="sort ${direction} iconButton small captureFocus basic-tooltip" value="${mode}"
    data-title="${tooltip}" aria-label="${name}"><i class="sort-icon"></i></button>`;

const MARKUP = `
  <div class="menu-section-label" id="sortMenuLabel">[[Sort by =b81cf3]]</div>
  <div class="menu-section-sorting">${ROWS.map(
    ([mode, label, down, up]) => `
      <label class="menu-section-item" for="sort-${mode}-asce">${label}</label>
      ${button("asce", mode, down, "[[Sort down =b4cd23]]")}
      ${button("desc", mode, up, "[[Sort up =b2cc04]]")}`,
  ).join("")}
  </div>`;

class StackSortMenu {
  /** A new order is being saved. The menu can't be closed until then. */
  processing = false;
  #menu: Menu | undefined;
  #frame: HTMLElement | undefined;
  #dialog: SaveProgress | undefined;
  #settle: ((restoreFocus: boolean) => void) | undefined;

  constructor() {
    account.setUnloading(() => {
      this.processing = false;
      this.close();
    });
  }

  /** Opens the menu at a folder's sort button, or closes it if it is already open there. */
  open(anchor: HTMLElement): void {
    if (this.#menu) {
      if (this.#menu.button === anchor) this.close();
      return;
    }
    const frame = document.createElement("div");
    frame.id = "StackOptionsMenu";
    frame.className = "floating";
    frame.role = "dialog";
    frame.setAttribute("aria-labelledby", "sortMenuLabel");
    frame.innerHTML = translateHtml(MARKUP);
    const buttons = q(frame).find("button").captureFocus();
    buttons.click((event) => this.#choose(event.currentTarget as HTMLButtonElement));
    const bar = anchor.closest<HTMLElement>(".stackBarActions") ?? anchor;
    const onClose = () => {
      bar.classList.remove("hover");
      if (!this.processing) this.close();
    };
    this.#frame = frame;
    this.#menu = new Menu(anchor, {
      frame,
      home: bar,
      anchor: bar,
      endHorizontal: true,
      width: 228,
      columns: 2,
      onClose,
    });
    // The pointer and the focus are in the menu now, so the bar needs this class to keep its buttons visible.
    bar.classList.add("hover");
    this.#menu.open({ keyboard: anchor.matches(":focus-visible") });
  }

  /**
   * Resolves when the menu has closed, with whether its button should get the focus. Only the last caller is notified.
   */
  waitForClose(): Promise<boolean> {
    return new Promise((resolve) => {
      if (this.#menu) this.#settle = resolve;
      else resolve(false);
    });
  }

  close(restoreFocus = false): void {
    const menu = this.#menu;
    if (this.processing || !menu) return;
    this.#menu = undefined;
    menu.close();
    this.#dialog?.remove();
    this.#frame!.remove();
    this.#dialog = this.#frame = undefined;
    this.#settle?.(restoreFocus);
  }

  async #choose({ classList, value }: HTMLButtonElement): Promise<void> {
    const folderId = panelId(this.#frame!.closest(".menuList")!);
    const count = Object.keys(account.stack[folderId] ?? {}).length;
    const isAllowed = canEditItems();
    if (!isAllowed || !count) {
      this.close(isAllowed);
      return;
    }
    this.processing = true;
    // Otherwise it would cover the dialog.
    this.#menu!.close();
    const dialog = new SaveProgress(count);
    this.#dialog = dialog;
    try {
      await sortFolder(folderId, value as SortMode, classList.contains("desc"), dialog.updateLoadingBar);
      this.processing = false;
      this.close(true);
    } catch (error) {
      // The account was left, which has removed the menu.
      if (codeOf(error) === REQUEST_CANCELED) return;
      this.processing = false;
      dialog.fail(() => this.close(true));
    }
  }
}

export const stackSortMenu = new StackSortMenu();
