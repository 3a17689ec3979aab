/**
 * The locks of one open document, as agreed with the server. Saves need them, even after the panel has closed; locks
 * that have expired are claimed again.
 */
import type {
  DocumentLockExchange,
  DocumentSaveLease,
  LockProofs,
  SectionLock,
} from "../../../shared/protocol/index.ts";
import { isAccessLost } from "../model/index.ts";
import { exchangeDocumentLease, type OpenTextDocument } from "../store/index.ts";

/** The last answer is trusted for this long, in milliseconds. The server waits a little longer (`LOCK_LIFE`). */
const TRUSTED = 16_000;

type ExchangeFields = Omit<DocumentLockExchange, "client" | "proofs"> & { proofs?: LockProofs };

export class SectionLease {
  /** By section, according to the last answer. The page's own locks have a token. */
  locks: Readonly<Record<string, SectionLock>> = {};
  /** The revision of the document, according to the last answer */
  revision = 0;
  readonly #client = crypto.randomUUID();
  readonly #document: OpenTextDocument;
  #answeredAt = Number.NEGATIVE_INFINITY;
  /** Requests are sent one after the other, because an older answer would bring back locks that have ended since. */
  #last: Promise<unknown> = Promise.resolve();

  constructor(document: OpenTextDocument) {
    this.#document = document;
  }

  /** The page's own locks, except for one section */
  proofs(except?: string | null): LockProofs {
    const own = Object.entries(this.locks).flatMap(([key, { token }]) =>
      token && key !== except ? [[key, token]] : [],
    );
    return Object.fromEntries(own);
  }

  isHeld(key: string): boolean {
    return this.#isTrusted && this.locks[key]?.token !== undefined;
  }

  /** Whether somebody else holds this lock */
  isTaken(key: string): boolean {
    const lock = this.locks[key];
    return this.#isTrusted && lock !== undefined && lock.token === undefined;
  }

  get #isTrusted(): boolean {
    return performance.now() - this.#answeredAt < TRUSTED;
  }

  /** Sends a request to the server, after all earlier ones have been answered. */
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

  /** Claims the locks of sections. Resolves with those that others hold. */
  async claim(keys: readonly string[]): Promise<readonly string[]> {
    const free = () => keys.filter((key) => !this.isTaken(key));
    // The server grants all locks or none, and returns who has the others.
    for (let tries = 0; tries < 2 && !free().every((key) => this.isHeld(key)); tries++) {
      await this.exchange({ action: "claim", sections: free() });
    }
    return this.#document.autosave.snapshot.collaboration ? keys.filter((key) => !this.isHeld(key)) : [];
  }

  lease(): DocumentSaveLease {
    return { client: this.#client, proofs: this.proofs() };
  }
}
