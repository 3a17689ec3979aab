/**
 * The locks of one open document, as its page and the server speak of them. Saves need them, also those of a panel that has gone: what
 * isn't held any more is claimed anew.
 */
import type {
  DocumentLockExchange,
  DocumentSaveLease,
  LockProofs,
  SectionLock,
} from "../../../shared/protocol/index.ts";
import { isAccessLost } from "../model/index.ts";
import { exchangeDocumentLease, type OpenTextDocument } from "../store/index.ts";

/** For so long the last answer is trusted, in milliseconds. The server is a little more patient. */
const TRUSTED = 16_000;

type ExchangeFields = Omit<DocumentLockExchange, "client" | "proofs"> & { proofs?: LockProofs };

export class SectionLease {
  /** By section, as of the last answer. Those of this page have a token. */
  locks: Readonly<Record<string, SectionLock>> = {};
  /** The document's, as of the last answer. */
  revision = 0;
  readonly #client = crypto.randomUUID();
  readonly #document: OpenTextDocument;
  #answeredAt = Number.NEGATIVE_INFINITY;
  /** Answers come in the order of the questions: an older one would bring back what has ended since. */
  #last: Promise<unknown> = Promise.resolve();

  constructor(document: OpenTextDocument) {
    this.#document = document;
  }

  /** What this page holds, but for one section. */
  proofs(except?: string | null): LockProofs {
    const own = Object.entries(this.locks).flatMap(([key, { token }]) =>
      token && key !== except ? [[key, token]] : [],
    );
    return Object.fromEntries(own);
  }

  isHeld(key: string): boolean {
    return this.#isTrusted && this.locks[key]?.token !== undefined;
  }

  /** Somebody else writes there. */
  isTaken(key: string): boolean {
    const lock = this.locks[key];
    return this.#isTrusted && lock !== undefined && lock.token === undefined;
  }

  get #isTrusted(): boolean {
    return performance.now() - this.#answeredAt < TRUSTED;
  }

  /** Asks the server something, once it has answered what was asked before. */
  exchange(fields: ExchangeFields): Promise<void> {
    const exchange = this.#last.then(() => this.#post(fields));
    this.#last = exchange.catch(() => {});
    return exchange;
  }

  async #post(fields: ExchangeFields): Promise<void> {
    const { autosave, context, stack } = this.#document;
    const { revision } = autosave.snapshot;
    try {
      const exchange = { client: this.#client, proofs: this.proofs(), revision, ...fields };
      const answer = await exchangeDocumentLease(stack, context, exchange);
      this.locks = answer?.locks ?? {};
      this.revision = Number(answer?.revision ?? revision);
      this.#answeredAt = performance.now();
      if (answer?.enabled) return;
      autosave.snapshot.collaboration = false;
      this.#document.setCollaboration(false);
    } catch (error) {
      this.#answeredAt = Number.NEGATIVE_INFINITY;
      if (isAccessLost(error)) this.#document.revokeAccess();
      throw error;
    }
  }

  /** Claims sections. Answers those that others have. */
  async claim(keys: readonly string[]): Promise<readonly string[]> {
    const free = () => keys.filter((key) => !this.isTaken(key));
    // The server gives all or none, and tells who has the others.
    for (let tries = 0; tries < 2 && !free().every((key) => this.isHeld(key)); tries++) {
      await this.exchange({ action: "claim", sections: free() });
    }
    return this.#document.autosave.snapshot.collaboration ? keys.filter((key) => !this.isHeld(key)) : [];
  }

  lease(): DocumentSaveLease {
    return { client: this.#client, proofs: this.proofs() };
  }
}
