/**
 * The entrance of the application. At "/" and "/accounts", it opens the last account automatically, lists the accounts
 * signed in on this device, and has the forms for signing in and registering; in a browser, it also approves sign-ins
 * of other programs. "/sign-in-options" offers the ways of signing in without a password. At "/browser-login", a
 * browser is signed in by another one.
 */
import { ACCOUNT_SIGNED_OUT, type SignedInAnswer } from "../../../shared/protocol/index.ts";
import { enterCode } from "../../accounts/devices/index.ts";
import { accountEndpoint } from "../../core/addresses/index.ts";
import { reportCaughtError, reportError } from "../../core/error-reports/index.ts";
import { showHardMessage } from "../../core/notices/index.ts";
import { applyMotionPreference, readMotionPreference } from "../../core/preferences/index.ts";
import { q } from "../../core/q/index.ts";
import { currentPath, forward, isFramed, markPageReady } from "../../core/routing/index.ts";
import { syncStorageArea } from "../../core/storage/index.ts";
import { lang } from "../../core/texts/index.ts";
import { installDesktopShell } from "../../desktop/index.ts";
import { accountToReopen, isAccountHash, rememberAccount } from "../../server/last-account/index.ts";
import { SessionStore } from "../../server/requests/index.ts";
import { waitingPath, withReturnAddress } from "../../server/return-address/index.ts";
import { AccessRequestChoice } from "./approvals/access-request-choice.ts";
import type { AccountChoice, ChoicePage } from "./approvals/account-choice.ts";
import { ApprovalChoice } from "./approvals/sign-in-approval.ts";
import { BrowserLogin, type BrowserLoginPage } from "./browser-login/browser-login.ts";
import { failureReport, postAccountRequest } from "./entrance/account-request.ts";
import { isEntranceState, setEntranceState } from "./entrance/entrance-view.ts";
import { type Entrance, readEntrance } from "./entrance/read-entrance.ts";
import { carryEmail, labelPasswordToggles, setViewText, showEntrance } from "./entrance-frame/index.ts";
import { AccountPicker } from "./picker/account-picker.ts";
import { bindSignInForms, errorLine } from "./sign-in/sign-in-forms.ts";

declare global {
  /** Set by a native host that handles it itself if the accounts can't be loaded. */
  var dovenixIOSRecovery: { recover(): unknown } | undefined;
}

const COOKIES_BLOCKED = "[[Your browser blocks all cookies. Please allow them for this page and try again. =ckblkd]]";
const LOAD_FAILURE = "[[Your accounts could not be loaded. =r8ioh9]]";
const SWITCH_FAILURE = "[[This account could not be opened. Please try again. =cjm1bk]]";

/** The texts of an approval beside the list of accounts. The sign-in has its own title. */
const BESIDE_LIST = ".extensionAuthSelectPrompt h1, .extensionAuthSelectActionText";

/** How long the selected row is highlighted before its account opens, in milliseconds */
const CHOSEN_ROW_TIME = 200;

/** How long the button is shown as busy before the sign-in by e-mail opens, in milliseconds */
const LEAVING_TIME = 1000;

/** The links to pages that also ask for the e-mail address, or lead to one that does */
const EMAIL_LINKS = "#forgotPassword, #emailLoginOption, #moreOptions, #passwordOption";

/** The end of addresses that request an action for the selected account which doesn't exist here */
const ACCOUNT_ACTION = "#account-edit";

/** The route's action */
export async function accounts(): Promise<void> {
  installDesktopShell();
  const entrance = readEntrance(currentPath(), !globalThis.dovenixDesktop);
  if (entrance.inBrowser && isFramed()) {
    document.querySelector(".entrance")?.remove();
    markPageReady();
    showHardMessage(lang("[[Open this sign-in URL directly in your browser to continue. =wba011]]"));
  } else if (entrance.page === "accounts" && new URL(currentPath()).pathname.startsWith("/browser-login")) {
    forward("/accounts");
  } else {
    await new AccountsPage(entrance).begin();
  }
}

function openAccount(hash: string): void {
  rememberAccount(hash);
  if (currentPath().endsWith(ACCOUNT_ACTION)) {
    showHardMessage(lang("[[This account action is unavailable. =acn083]]"));
  } else forward(`/${hash}`);
}

function part<Kind extends HTMLElement>(selector: string): Kind {
  return document.querySelector<Kind>(selector)!;
}

/** One visit of the screen. Answers that arrive after it was left are ignored. */
class AccountsPage implements ChoicePage, BrowserLoginPage {
  readonly entrance: Entrance;
  readonly #left = new AbortController();
  readonly #sheet = part(".entranceSheet");
  readonly #notice = part("#accountsNotice");
  readonly #addAccount = part("#addAccount");
  readonly #loginRegister = part("#loginRegister");
  readonly #picker = new AccountPicker(this.#sheet, (email) => void this.#choose(email));
  readonly #browserLogin: BrowserLogin;
  /** The e-mail addresses of accounts whose sign-in still needs a code */
  #waiting = new Set<string>();
  /** Why an account is being chosen, if it isn't to be opened */
  readonly #choice: AccountChoice | undefined;

  constructor(entrance: Entrance) {
    this.entrance = entrance;
    document.body.addEventListener("unload", () => this.#leave(), { once: true });
    this.#browserLogin = new BrowserLogin(this);
    if (entrance.approval) this.#choice = new ApprovalChoice(entrance.approval, this);
    else if (entrance.asksForAccess) this.#choice = new AccessRequestChoice(this);

    bindSignInForms(this.#loginRegister, {
      left: this.left,
      mayBegin: () => this.#choice?.isConfirmed() ?? true,
      signedIn: (answer) => this.signedIn(answer),
    });
    labelPasswordToggles(this.#loginRegister);
    part("dovenix-public-entrance-header").addEventListener("change", () => labelPasswordToggles(this.#loginRegister));
    this.#addAccount.addEventListener("click", () => {
      this.#showNotice("");
      this.#toggleForm(!this.#addAccount.classList.contains("open"));
    });
    part("#retryAccounts").addEventListener("click", () => void this.loadAccounts());
    for (const tab of this.#tabs()) tab.addEventListener("change", () => this.#showView(tab.value));
    carryEmail(() => this.#emailField(), this.#loginRegister.querySelectorAll(EMAIL_LINKS));
    this.#showView(entrance.registers ? "register" : "login");
    this.#bindOptions();
    this.#bindOutcome();
  }

  get left(): AbortSignal {
    return this.#left.signal;
  }

  /** Decides whether the page is needed at all, and shows it. */
  async begin(): Promise<void> {
    const { inBrowser, page } = this.entrance;
    try {
      const pending = await this.#browserLogin.findPending().catch(syncStorageArea.handleError);
      const account = !pending && !inBrowser && page === "accounts" && (await accountToReopen(this.entrance.account));
      if (this.left.aborted) return;
      if (account) {
        openAccount(account);
        return;
      }
      showEntrance();
      if (page === "accounts") void this.loadAccounts();
      else if (page === "signInOptions") {
        this.#showSheet();
        part("#passwordOption").focus();
      }
      if (pending) await this.#browserLogin.resumePendingBrowserLogin();
      else if (page === "browserLogin") await this.#browserLogin.startBrowserLogin();
      if (page === "browserLogin" && !this.#browserLogin.isWaiting && !this.left.aborted) forward("/sign-in-options");
    } catch (error) {
      console.warn("Could not restore the account page.", error);
      if (page === "browserLogin" && !this.left.aborted) forward("/sign-in-options");
    }
  }

  #leave(): void {
    this.#left.abort();
    setEntranceState();
    document.body.classList.remove("sign-in-options");
  }

  /** Loads the accounts signed in on this device, and shows them or the form. */
  async loadAccounts(): Promise<void> {
    this.#sheet.ariaBusy = "true";
    const users = await postAccountRequest("accounts_get", {}).then(
      (answer) => (answer.success === "true" ? answer.users : undefined),
      (error: unknown) => {
        if (!this.left.aborted) reportCaughtError(failureReport(error));
      },
    );
    if (this.left.aborted) return;
    if (!users && globalThis.dovenixIOSRecovery) {
      this.#showSheet();
      globalThis.dovenixIOSRecovery.recover();
      return;
    }
    this.#picker.show(users ?? []);
    this.#waiting = new Set(users?.flatMap(({ confirm_email, email }) => (confirm_email ? [email] : [])));
    this.#choice?.show();
    if (users) await this.#choice?.check();
    if (this.left.aborted) return;
    this.#showSheet();
    if (!users) this.#showNotice(LOAD_FAILURE);
    else this.#showNotice(SessionStore.isBlocked() ? COOKIES_BLOCKED : "");
    part("#retryAccounts").hidden = !!users;
    if (!isEntranceState("waiting")) this.#toggleForm(this.#picker.isEmpty || this.entrance.registers);
  }

  #showSheet(): void {
    this.#sheet.ariaBusy = null;
    markPageReady();
  }

  async #choose(email: string): Promise<void> {
    this.#showNotice("");
    if (this.#choice) {
      const waits = this.#waiting.has(email);
      const answer = waits ? await postAccountRequest("account_switch", { email }).catch(() => undefined) : undefined;
      if (answer?.confirm_email && isAccountHash(answer.hash)) await this.#confirm(email, answer.hash);
      else await this.#choice.choose(email);
      return;
    }
    this.#picker.markAccountRowBusy(email);
    const answer = await postAccountRequest("account_switch", { email }).catch(() => undefined);
    if (this.left.aborted) return;
    if (isAccountHash(answer?.hash)) {
      await new Promise((resolve) => setTimeout(resolve, CHOSEN_ROW_TIME));
      if (!this.left.aborted) openAccount(answer.hash);
    }
    this.clearAccountRowBusy();
    if (isAccountHash(answer?.hash)) return;
    if (answer?.failure === ACCOUNT_SIGNED_OUT) await this.loadAccounts();
    else {
      reportError({ fn: "account_switch" });
      this.#picker.shake(email);
    }
    this.#showNotice(answer?.message || SWITCH_FAILURE);
  }

  /** Call this when the user has signed in, in any way. */
  async signedIn(answer: SignedInAnswer): Promise<void> {
    if (answer.token) await SessionStore.write(answer.token);
    if (this.left.aborted) return;
    if (!this.#choice) {
      if (isAccountHash(answer.hash)) openAccount(answer.hash);
      else showHardMessage(lang(SWITCH_FAILURE));
      return;
    }
    this.#picker.addAccountRow(answer);
    for (const form of this.#loginRegister.querySelectorAll("form")) form.reset();
    if (answer.confirm_email) await this.#confirm(answer.email, answer.hash);
    else await this.#choice.choose(answer.email);
  }

  /**
   * An approval doesn't open the account, which would ask for the code of its sign-in. So ask for it here and then
   * choose the account.
   */
  async #confirm(email: string, hash: string): Promise<void> {
    // Without the approval, the code isn't needed.
    if (this.#choice?.isConfirmed() === false) {
      this.#waiting.add(email);
      return;
    }
    const isSignedIn = await enterCode(email, `${accountEndpoint}/${hash}`);
    if (this.left.aborted) return;
    if (isSignedIn) {
      this.#waiting.delete(email);
      await this.#choice?.choose(email);
    } else {
      this.#waiting.add(email);
      this.#toggleForm(false);
    }
  }

  markAccountRowBusy(email: string): void {
    this.#picker.markAccountRowBusy(email);
  }

  clearAccountRowBusy(): void {
    this.#picker.clearAccountRowBusy();
  }

  openAddAccountForm(): void {
    this.#toggleForm(true);
  }

  /** Shows the form instead of the list, or the list again. */
  #toggleForm(open: boolean): void {
    this.#addAccount.classList.toggle("open", open);
    this.#addAccount.ariaExpanded = String(open);
    this.#loginRegister.classList.toggle("active", open);
    this.#loginRegister.hidden = !open;
    part("#accountsList").hidden = open;
    part(".not-empty").hidden = open || this.#choice !== undefined;
    for (const element of this.#sheet.querySelectorAll<HTMLElement>(BESIDE_LIST)) element.hidden = open;
    if (open) part("#loginRegister form:not([hidden]) .textInputBox").focus();
    else if (part(".extensionAuthSelectConfirm").hidden) this.#picker.focus();
    else part(".extensionAuthSelectConfirm input").focus();
  }

  #tabs(): NodeListOf<HTMLInputElement> {
    return this.#loginRegister.querySelectorAll<HTMLInputElement>("#loginRegisterTab input");
  }

  /** The one of the current view */
  #emailField(): HTMLInputElement {
    const isRegister = this.#loginRegister.classList.contains("register");
    // When a link is followed, the router has already removed the screen from the document.
    return this.#loginRegister.querySelector(isRegister ? "#registerEmail" : "#loginEmail")!;
  }

  #showView(name: string): void {
    const email = this.#emailField().value;
    this.#loginRegister.classList.toggle("register", name === "register");
    this.#emailField().value = email;
    for (const tab of this.#tabs()) {
      tab.checked = tab.value === name;
      tab.parentElement!.classList.toggle("checked", tab.checked);
    }
    for (const form of this.#loginRegister.querySelectorAll("form")) {
      form.hidden = !form.classList.contains(`${name}View`);
    }
  }

  #showNotice(text: string): void {
    this.#notice.querySelector(".fieldError")?.remove();
    if (text) this.#notice.prepend(errorLine(text));
    this.#notice.hidden = !text;
  }

  /** Binds the ways of signing in without a password, if they work here. */
  #bindOptions(): void {
    const { hash, inBrowser, isPlainBrowser, page, returnAddress } = this.entrance;
    const isOptions = page === "signInOptions";
    if (isOptions) this.#showOptions();

    const back = returnAddress || waitingPath(hash);
    part<HTMLAnchorElement>("#emailLoginOption").href = withReturnAddress("/email-login", back);
    part<HTMLAnchorElement>("#passwordOption").href = back || "/accounts";
    // After that, the user couldn't return to what requires the sign-in.
    part("#qrScanOption").hidden = back !== "" || (inBrowser && !isOptions);
    part("#moreOptions").hidden = isOptions || !isPlainBrowser;
    const browserLogin = part(".extensionAuthRow");
    browserLogin.hidden = inBrowser && !(isOptions && isPlainBrowser);
    if (inBrowser) {
      setViewText(part(".extensionAuthRowTitle"), "[[Log in with another browser =o1xmpe]]");
      setViewText(part(".extensionAuthButtonHint"), "[[Approve the login where you are already logged in. =u9j67x]]");
    }
    browserLogin.addEventListener("click", () => {
      if (inBrowser) forward("/browser-login");
      else void this.#browserLogin.startBrowserLogin();
    });
  }

  /** The page with these ways is the sign-in without its forms. */
  #showOptions(): void {
    document.body.classList.add("sign-in-options");
    applyMotionPreference(readMotionPreference());
    this.#loginRegister.hidden = false;
    const others = ".not-empty, #accountsList, #loginRegisterTab, form";
    for (const element of this.#sheet.querySelectorAll<HTMLElement>(others)) element.hidden = true;
    for (const name of [".signInOptionsTitle", "#passwordOption"]) part(name).hidden = false;
    const emailLogin = part<HTMLAnchorElement>("#emailLoginOption");
    emailLogin.classList.add("norouter");
    emailLogin.addEventListener("click", (event) => {
      event.preventDefault();
      if (emailLogin.ariaBusy) return;
      q(emailLogin).buttonLoading();
      setTimeout(() => {
        q(emailLogin).buttonStopLoading();
        if (!this.left.aborted) forward(emailLogin.getAttribute("href")!);
      }, LEAVING_TIME);
    });
  }

  #bindOutcome(): void {
    part(".extensionAuthOpenBrowserButton").addEventListener(
      "click",
      (event) => void this.#browserLogin.openBrowserApproval(event),
    );
    part(".extensionAuthChooseAgain").addEventListener("click", () => {
      this.#choice?.show();
      this.#toggleForm(this.#picker.isEmpty);
    });
    const closeTab = part(".extensionAuthCloseTab");
    // The application that contains the page closes it.
    closeTab.hidden = this.entrance.approval?.origin === "mobile";
    closeTab.addEventListener("click", () => {
      if (isEntranceState("waiting")) this.#browserLogin.cancel().catch(syncStorageArea.handleError);
      else this.#closeTab(closeTab);
    });
  }

  /** Browsers refuse to close a tab with a longer history. */
  #closeTab(control: HTMLElement): void {
    window.close();
    setTimeout(() => {
      if (window.closed || this.left.aborted) return;
      if (this.#choice?.returnUrl) return forward(this.#choice.returnUrl);
      control.hidden = true;
      part(".extensionAuthApprovalTitle").focus();
    }, 100);
  }
}
