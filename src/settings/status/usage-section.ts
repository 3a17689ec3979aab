/**
 * The part of the popover with the remaining requests of the command line. The device remembers for each account
 * whether it is open.
 */
import { q } from "../../core/q/index.ts";
import { localStorageArea } from "../../core/storage/index.ts";
import { lang } from "../../core/texts/index.ts";
import { callProcedure } from "../../server/requests/index.ts";
import { type Disclosure, makeDisclosure, showDetails } from "./disclosure.ts";
import { makeUsageDetails } from "./usage-details.ts";

export interface UsageSectionOptions {
  /** The hash of the account */
  hash: string;
  /** Whether the popover still exists and its account is still open */
  isCurrent(): boolean;
  /** Called when the height may have changed. */
  resized(): void;
}

export class UsageSection {
  readonly #options: UsageSectionOptions;
  readonly #disclosure: Disclosure;
  #loads = 0;
  #lastWrite: Promise<void> = Promise.resolve();

  constructor(options: UsageSectionOptions) {
    this.#options = options;
    this.#disclosure = makeDisclosure("app-status-usage", (isOpen) => {
      this.#storeOpen(isOpen);
      options.resized();
    });
    const { button, details } = this.#disclosure;
    button.classList.add("app-status-usage-disclosure");
    button.prepend(lang("[[Command line =uscmdl]]"));
    details.className = "app-status-usage-details";
    details.ariaLive = "polite";
  }

  get element(): HTMLElement {
    return this.#disclosure.section;
  }

  /** Opens or closes the section, as the user has left it. */
  async restore(): Promise<void> {
    const isOpen = await this.#readOpen();
    if (this.#options.isCurrent()) showDetails(this.#disclosure, isOpen);
  }

  async load(): Promise<void> {
    const load = ++this.#loads;
    const { details } = this.#disclosure;
    details.textContent = details.ariaLabel = lang("[[Loading... =appup16]]");
    details.ariaBusy = "true";
    let content: (HTMLElement | string)[];
    try {
      const { cli_usage } = await callProcedure("account_usage", {}, { ofAccount: true });
      if (!cli_usage) throw new Error("The response doesn't contain the usage of the command line.");
      content = makeUsageDetails(cli_usage);
    } catch (error) {
      console.error("The usage of the command line could not be loaded.", error);
      content = [lang("[[Could not load CLI usage. Reopen this menu to try again. =appup23]]")];
    }
    if (load !== this.#loads || !this.#options.isCurrent()) return;
    details.ariaBusy = "false";
    details.ariaLabel = null;
    details.replaceChildren(...content);
    q(details).find(".captureFocus").captureFocus();
    this.#options.resized();
  }

  get #key(): string {
    return `app-status-usage:${this.#options.hash}`;
  }

  async #readOpen(): Promise<boolean> {
    try {
      return (await localStorageArea.get(this.#key)) === "1";
    } catch (error) {
      console.warn("The state of the command line's part could not be read.", error);
      return false;
    }
  }

  /** Saves one after the other, so that the last choice wins. */
  #storeOpen(isOpen: boolean): void {
    this.#lastWrite = this.#lastWrite
      .then(() => localStorageArea.set(this.#key, isOpen ? "1" : "0"))
      .catch((error: unknown) => console.warn("The state of the command line's part could not be stored.", error));
  }
}
