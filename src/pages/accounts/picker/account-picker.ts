/** The list of accounts signed in on this device. The page decides what happens with the selected one. */
import type { AccountRow } from "../../../../shared/protocol/index.ts";
import { loadAvatarPreview } from "../../../core/images/index.ts";
import { q } from "../../../core/q/index.ts";

/** What is faded out while the selected account opens */
const BESIDE_ROWS = ".not-empty, #addAccount, #accountsNotice, .extensionAuthSelectPrompt";

const SHAKE_TIME = 2000;

export class AccountPicker {
  readonly #sheet: HTMLElement;
  readonly #list: HTMLElement;
  readonly #choose: (email: string) => void;

  constructor(sheet: HTMLElement, choose: (email: string) => void) {
    this.#sheet = sheet;
    this.#list = sheet.querySelector("#accountsList")!;
    this.#choose = choose;
  }

  get isEmpty(): boolean {
    return this.#rows.length === 0;
  }

  get isBusy(): boolean {
    return this.#list.querySelector(".loading") !== null;
  }

  show(accounts: readonly AccountRow[]): void {
    this.#list.replaceChildren();
    for (const account of accounts) this.addAccountRow(account);
  }

  /** Adds an account, unless it is already in the list. */
  addAccountRow({ email, icon, name }: AccountRow): void {
    if (this.#rowOf(email)) return;
    const template = document.querySelector<HTMLTemplateElement>("#accountRow")!;
    const row = template.content.firstElementChild!.cloneNode(true) as HTMLElement;
    row.dataset["email"] = email;
    row.querySelector(".name")!.textContent = name;
    void loadAvatarPreview(row.querySelector<HTMLElement>(".avatar"), icon);
    row.addEventListener("click", () => {
      if (!this.isBusy) this.#choose(email);
    });
    q(row).captureFocus();
    this.#list.append(row);
  }

  /** Highlights the selected row. The others move below it, and everything beside them fades out. */
  markAccountRowBusy(email: string): void {
    const chosen = this.#rowOf(email);
    if (!chosen) return;
    for (const row of this.#rows) {
      row.style.transform = `translateY(${chosen.offsetTop - row.offsetTop}px)`;
      row.style.zIndex = row === chosen ? "10" : "0";
    }
    for (const element of this.#sheet.querySelectorAll(BESIDE_ROWS)) element.classList.add("fadeOut");
    chosen.classList.add("loading");
    chosen.ariaBusy = "true";
  }

  clearAccountRowBusy(): void {
    for (const row of this.#rows) {
      row.removeAttribute("style");
      row.classList.remove("loading");
      row.ariaBusy = null;
    }
    for (const element of this.#sheet.querySelectorAll(BESIDE_ROWS)) element.classList.remove("fadeOut");
  }

  /** Shows that an account can't be opened. */
  shake(email: string): void {
    const row = this.#rowOf(email);
    row?.classList.add("shake");
    setTimeout(() => row?.classList.remove("shake"), SHAKE_TIME);
  }

  focus(): void {
    this.#rows[0]?.focus();
  }

  get #rows(): NodeListOf<HTMLElement> {
    return this.#list.querySelectorAll(".userRow");
  }

  #rowOf(email: string): HTMLElement | undefined {
    return [...this.#rows].find((row) => row.dataset["email"] === email);
  }
}
