/** Reads the page behind an address while somebody types it: one request for each pause. */
import type { PageDetails } from "../../shared/protocol/index.ts";
import { codeOf, REQUEST_CANCELED } from "../core/errors/index.ts";
import { fetchWebsiteDetails } from "../encryption/index.ts";
import { canUsePrivateProxy } from "../server/state/index.ts";

/** How long nobody has typed by then, in milliseconds. */
const PAUSE = 1200;

interface PreviewOptions {
  /** The pause has come. */
  onPause(): void;
  /** What the page says, or null. Isn't called once another address was given. */
  onEnd(address: string, page: PageDetails | null): void;
}

export class PagePreview {
  readonly #options: PreviewOptions;
  #address = "";
  #timer: number | undefined;
  /** Ends with the address. */
  #wanted = new AbortController();
  #isAsking = false;
  #isPending = false;

  constructor(options: PreviewOptions) {
    this.#options = options;
  }

  /** A page is on its way: whatever depends on it waits. */
  get isPending(): boolean {
    return this.#isPending;
  }

  /** Forgets the address before, and asks for this one after a pause. "" asks for none. */
  queue(address: string): void {
    // Somebody goes on while the page is being read.
    if (this.#isAsking && address === this.#address) return;
    this.cancel();
    if (!address) return;
    this.#address = address;
    this.#isPending = canUsePrivateProxy();
    const { signal } = this.#wanted;
    this.#timer = window.setTimeout(() => void this.#ask(address, signal), PAUSE);
  }

  cancel(): void {
    clearTimeout(this.#timer);
    this.#wanted.abort();
    this.#wanted = new AbortController();
    this.#address = "";
    this.#isAsking = this.#isPending = false;
  }

  async #ask(address: string, wanted: AbortSignal): Promise<void> {
    this.#isAsking = true;
    this.#options.onPause();
    let page: PageDetails | null = null;
    try {
      page = await fetchWebsiteDetails(address);
    } catch (error) {
      if (!wanted.aborted && codeOf(error) !== REQUEST_CANCELED) {
        console.error("The page of a new bookmark could not be read.", error);
      }
    }
    if (wanted.aborted) return;
    this.#isAsking = this.#isPending = false;
    this.#options.onEnd(address, page);
  }
}
