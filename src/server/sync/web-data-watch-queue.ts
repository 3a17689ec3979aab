/**
 * Links whose web pages the server is still reading. The ping asks for the progress of those that are due, and passes
 * on the answer.
 */
import {
  SITE_DATA_FAILED,
  SITE_DATA_WAITING,
  type SiteData,
  type SiteDataProgress,
  type StackRecord,
} from "../../../shared/bookmarks/index.ts";

const MAX_AT_ONCE = 50;

export type WebDataProgress = SiteDataProgress & { data?: SiteData };

interface WatchedLink {
  stack_id: number;
  web_data_id: number;
  /** The address when the link was added. If it changes, the server reads another page. */
  value: string;
  /** When to ask about the link, as Unix time in milliseconds */
  available: number;
}

export interface WebDataWatchOptions {
  /** Returns the link's record if data from its web page is still wanted. */
  current(stackId: number): StackRecord | undefined;
  /** Writes the data that was found into the record. */
  apply(record: StackRecord, progress: WebDataProgress, isCurrent: () => boolean): Promise<void>;
  now?(): number;
}

function isId(value: number): boolean {
  return Number.isSafeInteger(value) && value >= 1;
}

function dueTime({ available_at_unix = 0 }: Pick<SiteDataProgress, "available_at_unix">): number {
  return available_at_unix * 1000;
}

export class WebDataWatchQueue {
  readonly #options: WebDataWatchOptions;
  /** By item id, starting with the link that was asked about longest ago */
  readonly #links = new Map<number, WatchedLink>();

  constructor(options: WebDataWatchOptions) {
    this.#options = options;
  }

  /** Adds a link. Returns false if the server isn't reading its page. */
  watch(record: StackRecord, progress: Pick<SiteDataProgress, "available_at_unix">): boolean {
    const [stack_id, web_data_id] = [Number(record.stack_id), Number(record.web_data_id)];
    if (!isId(stack_id) || !isId(web_data_id)) return false;
    const { value } = record;
    const old = this.#links.get(stack_id);
    if (old?.web_data_id === web_data_id && old.value === value) return true;
    this.#links.set(stack_id, { stack_id, web_data_id, value, available: dueTime(progress) });
    return true;
  }

  /** Returns the links to ask about now, at most 50. The others are first the next time. */
  due(): Pick<WatchedLink, "stack_id" | "web_data_id">[] {
    const now = this.#options.now?.() ?? Date.now();
    const due: WatchedLink[] = [];
    for (const link of this.#links.values()) {
      if (due.length === MAX_AT_ONCE) break;
      if (!this.#recordOf(link)) this.#links.delete(link.stack_id);
      else if (link.available <= now) due.push(link);
    }
    for (const link of due) {
      this.#links.delete(link.stack_id);
      this.#links.set(link.stack_id, link);
    }
    return due.map(({ stack_id, web_data_id }) => ({ stack_id, web_data_id }));
  }

  /** Applies the progress of the links. Throws the first error after processing the whole list. */
  async applyProgress(list: readonly WebDataProgress[]): Promise<void> {
    const errors: unknown[] = [];
    for (const progress of list) {
      const id = Number(progress.stack_id);
      const link = this.#links.get(id);
      if (!link || link.web_data_id !== Number(progress.web_data_id)) continue;
      const record = this.#recordOf(link);
      if (!record) {
        this.#links.delete(id);
      } else if (SITE_DATA_WAITING.includes(progress.status)) {
        link.available = dueTime(progress);
        record._proxyPending = { ...progress, value: link.value };
      } else if (progress.status === "complete" || SITE_DATA_FAILED.includes(progress.status)) {
        const isWatched = () => this.#links.get(id) === link;
        try {
          await this.#options.apply(record, progress, () => isWatched() && this.#recordOf(link) === record);
          if (isWatched()) this.#links.delete(id);
        } catch (error) {
          errors.push(error);
        }
      }
    }
    if (errors.length) throw errors[0];
  }

  clear(): void {
    this.#links.clear();
  }

  #recordOf({ stack_id, value, web_data_id }: WatchedLink): StackRecord | undefined {
    const record = this.#options.current(stack_id);
    return record && Number(record.web_data_id) === web_data_id && record.value === value ? record : undefined;
  }
}
