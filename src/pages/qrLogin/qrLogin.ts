/**
 * The page that the code of another device opens, at "/qr-login/" and "/login-link/". It names the account, and signs
 * in after a click, so that nobody is signed in to another user's account without noticing.
 */
import type { AccountRow, SignedInAnswer } from "../../../shared/protocol/index.ts";
import { requestQrAuth } from "../../accounts/devices/index.ts";
import { loadAvatarPreview } from "../../core/images/index.ts";
import { q } from "../../core/q/index.ts";
import { currentPath, forward, markPageReady, setInAppPath } from "../../core/routing/index.ts";
import { installDesktopShell } from "../../desktop/index.ts";
import { isAccountHash, rememberAccount } from "../../server/last-account/index.ts";
import { ProcedureError, SessionStore } from "../../server/requests/index.ts";
import { beginEntrance } from "../accounts/entrance-frame/index.ts";

const VIEWS = ["Account", "Closed", "Failed"] as const;

/** The route's action */
export function qrLogin(): void {
  installDesktopShell();
  const [, path = "", code = ""] = /^\/([\w-]+)\/([\w-]+)/.exec(new URL(currentPath()).pathname) ?? [];
  const left = beginEntrance();
  if (!left) return;
  if (code) {
    // Keep the secret out of the history.
    if (!globalThis.dovenixDesktop) history.replaceState(history.state, "", `/${path}`);
    setInAppPath(`/${path}`);
  }
  new CodePage(code, left);
}

function part(name: string): HTMLElement {
  return document.querySelector<HTMLElement>(`#qrLogin${name}`)!;
}

class CodePage {
  readonly #code: string;
  readonly #left: AbortSignal;
  readonly #sheet = document.querySelector<HTMLElement>(".entranceSheet")!;

  constructor(code: string, left: AbortSignal) {
    this.#code = code;
    this.#left = left;
    const confirm = document.querySelector<HTMLElement>(".qrLoginConfirm")!;
    confirm.addEventListener("click", () => void this.#logIn(confirm));
    document.querySelector(".qrLoginRetry")!.addEventListener("click", () => void this.#load());
    if (code) void this.#load();
    else this.#show("Closed");
  }

  /** Shows one view; if omitted, the page is busy. */
  #show(view?: (typeof VIEWS)[number]): void {
    this.#sheet.ariaBusy = view ? null : "true";
    for (const name of VIEWS) part(name).hidden = name !== view;
    if (!view) return;
    markPageReady();
    // Don't focus the button that confirms, because the key that opened the link may still be held down.
    part(view)
      .querySelector<HTMLElement>(view === "Account" ? ".entranceTitle" : ".primary")!
      .focus();
  }

  async #load(): Promise<void> {
    this.#show();
    try {
      const account = (await requestQrAuth("login", { code: this.#code })) as AccountRow;
      if (this.#left.aborted) return;
      const face = part("Account").querySelector<HTMLElement>(".accountFace")!;
      void loadAvatarPreview(face.querySelector<HTMLElement>(".avatar"), account.icon);
      face.querySelector("strong")!.textContent = account.name;
      face.querySelector("small")!.textContent = account.email;
      this.#show("Account");
    } catch (error) {
      this.#fail(error);
    }
  }

  async #logIn(button: HTMLElement): Promise<void> {
    if (button.classList.contains("buttonLoading")) return;
    q(button).buttonLoading();
    try {
      const { hash, token } = (await requestQrAuth("login", { code: this.#code, confirm: "1" })) as SignedInAnswer;
      if (token) await SessionStore.write(token);
      if (this.#left.aborted) return;
      if (!isAccountHash(hash)) throw new Error("The response contains no account.");
      rememberAccount(hash);
      forward(`/${hash}`);
    } catch (error) {
      this.#fail(error);
    } finally {
      q(button).buttonStopLoading();
    }
  }

  /** A refusal is final. Without an answer, trying again may help. */
  #fail(error: unknown): void {
    if (this.#left.aborted) return;
    console.warn("The code of another device could not be used.", error);
    this.#show((error as Error).cause instanceof ProcedureError ? "Failed" : "Closed");
  }
}
