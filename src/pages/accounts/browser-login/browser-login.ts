/**
 * Signing in through a browser in which the account is already signed in. The desktop application uses this, and a
 * browser can use another one. The approval is given on the accounts page there; this page checks for it whenever its
 * window gets the focus.
 */
import { base64Url, challengeOf, requestIdOf, type SignedInAnswer } from "../../../../shared/protocol/index.ts";
import { serverAddress } from "../../../core/addresses/index.ts";
import { showHardMessage } from "../../../core/notices/index.ts";
import { q } from "../../../core/q/index.ts";
import { forward } from "../../../core/routing/index.ts";
import { lang } from "../../../core/texts/index.ts";
import { copyTextWithTooltip } from "../../../core/ui/index.ts";
import { getDesktopHotkeyLabel, openDesktopExternalUrl } from "../../../desktop/index.ts";
import { APPROVAL_HASHES } from "../../../server/return-address/index.ts";
import { describeRequestFailure, postAccountRequest } from "../entrance/account-request.ts";
import { isEntranceState, setEntranceState, showDetails, showWaiting } from "../entrance/entrance-view.ts";
import type { Entrance } from "../entrance/read-entrance.ts";
import {
  BROWSER_LOGIN_LIFE,
  type PendingBrowserLogin,
  readWaitingLogin,
  removeWaitingLogin,
  writeWaitingLogin,
} from "./waiting-login.ts";

const OPTIONS = "/sign-in-options";
const START_FAILURE = "[[The browser login could not be started. =d2ugyf]]";

/** A button that is busy for just a moment looks broken. */
const MIN_BUSY_TIME = 1000;

export interface BrowserLoginPage {
  readonly entrance: Entrance;
  /** Aborted when the page is left */
  readonly left: AbortSignal;
  signedIn(answer: SignedInAnswer): Promise<void>;
}

export class BrowserLogin {
  readonly #page: BrowserLoginPage;
  readonly #button = q(".extensionAuthRow");
  /** The sign-in that the waiting view shows */
  #shown: PendingBrowserLogin | undefined;
  /** Increases with each start and end, so that earlier answers are ignored. */
  #generation = 0;
  #isAsking = false;

  constructor(page: BrowserLoginPage) {
    this.#page = page;
    if (!this.#isAvailable) return;
    let isBlurred = false;
    const options = { signal: page.left };
    window.addEventListener("blur", ({ target }) => (isBlurred ||= target === window), options);
    window.addEventListener(
      "focus",
      ({ target }) => {
        if (target !== window || !isBlurred) return;
        isBlurred = false;
        this.resumePendingBrowserLogin().catch((error) => console.warn("Could not request the approval.", error));
      },
      options,
    );
  }

  /** Whether a browser is signing in through another one */
  get #isInOtherBrowser(): boolean {
    return this.#page.entrance.page === "browserLogin";
  }

  /** Browsers have a page of their own for this. */
  get #isAvailable(): boolean {
    return !this.#page.entrance.inBrowser || this.#isInOtherBrowser;
  }

  /** The stored sign-in, unless it has expired */
  async findPending(): Promise<PendingBrowserLogin | undefined> {
    const login = await readWaitingLogin();
    if (!login) return undefined;
    if (login.expires < Date.now()) {
      await removeWaitingLogin();
      return undefined;
    }
    this.#removeInTime(login);
    return login;
  }

  /** Starts a sign-in and shows that it is waiting for its approval. */
  async startBrowserLogin(): Promise<void> {
    if (!this.#isAvailable) {
      console.warn("Browser login is not available in this runtime.");
      return;
    }
    if (this.#button.hasClass("buttonLoading") || this.#isAsking) return;
    this.#generation++;
    this.#button.buttonLoading();
    const busyTime = new Promise((resolve) => setTimeout(resolve, MIN_BUSY_TIME));
    const verifier = base64Url(crypto.getRandomValues(new Uint8Array(48)));
    try {
      const challenge = await challengeOf(verifier);
      const request = await requestIdOf(challenge);
      const answer = await postAccountRequest("browser_auth_start", { request, challenge });
      await busyTime;
      if (this.#page.left.aborted) return;
      if (answer.success !== "true") {
        showHardMessage(lang(answer.message || answer.error || START_FAILURE));
        return;
      }
      const hotkey = await getDesktopHotkeyLabel();
      const login = { request, verifier, expires: Date.now() + BROWSER_LOGIN_LIFE, hotkey };
      await writeWaitingLogin(login);
      this.#removeInTime(login);
      if (!this.#page.left.aborted) this.showBrowserLoginWaiting(login);
    } catch (error) {
      await busyTime;
      console.warn("Could not start the browser login.", error);
      if (!this.#page.left.aborted) showHardMessage(describeRequestFailure(error, START_FAILURE));
    } finally {
      this.#button.buttonStopLoading();
    }
  }

  /** Shows that a sign-in is waiting, and how to continue. */
  showBrowserLoginWaiting(login: PendingBrowserLogin): void {
    this.#shown = login;
    if (isEntranceState("waiting")) return;
    showWaiting(
      this.#isInOtherBrowser
        ? {
            title: "[[Sign in from another browser =wba001]]",
            message:
              "[[Open this address in a browser where you are logged in to Dovenix, and approve the login there. Then come back. =cq6i3q]]",
            open: "[[Copy URL =wba005]]",
          }
        : {
            title: "[[Continue in your browser =l8aie8]]",
            message: "[[Approve this login there, then come back. Dovenix opens automatically. =shbn1h]]",
            open: "[[Open browser =j9csu5]]",
          },
    );
  }

  get isWaiting(): boolean {
    return this.#shown !== undefined;
  }

  /** Opens the address of the approval in the user's browser, or copies it for another one. */
  async openBrowserApproval(event: MouseEvent): Promise<void> {
    const login = this.#shown;
    if (!login) return;
    const address = `${serverAddress}/accounts${APPROVAL_HASHES.extension}${encodeURIComponent(login.request)}`;
    if (this.#isInOtherBrowser) {
      if (login.expires < Date.now()) return this.#expire();
      const onError = (error: unknown) => console.warn("The address of the approval could not be copied.", error);
      const isCopied = await copyTextWithTooltip(`${address}?origin=browser`, event, { placement: "element", onError });
      if (this.#page.left.aborted || !this.#shown) return;
      showDetails(
        isCopied
          ? "[[Copied. Now open the address in the other browser. =tc9i54]]"
          : "[[The address could not be copied. Please try again. =k0fd8p]]",
      );
      return;
    }
    const query = new URLSearchParams({ origin: "desktop", ...(login.hotkey && { hotkey: login.hotkey }) });
    const isOpen = await openDesktopExternalUrl(`${address}?${query}`).catch((error: unknown) => {
      console.warn("Could not open browser sign-in approval.", error);
      return false;
    });
    if (this.#page.left.aborted || !this.#shown) return;
    showDetails(isOpen ? "" : "[[Your browser could not be opened. Please try again. =sugfn6]]");
  }

  /** Checks the approval of the stored sign-in. Resolves with whether there is one. */
  async resumePendingBrowserLogin(): Promise<boolean> {
    if (this.#isAsking) return false;
    this.#isAsking = true;
    try {
      const login = await readWaitingLogin();
      if (login) await this.pollBrowserLoginApproval(login);
      return login !== undefined;
    } finally {
      this.#isAsking = false;
    }
  }

  /** Asks the server once, and signs in if the request was approved. */
  async pollBrowserLoginApproval(login: PendingBrowserLogin): Promise<void> {
    if (login.expires < Date.now()) return this.#expire();
    const generation = this.#generation;
    const { request, verifier } = login;
    const answer = await postAccountRequest("browser_auth_poll", { request, verifier });
    if (this.#page.left.aborted || generation !== this.#generation) return;
    if (answer.success === "true") {
      this.#shown = undefined;
      await removeWaitingLogin();
      await this.#page.signedIn(answer);
    } else if (answer.pending !== "true") await this.#expire();
    else if (this.#isAvailable) this.showBrowserLoginWaiting(login);
  }

  /** Cancels the sign-in. */
  async cancel(): Promise<void> {
    this.#generation++;
    this.#shown = undefined;
    setEntranceState();
    if (this.#isInOtherBrowser) forward(OPTIONS);
    else this.#button.smartFocus();
    await removeWaitingLogin();
  }

  /** Deletes the secret when it expires. This timer continues even if the page is left. */
  #removeInTime({ expires, request }: PendingBrowserLogin): void {
    const remove = async () => {
      if ((await readWaitingLogin())?.request !== request) return;
      if (this.#page.left.aborted) await removeWaitingLogin();
      else await this.#expire();
    };
    const report = (error: unknown) => console.warn("An old browser login could not be removed.", error);
    setTimeout(() => void remove().catch(report), expires - Date.now());
  }

  async #expire(): Promise<void> {
    await removeWaitingLogin();
    if (!this.#page.left.aborted) this.endExpiredBrowserLogin();
  }

  /** Shows that the sign-in has expired or was refused, on the page where another one can be started. */
  endExpiredBrowserLogin(): void {
    this.#generation++;
    this.#shown = undefined;
    setEntranceState();
    // Shown after the change of screen, which removes notices.
    forward(OPTIONS);
    showHardMessage(lang("[[The browser login has expired or was refused. Please start it again. =hn3xsu]]"));
  }
}
