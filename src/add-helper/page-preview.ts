/** Reads the web page for an address while the user is typing it, with one request per pause. */
import type { PageDetails } from "../../shared/protocol/index.ts";
import { codeOf, REQUEST_CANCELED } from "../core/errors/index.ts";
import { fetchWebsiteDetails } from "../encryption/index.ts";
import { canUsePrivateProxy } from "../server/state/index.ts";

/** How long the user has to stop typing, in milliseconds */
const PAUSE = 1200;

interface PreviewOptions {
  /** Called when the user has stopped typing. */
  onPause(): void;
  /** Called with the data of the web page, or null. Not called if the address has changed in the meantime. */
  onEnd(address: string, page: PageDetails | null): void;
}

export class PagePreview {
  readonly #options: PreviewOptions;
  #address = "";
  #timer: number | undefined;
  /** Aborted when the address changes */
  #wanted = new AbortController();
  #isAsking = false;
  #isPending = false;

  constructor(options: PreviewOptions) {
    this.#options = options;
  }

  /** Whether a web page is being read. Everything that depends on it waits. */
  get isPending(): boolean {
    return this.#isPending;
  }

  /** Discards the previous address, and reads this one after a pause. "" reads none. */
  queue(address: string): void {
    // The address hasn't changed while the web page is being read.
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
        console.error("The web page of a new bookmark could not be read.", error);
      }
    }
    if (wanted.aborted) return;
    this.#isAsking = this.#isPending = false;
    this.#options.onEnd(address, page);
  }
}
