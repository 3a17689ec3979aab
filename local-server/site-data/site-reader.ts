/**
 * Reads the web pages of links for their site data: a few at a time, each once for all requests, and in the background
 * if it takes longer than users want to wait. The result is stored in the database until it is used.
 */
import { setTimeout as wait } from "node:timers/promises";
import { isWebAddress, type StackRecord, trimPageDataForSave } from "../../shared/bookmarks/index.ts";
import type { Database } from "../database/index.ts";
import { asBitmap, ICON_PATH, storePicture } from "../pictures/index.ts";
import { readPageHead } from "./page-head.ts";
import { readPageWords } from "./page-words.ts";
import { type AddressCheck, ForbiddenAddressError, readAddress, type WebAnswer } from "./public-web.ts";
import { Turns } from "./turns.ts";

const MINUTE = 60_000;
/** For a page with its icon */
const TIME_LIMIT = 10_000;
const ATTEMPTS = 3;
/** How many icons are tried before a page counts as having none */
const ICON_ATTEMPTS = 3;
/** Data older than a day may be outdated. */
const DATA_LIFE = 24 * 60 * MINUTE;
const FAILURE_LIFE = 60 * MINUTE;

/** What is known about a link's web page */
export interface SiteRow {
  status: "waiting" | "retrying" | "blocked" | "complete" | "failed";
  reason: string;
  /** When the page may be read again, in milliseconds */
  until: number;
  attempts: number;
  http_status: number;
  title: string;
  description: string;
  keywords: string;
  icon: string;
}

/** The data of one web page */
export interface ReadPage {
  status: number;
  title: string;
  description: string;
  keywords: string;
  words: string[];
  icon: Buffer | undefined;
}

type Link = Pick<StackRecord, "stack_id" | "value" | "web_data_id">;

const EMPTY = { reason: "", http_status: 0, title: "", description: "", keywords: "", icon: "" };

/** A link's address if it is a web address, otherwise "" */
export function webAddress(value: string): string {
  const address = value.startsWith("//") ? `https:${value}` : value;
  return isWebAddress(address) ? address : "";
}

function textOf({ content, type }: WebAnswer): string {
  const inMarkup = /<meta[^>]{1,200}?charset\s*=\s*["']?([\w-]+)/i.exec(content.subarray(0, 2000).toString("latin1"));
  const charset = /charset\s*=\s*"?([\w-]+)/i.exec(type)?.[1] ?? inMarkup?.[1] ?? "utf-8";
  try {
    return new TextDecoder(charset).decode(content);
  } catch {
    return new TextDecoder().decode(content);
  }
}

export class SiteReader {
  readonly #database: Database;
  readonly #mayRead: AddressCheck | undefined;
  readonly #now: () => number;
  readonly #closing = new AbortController();
  /** By item and address */
  readonly #jobs = new Map<string, Promise<void>>();
  readonly #turns = new Turns();

  /** `mayRead` decides which IP addresses may be accessed; by default, only public ones. */
  constructor(database: Database, now: () => number, mayRead?: AddressCheck) {
    this.#database = database;
    this.#now = now;
    this.#mayRead = mayRead;
  }

  /**
   * What is known about a link's web page. If that is nothing, starts reading it, and waits for up to `patience` ms.
   * Links of an import are read after all others.
   */
  async look(account: number, link: Link, patience = 0, isImported = false): Promise<SiteRow> {
    const known = this.#stored(link);
    if (known && this.#now() < known.until) return known;
    const key = `${link.stack_id}:${link.web_data_id}`;
    let job = this.#jobs.get(key);
    if (!job) {
      job = this.#turns
        .run(account, () => this.#read(account, link, known?.attempts ?? 0), isImported)
        // It may end when no request is waiting for it any more.
        .catch(console.error)
        .finally(() => this.#jobs.delete(key));
      this.#jobs.set(key, job);
    }
    if (patience) await Promise.race([job, wait(patience, undefined, { ref: false })]);
    // The database may be closed by now.
    this.#closing.signal.throwIfAborted();
    const found = this.#stored(link);
    const isNew = found && this.#now() < found.until;
    return isNew ? found : { ...EMPTY, status: "waiting", until: this.#now(), attempts: 0 };
  }

  /**
   * The picture at an address, or the icon of the web page there; undefined if there is none or the site doesn't answer
   */
  pictureAt(account: number, address: string): Promise<Buffer | undefined> {
    const signal = AbortSignal.any([this.#closing.signal, AbortSignal.timeout(TIME_LIMIT)]);
    return this.#turns.run(account, async () => {
      const answer = await readAddress(address, signal, this.#mayRead).catch(() => undefined);
      if (!answer || answer.status >= 400) return undefined;
      const picture = await asBitmap(answer.content);
      if (picture) return answer.cut ? undefined : picture;
      return this.#icon(readPageHead(textOf(answer), answer.address).icons, signal);
    });
  }

  /** The current data of the web page at an address, without storing it; undefined if the site doesn't answer */
  pageAt(account: number, address: string): Promise<ReadPage | undefined> {
    const signal = AbortSignal.any([this.#closing.signal, AbortSignal.timeout(TIME_LIMIT)]);
    return this.#turns.run(account, async () => {
      const answer = await readAddress(address, signal, this.#mayRead).catch(() => undefined);
      return answer && this.#page(answer, signal);
    });
  }

  /** Ends everything that is running. */
  close(): void {
    this.#closing.abort();
  }

  #stored({ stack_id, web_data_id = 0 }: Link): SiteRow | undefined {
    return this.#database.one<SiteRow>(
      "SELECT * FROM site_data WHERE stack_id = ? AND web_data_id = ?",
      stack_id,
      web_data_id,
    );
  }

  async #read(account: number, link: Link, attemptsBefore: number): Promise<void> {
    const signal = AbortSignal.any([this.#closing.signal, AbortSignal.timeout(TIME_LIMIT)]);
    const attempts = attemptsBefore + 1;
    let row: SiteRow | undefined;
    try {
      const answer = await readAddress(webAddress(link.value), signal, this.#mayRead);
      const { status, retryAfter } = answer;
      if (status === 429 || (status === 503 && retryAfter)) {
        const pause = Math.min(Math.max(retryAfter * 1000, MINUTE), FAILURE_LIFE);
        row = this.#later("blocked", "blocked", attempts, pause);
      } else if (status >= 500) row = this.#unreachable(attempts);
      else row = await this.#complete(account, answer, signal);
    } catch (error) {
      row =
        error instanceof ForbiddenAddressError
          ? this.#later("retrying", "address_refused", ATTEMPTS, 0)
          : this.#unreachable(attempts);
    }
    if (row && !this.#closing.signal.aborted) this.#store(link, row);
  }

  async #page(answer: WebAnswer, signal: AbortSignal): Promise<ReadPage> {
    const isPage = /html/i.test(answer.type) || !answer.type;
    const markup = isPage ? textOf(answer) : "";
    const head = readPageHead(markup, answer.address);
    const page = trimPageDataForSave({
      title: head.title,
      metaDescription: head.description,
      metaKeywords: head.keywords,
      text: readPageWords(markup),
    });
    return {
      status: answer.status,
      title: page.title,
      description: page.metaDescription,
      keywords: page.metaKeywords,
      words: page.text,
      icon: await this.#icon(head.icons, signal),
    };
  }

  /** Undefined if the account was encrypted while its page was being read, because nothing of it may be stored then. */
  async #complete(account: number, answer: WebAnswer, signal: AbortSignal): Promise<SiteRow | undefined> {
    const { description, icon, keywords, status, title } = await this.#page(answer, signal);
    if (!this.#database.one("SELECT 1 FROM account WHERE id = ? AND key_check = '' AND NOT converting", account)) {
      return undefined;
    }
    return {
      status: "complete",
      reason: "",
      until: this.#now() + DATA_LIFE,
      attempts: 0,
      http_status: status,
      title,
      description,
      keywords,
      icon: icon ? ICON_PATH + storePicture(this.#database, icon) : "",
    };
  }

  #unreachable(attempts: number): SiteRow {
    return this.#later("retrying", "unreachable", attempts, (MINUTE / 2) * 4 ** (attempts - 1));
  }

  /** Schedules another attempt after a pause. After the last one, the page counts as failed for a while. */
  #later(status: "retrying" | "blocked", reason: string, attempts: number, pause: number): SiteRow {
    return attempts < ATTEMPTS
      ? { ...EMPTY, status, reason, attempts, until: this.#now() + pause }
      : { ...EMPTY, status: "failed", reason, attempts: 0, until: this.#now() + FAILURE_LIFE };
  }

  async #icon(addresses: readonly string[], signal: AbortSignal): Promise<Buffer | undefined> {
    for (const address of addresses.slice(0, ICON_ATTEMPTS)) {
      try {
        const { content, cut, status } = await readAddress(address, signal, this.#mayRead);
        const picture = status < 400 && !cut && (await asBitmap(content));
        if (picture) return picture;
      } catch {
        // The data of the page is useful even without its icon.
      }
    }
    return undefined;
  }

  /** Unless the link was deleted or has another address by now */
  #store({ stack_id, web_data_id = 0 }: Link, row: SiteRow): void {
    this.#database.run(
      `INSERT INTO site_data
         (stack_id, web_data_id, status, reason, until, attempts, http_status, title, description, keywords, icon)
       SELECT stack_id, web_data_id, ?, ?, ?, ?, ?, ?, ?, ?, ? FROM stack WHERE stack_id = ? AND web_data_id = ?
       ON CONFLICT DO UPDATE SET
         web_data_id = excluded.web_data_id, status = excluded.status, reason = excluded.reason,
         until = excluded.until, attempts = excluded.attempts, http_status = excluded.http_status,
         title = excluded.title, description = excluded.description, keywords = excluded.keywords,
         icon = excluded.icon`,
      row.status,
      row.reason,
      row.until,
      row.attempts,
      row.http_status,
      row.title,
      row.description,
      row.keywords,
      row.icon,
      stack_id,
      web_data_id,
    );
  }
}
