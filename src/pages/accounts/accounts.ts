/**
 * The entrance of the application, at "/" and "/accounts": it opens the last account by itself, lets people choose among
 * the accounts that are signed in on this device, and takes in those who log in or register.
 */
import entranceDesk from "../../assets/entrance-desk.svg?raw";
import "../../core/public-entrance-header/index.ts";
import { forward } from "../../core/router.ts";
import { installDesktopShell } from "../../desktop/index.ts";
import { callProcedure } from "../../server/call.ts";
import { ACCOUNT_SIGNED_OUT, type AccountRow } from "../../server/procedures.ts";
import { accountToReopen, isAccountHash, rememberAccount } from "./last-account/index.ts";
import { bindSignInForms, errorLine, labelPasswordToggles } from "./sign-in/sign-in-forms.ts";

const LOAD_FAILURE = "[[Your accounts could not be loaded. =r8ioh9]]";
const SWITCH_FAILURE = "[[This account could not be opened. Please try again. =cjm1bk]]";

/** How long a chosen row is seen to come forward before its account takes the page, in milliseconds. */
const CHOSEN_ROW_TIME = 200;

/** What steps back while a chosen account opens. */
const BESIDE_ROWS = ".not-empty, #addAccount, #accountsNotice";

/** The route's action. */
export async function accounts(): Promise<void> {
  installDesktopShell();
  const lastAccount = globalThis.dovenixDesktop && (await accountToReopen());
  if (lastAccount) {
    openAccount(lastAccount);
    return;
  }
  const page = new AccountsPage();
  document.body.addEventListener("unload", () => page.leave(), { once: true });
  void page.loadAccounts();
}

function openAccount(hash: string): void {
  rememberAccount(hash);
  forward(`/${hash}`);
}

function part<Kind extends HTMLElement>(selector: string): Kind {
  return document.querySelector<Kind>(selector)!;
}

/** One showing of the screen. Answers that arrive after it was left change nothing. */
class AccountsPage {
  private readonly left = new AbortController();
  private readonly sheet = part(".entranceSheet");
  private readonly list = part("#accountsList");
  private readonly notice = part("#accountsNotice");
  private readonly addAccount = part("#addAccount");
  private readonly loginRegister = part("#loginRegister");

  constructor() {
    const entrance = part(".entrance");
    entrance.insertAdjacentHTML("afterbegin", entranceDesk);
    entrance.hidden = false;

    bindSignInForms(this.loginRegister, { left: this.left.signal, signedIn: ({ hash }) => openAccount(hash) });
    labelPasswordToggles(this.loginRegister);
    part("dovenix-public-entrance-header").addEventListener("change", () => labelPasswordToggles(this.loginRegister));
    this.addAccount.addEventListener("click", () => {
      this.showNotice("");
      this.toggleForm(!this.addAccount.classList.contains("open"));
    });
    part("#retryAccounts").addEventListener("click", () => void this.loadAccounts());
    for (const tab of this.tabs()) tab.addEventListener("change", () => this.showView(tab.value));
    this.showView("login");
  }

  leave(): void {
    this.left.abort();
  }

  /** Reads which accounts are signed in on this device, and shows them or the way in. */
  async loadAccounts(): Promise<void> {
    this.sheet.ariaBusy = "true";
    const users = await callProcedure("accounts_get", {}).then(
      (answer) => (answer.success === "true" ? answer.users : undefined),
      () => undefined,
    );
    if (this.left.signal.aborted) return;
    this.sheet.ariaBusy = null;
    this.showNotice(users ? "" : LOAD_FAILURE);
    part("#retryAccounts").hidden = !!users;
    this.list.replaceChildren(...(users ?? []).map((user) => this.accountRow(user)));
    this.toggleForm(!users?.length);
  }

  private accountRow({ name, email }: AccountRow): HTMLElement {
    const row = part<HTMLTemplateElement>("#accountRow").content.firstElementChild!.cloneNode(true) as HTMLElement;
    row.querySelector(".name")!.textContent = name;
    row.addEventListener("click", () => void this.switchAccount(row, email));
    return row;
  }

  private async switchAccount(row: HTMLElement, email: string): Promise<void> {
    if (this.list.querySelector(".loading")) return;
    this.showNotice("");
    this.markAccountRowBusy(row);
    const answer = await callProcedure("account_switch", { email }).catch(() => undefined);
    if (this.left.signal.aborted) return;
    if (isAccountHash(answer?.hash)) {
      await new Promise((resolve) => setTimeout(resolve, CHOSEN_ROW_TIME));
      if (!this.left.signal.aborted) openAccount(answer.hash);
      return;
    }
    this.clearAccountRowBusy(row);
    if (answer?.failure === ACCOUNT_SIGNED_OUT) await this.loadAccounts();
    this.showNotice(answer?.message || SWITCH_FAILURE);
  }

  /** The chosen row stays; the others slide under it, and everything beside them fades. */
  private markAccountRowBusy(chosen: HTMLElement): void {
    for (const row of this.rows()) {
      row.style.transform = `translateY(${chosen.offsetTop - row.offsetTop}px)`;
      row.style.zIndex = row === chosen ? "10" : "0";
    }
    for (const element of this.sheet.querySelectorAll(BESIDE_ROWS)) element.classList.add("fadeOut");
    chosen.classList.add("loading");
    chosen.ariaBusy = "true";
  }

  private clearAccountRowBusy(chosen: HTMLElement): void {
    for (const row of this.rows()) row.removeAttribute("style");
    for (const element of this.sheet.querySelectorAll(BESIDE_ROWS)) element.classList.remove("fadeOut");
    chosen.classList.remove("loading");
    chosen.ariaBusy = null;
  }

  private rows(): NodeListOf<HTMLElement> {
    return this.list.querySelectorAll(".userRow");
  }

  /** The form takes the place of the list, whose control then leads back. */
  private toggleForm(open: boolean): void {
    this.addAccount.classList.toggle("open", open);
    this.addAccount.ariaExpanded = String(open);
    this.loginRegister.classList.toggle("active", open);
    this.loginRegister.hidden = !open;
    this.list.hidden = open;
    part(".entranceTitle").hidden = open;
    const first = open ? part(".active .textInputBox") : this.list.querySelector<HTMLElement>(".userRow");
    first?.focus();
  }

  private tabs(): NodeListOf<HTMLInputElement> {
    return this.loginRegister.querySelectorAll<HTMLInputElement>("#loginRegisterTab input");
  }

  private showView(name: string): void {
    this.loginRegister.classList.toggle("register", name === "register");
    for (const tab of this.tabs()) {
      tab.checked = tab.value === name;
      tab.parentElement!.classList.toggle("checked", tab.checked);
    }
    for (const form of this.loginRegister.querySelectorAll("form")) {
      form.hidden = !form.classList.contains(`${name}View`);
    }
  }

  private showNotice(text: string): void {
    this.notice.querySelector(".fieldError")?.remove();
    if (text) this.notice.prepend(errorLine(text));
    this.notice.hidden = !text;
  }
}
