/** The upper part of the sharing box: the name of the page and its address. It is saved while the user is typing. */
import { SHARE_PATH_LENGTH, sharePath, sharePathError } from "../../../shared/protocol/index.ts";
import { resolveAppUrl } from "../../core/addresses/index.ts";
import { codeOf, REQUEST_CANCELED } from "../../core/errors/index.ts";
import { isMotionReduced } from "../../core/preferences/index.ts";
import { lang } from "../../core/texts/index.ts";
import { copyTextWithTooltip } from "../../core/ui/index.ts";
import { collectionPageAddress, openAddress } from "../../lists/index.ts";
import type { ShareBox } from "./share-box.ts";
import { changeShare, shareOf } from "./shares.ts";

/** The delay before a typed name is checked, in milliseconds */
const CHECK_DELAY = 1000;
/** How long the check mark of a name is shown, in milliseconds */
const TICK_TIME = 1000;
/** The minimum duration of generating a name, in milliseconds */
const DICE_TIME = 1500;
/** How long the button says that the address was copied, in milliseconds */
const COPIED_TIME = 1500;

const LETTERS = "abcdefghijklmnopqrstuvwxyz0123456789";

const FAULTS = {
  characters: "[[Letters, digits and “-” only. =shrchr]]",
  short: "[[At least {count} characters. =shrsho]]",
  long: "[[At most {count} characters. =shrlon]]",
};

type PathState = "" | "typing" | "error" | "accepted";

export class SharePathLine {
  readonly #box: ShareBox;
  readonly #field: HTMLInputElement;
  readonly #link: HTMLAnchorElement;
  readonly #error: HTMLElement;
  readonly #copy: HTMLButtonElement;
  readonly #dice: HTMLButtonElement;
  /** The texts that were checked last */
  #handled: { path: string; password: string };
  /** The name stored by the server, as far as this line knows */
  #stored = "";
  #state: PathState = "";
  #checkTimer: ReturnType<typeof setTimeout> | undefined;
  #tick: ReturnType<typeof setTimeout> | undefined;
  #copied: ReturnType<typeof setTimeout> | undefined;
  /** The running check */
  #checking: Promise<void> | undefined;

  constructor(box: ShareBox, signal: AbortSignal) {
    this.#box = box;
    this.#field = box.find(".sharePath > input");
    this.#link = box.find(".shareAddress > a");
    this.#error = box.find(".shareError");
    this.#copy = box.find(".copyAddress");
    this.#dice = box.find(".generatePath");
    this.#show("");
    this.refresh();
    this.#handled = { path: this.#field.value, password: box.typedPassword };

    this.#field.addEventListener("input", (event) => this.#follow(event), { signal });
    this.#field.addEventListener("keydown", (event) => this.#followKey(event), { signal });
    this.#dice.addEventListener("click", () => void this.#makeUp(), { signal });
    this.#copy.addEventListener("click", (event) => void this.#copyAddress(event), { signal });
    this.#link.addEventListener(
      "click",
      (event) => {
        event.preventDefault();
        void openAddress(this.#link.href);
      },
      { signal },
    );
    signal.addEventListener("abort", () => {
      for (const timer of [this.#checkTimer, this.#tick, this.#copied]) clearTimeout(timer);
    });
  }

  /** The share was changed here or in another window. Keeps what the user is typing. */
  refresh(): void {
    const path = shareOf(this.#box.folder)?.path ?? "";
    const isTouched = this.#state === "typing" || this.#state === "error" || this.#field.readOnly;
    if (!isTouched && sharePath(this.#field.value) === this.#stored && path !== this.#stored) {
      this.#field.value = path;
      this.#show(path ? "accepted" : "", true);
    }
    this.#stored = path;
    if (!isTouched) this.#showAddress(path);
  }

  /** Whether a typed name hasn't been sent yet */
  get isWaiting(): boolean {
    return this.#checkTimer !== undefined;
  }

  /** The box is being closed: sends what was typed, unless that would remove the address. */
  async finish(): Promise<void> {
    const isMeant = this.isWaiting && this.#field.value.trim() !== "";
    this.drop();
    if (isMeant) void this.#check();
    await this.#checking;
  }

  /** Discards what hasn't been sent. */
  drop(): void {
    clearTimeout(this.#checkTimer);
    this.#checkTimer = undefined;
  }

  #follow({ isTrusted }: Event): void {
    if (this.#field.readOnly) return;
    const path = this.#field.value;
    const password = this.#box.typedPassword;
    if (path === this.#handled.path && (!password || password === this.#handled.password)) return;
    this.#handled = { path, password };
    this.drop();
    this.#show("typing");
    const name = sharePath(path);
    this.#showAddress(name);
    if (!name && !this.#stored && !this.#checking) {
      this.#show("");
      return;
    }
    const fault = name && sharePathError(name);
    if (fault) {
      this.#refuse(
        lang(FAULTS[fault]).replace("{count}", String(SHARE_PATH_LENGTH[fault === "long" ? "most" : "least"])),
      );
      return;
    }
    // Programs fill the field at once, so no delay is needed.
    this.#checkTimer = setTimeout(() => void this.#check(), isTrusted ? CHECK_DELAY : 0);
  }

  #followKey(event: KeyboardEvent): void {
    if (event.key !== "Enter" || event.isComposing) return;
    event.preventDefault();
    if (!this.isWaiting) return;
    this.drop();
    void this.#check();
  }

  /** Saves the name. Checks run one after the other, and the last typed name counts. */
  async #check(): Promise<void> {
    this.#checkTimer = undefined;
    if (this.#checking || !this.#box.isLive) return;
    this.#checking = this.#storeLast();
    try {
      await this.#checking;
    } finally {
      this.#checking = undefined;
    }
  }

  async #storeLast(): Promise<void> {
    let typed: string;
    do {
      typed = this.#field.value;
      await this.#store(typed);
    } while (
      this.#box.isLive &&
      this.#checkTimer === undefined &&
      this.#state === "typing" &&
      typed !== this.#field.value
    );
  }

  async #store(typed: string): Promise<void> {
    const box = this.#box;
    const share = shareOf(box.folder);
    const path = sharePath(typed);
    if (path === (share?.path ?? "")) {
      this.#show(path ? "accepted" : "");
      return;
    }
    const password = box.firstPassword;
    const isNow = () => box.isLive && this.#field.value === typed;
    try {
      const answer = await changeShare("checkShareURL", box.folder, {
        path: typed,
        web_feed_name: share?.web_feed_name ?? box.title,
        publish: share?.publish ?? 0,
        password: password || (share?.password ?? ""),
      });
      if (!box.isLive) return;
      if (password && !answer.taken) box.forgetTypedPassword();
      if (!isNow()) return;
      if (answer.taken) this.#refuse(lang("[[This name is already taken. =shrtak]]"));
      else this.#show(answer.path ? "accepted" : "");
      this.#showAddress(answer.path);
    } catch (error) {
      if (isNow() && codeOf(error) !== REQUEST_CANCELED) this.#refuse(lang("[[Not saved. Please try again. =shrerr]]"));
    }
  }

  /** Lets the server generate a name, with an animation in the field. */
  async #makeUp(): Promise<void> {
    const field = this.#field;
    if (field.readOnly || this.#checking) return;
    this.drop();
    const typed = field.value;
    field.readOnly = true;
    this.#show("typing");
    this.#showAddress("");
    const dice = this.#rollDice();
    const patience = new Promise((resolve) => setTimeout(resolve, isMotionReduced() ? 0 : DICE_TIME));
    let name = typed;
    let isMade = false;
    try {
      const password = this.#box.firstPassword;
      const { path } = await changeShare("generateShareURL", this.#box.folder, { password });
      dice.slowDown();
      await patience;
      name = path;
      isMade = true;
      if (password && this.#box.isLive) this.#box.forgetTypedPassword();
    } catch (error) {
      if (codeOf(error) === REQUEST_CANCELED) return;
    } finally {
      dice.end();
    }
    if (!this.#box.isLive) return;
    field.value = name;
    field.readOnly = false;
    this.#handled = { path: name, password: this.#box.typedPassword };
    this.#showAddress(isMade ? name : "");
    if (isMade) this.#show("accepted");
    else this.#refuse(lang("[[Not saved. Please try again. =shrerr]]"));
  }

  /** Writes random letters into the field, at a decreasing speed. */
  #rollDice() {
    let [pause, step] = [6, 5];
    let timer: ReturnType<typeof setTimeout> | undefined;
    const roll = () => {
      this.#field.value = Array.from({ length: 6 }, () => LETTERS[Math.floor(Math.random() * LETTERS.length)]).join("");
      timer = setTimeout(roll, pause);
      pause += step;
    };
    if (!isMotionReduced()) roll();
    return {
      slowDown: () => {
        step = 8;
      },
      end: () => clearTimeout(timer),
    };
  }

  #show(next: PathState, isSettled = false): void {
    clearTimeout(this.#tick);
    const { classList } = this.#box.element;
    // If the focused button is hidden, its replacement gets the focus.
    const hadFocus = document.activeElement === this.#dice || document.activeElement === this.#copy;
    this.#state = next;
    for (const name of ["typing", "error", "accepted"]) classList.toggle(name, name === next);
    classList.toggle("accepted-settled", next === "accepted" && isSettled);
    if (next === "accepted" && !isSettled) {
      this.#tick = setTimeout(() => classList.add("accepted-settled"), TICK_TIME);
    }
    if (next !== "error") this.#error.textContent = "";
    if (hadFocus) (next === "accepted" ? this.#copy : this.#dice).focus({ preventScroll: true });
    this.#box.follow(next === "accepted");
  }

  #refuse(text: string): void {
    this.#show("error");
    this.#error.textContent = text;
  }

  #showAddress(path: string): void {
    const address = path && collectionPageAddress(path);
    this.#link.hidden = !address;
    if (!address) return;
    this.#link.href = address;
    this.#link.textContent = resolveAppUrl(address).replace(/^https?:\/\//, "");
  }

  async #copyAddress(event: MouseEvent): Promise<void> {
    const button = this.#copy;
    const name = (label: string) => {
      button.dataset["title"] = label;
      button.ariaLabel = label;
    };
    if (!(await copyTextWithTooltip(this.#link.href, event))) return;
    clearTimeout(this.#copied);
    name(lang("[[Copied =d6a30a]]"));
    this.#copied = setTimeout(() => name(lang("[[Copy URL =d6a309]]")), COPIED_TIME);
  }
}
