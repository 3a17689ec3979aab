/** The last line of the sharing box: the password that visitors need. It is sent, but never returned by the server. */
import { codeOf, REQUEST_CANCELED } from "../../core/errors/index.ts";
import { showHardMessage } from "../../core/notices/index.ts";
import { q } from "../../core/q/index.ts";
import { lang } from "../../core/texts/index.ts";
import { showTypedPassword } from "../../core/ui/index.ts";
import { ProcedureError } from "../../server/requests/index.ts";
import type { ShareBox } from "./share-box.ts";
import { changeShare, shareOf } from "./shares.ts";

const FAILED = "[[The password could not be saved. Nothing has changed. =shrpwf]]";
const UNANSWERED =
  "[[The server didn’t respond. Check back in a moment: your change may have been saved anyway. =shrpwn]]";

function isUnanswered(error: unknown): boolean {
  return error instanceof ProcedureError && error.status === 0;
}

export class SharePasswordLine {
  readonly #box: ShareBox;
  readonly #line: HTMLElement;
  readonly #field: HTMLInputElement;
  readonly #eye: HTMLButtonElement;
  /** The last request */
  #sending: Promise<boolean> | undefined;

  constructor(box: ShareBox, signal: AbortSignal) {
    this.#box = box;
    this.#line = box.find(".sharePassword");
    this.#field = box.find(".sharePassword > input");
    this.#eye = box.find(".showPassword");
    this.refresh();
    this.#field.addEventListener("input", () => this.refresh(), { signal });
    this.#field.addEventListener(
      "keydown",
      (event) => {
        if (event.key !== "Enter" || event.isComposing) return;
        event.preventDefault();
        void this.#save();
      },
      { signal },
    );
    this.#eye.addEventListener("click", () => this.#reveal(this.#field.type === "password"), { signal });
    box.find(".savePassword").addEventListener("click", () => void this.#save(), { signal });
    // The button takes the place of the one that has just saved the password.
    box
      .find(".removePassword")
      .addEventListener("click", ({ detail }) => detail > 1 || void this.#remove(), { signal });
  }

  get typed(): string {
    return this.#field.value;
  }

  get hasFocus(): boolean {
    return document.activeElement === this.#field;
  }

  /** Whether a first password was typed but not sent yet */
  get isWaiting(): boolean {
    const share = shareOf(this.#box.folder);
    return Boolean(this.#box.isOfOpenAccount && this.#field.value && share?.path && !share.password);
  }

  /** Sends a typed password when the page is published or the box is closed, because the user wants to protect it. */
  async finish(): Promise<void> {
    await this.#sending;
    if (this.isWaiting && (await this.#send(this.#field.value))) this.forget();
  }

  /** Shows whether there is a password, and the actions for a typed one. */
  refresh(): void {
    const hasPassword = Boolean(shareOf(this.#box.folder)?.password);
    this.#line.classList.toggle("empty", !this.#field.value);
    for (const name of ["secured", "has-password"]) this.#box.element.classList.toggle(name, hasPassword);
    this.#field.placeholder = lang(hasPassword ? "[[Password set =shrpws]]" : "[[no password set =pxlebn]]");
  }

  /** The server has the password, so remove it from the field. */
  forget(): void {
    this.#field.value = "";
    this.#reveal(false);
    this.refresh();
  }

  /** Focuses the field, unless the user has continued elsewhere while the password was being saved. */
  #returnFocus(): void {
    const { activeElement } = document;
    if (activeElement !== document.body && !this.#line.contains(activeElement)) return;
    this.#field.focus({ preventScroll: true });
  }

  #reveal(isVisible: boolean): void {
    const label = lang(isVisible ? "[[Hide password =b9b076]]" : "[[Show password =shrpwv]]");
    showTypedPassword(this.#field, isVisible);
    this.#eye.dataset["title"] = label;
    this.#eye.ariaLabel = label;
    if (this.#field.value) this.#field.focus({ preventScroll: true });
  }

  async #save(): Promise<void> {
    const { folder } = this.#box;
    if (this.#field.value && !shareOf(folder)) await this.#box.saveName();
    const share = shareOf(folder);
    if (!this.#field.value || !share || !(await this.#send(this.#field.value))) return;
    this.forget();
    this.#returnFocus();
    if (!share.password) return;
    const isWanted = await confirms(
      "[[Reset Authenticated Users =bzio2a]]",
      "[[Anyone who has entered the old password can still open the page. Ask everyone for the new one? =shrrst]]",
      ["[[Don’t ask =shrrsn]]", "[[Ask again =shrrsy]]"],
    );
    if (!isWanted || !this.#box.isLive) return;
    await changeShare("webfeed_reset_visitors", folder, {}).catch((error: unknown) =>
      tell(error, "[[Visitors could not be asked for the new password. Please try again. =shrrsf]]"),
    );
  }

  async #remove(): Promise<void> {
    const isWanted = await confirms(
      "[[Remove the password? =shrrmt]]",
      "[[Anyone with the address will then be able to open the page. =shrrmm]]",
      ["[[Cancel =b4995d]]", "[[Remove password =shrpwr]]"],
    );
    if (!isWanted || !this.#box.isLive || !(await this.#send(""))) return;
    this.forget();
    this.#returnFocus();
  }

  /** Resolves with whether the server has accepted the password and the box still exists. */
  async #send(password: string): Promise<boolean> {
    if (!this.#box.isOfOpenAccount || this.#line.matches(".saving")) return false;
    this.#sending = this.#post(password);
    return this.#sending;
  }

  async #post(password: string): Promise<boolean> {
    // The buttons are hidden, so move the focus to the field.
    if (this.#line.contains(document.activeElement)) this.#field.focus({ preventScroll: true });
    this.#line.classList.add("saving");
    this.#field.readOnly = true;
    try {
      await changeShare("webfeed_password", this.#box.folder, { password });
      return this.#box.isLive;
    } catch (error) {
      // Shown even if the box was closed, because the page may be unprotected.
      if (this.#box.isOfOpenAccount) tell(error, isUnanswered(error) ? UNANSWERED : FAILED);
      return false;
    } finally {
      this.#field.readOnly = false;
      this.#line.classList.remove("saving");
    }
  }
}

/** Asks a question whose first button cancels. */
function confirms(title: string, message: string, [no, yes]: readonly [string, string]): Promise<boolean> {
  return new Promise((resolve) => {
    const answer = (isWanted: boolean) => () => resolve(isWanted);
    q("body").prompt(lang(message), {
      title: lang(title),
      close: false,
      buttons: [
        [lang(no), answer(false), "close", "cancel", "dark"],
        [lang(yes), answer(true), "close", "submit"],
      ],
    });
  });
}

/** Shows an error, unless the request was canceled. */
export function tell(error: unknown, text: string): void {
  if (codeOf(error) !== REQUEST_CANCELED) showHardMessage(lang(text));
}
