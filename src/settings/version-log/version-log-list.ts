/**
 * What both lists of releases have in common: they ask the server for pages of its version log, and show nothing that came too
 * late, for another account, or after they had left the page.
 */
import { isYes, type VersionLogEntry } from "../../../shared/protocol/index.ts";
import { codeOf, REQUEST_CANCELED } from "../../core/errors/index.ts";
import { currentLanguage, formatDate, lang, parseServerTimestamp } from "../../core/texts/index.ts";
import { fill, makeElement } from "../../core/ui/index.ts";
import { callProcedure } from "../../server/requests/index.ts";
import { account } from "../../server/state/index.ts";
import { compareDottedVersions, parseVersionLogMessage } from "./release-notes.ts";

/** Some releases, from the newest on. */
export interface VersionLogPage {
  entries: VersionLogEntry[];
  /** Older ones follow. */
  hasMore: boolean;
}

export interface VersionRange {
  /** The highest version that isn't shown. */
  afterVersion: string;
  throughVersion: string;
}

export type IsCurrent = () => boolean;

export const NO_ENTRIES = "[[No version log entries yet. =d6a2f9]]";
export const LOAD_FAILED = "[[The version history could not be loaded. Try again. =appup26]]";

/** A release as people call it. */
export function versionName(version: string): string {
  return fill(lang("[[Version {version} =vlname]]"), { version });
}

function inOurLanguage(entry: VersionLogEntry): VersionLogEntry {
  const message = entry.translations?.[currentLanguage()];
  return message ? { ...entry, message } : entry;
}

export abstract class VersionLogList extends HTMLElement {
  /** Rises with each load, and when the list leaves the page: an answer to an earlier one is dropped. */
  intRequestSequence = 0;
  boolLoading = false;
  boolLoaded = false;
  /** How many releases have been read, which is where the next page begins. */
  intOffset = 0;
  /** Holds the releases, or why there are none. */
  readonly domContent: HTMLElement = makeElement("div");
  /** How many releases a page has unless the attribute `limit` says so. */
  protected abstract readonly standardLimit: number;

  get hasLoaded(): boolean {
    return this.boolLoaded;
  }

  get intLimit(): number {
    const limit = Number.parseInt(this.getAttribute("limit") ?? "", 10);
    return limit > 0 ? limit : this.standardLimit;
  }

  connectedCallback(): void {
    if (!this.domContent.isConnected) this.append(this.domContent);
  }

  disconnectedCallback(): void {
    this.intRequestSequence++;
    this.boolLoading = false;
  }

  /** Empties the list and forgets how far it was. */
  abstract reset(): void;
  abstract setLoadingState(): void;
  abstract setErrorState(): void;
  abstract setEmptyState(): void;
  /** Shows releases after those that are there, and answers how many. */
  abstract appendLogs(entries: readonly VersionLogEntry[]): number;

  /** Asks for one page; `offset` counts from the newest release. */
  async request(offset: number): Promise<VersionLogPage> {
    const answer = await callProcedure("version_log", { offset, limit: this.intLimit }, { ofAccount: true });
    // Numbers come first in a record, in ascending order.
    const entries = Object.entries(answer).filter(([key]) => /^\d+$/.test(key));
    return {
      entries: entries.map(([, entry]) => inOurLanguage(entry as VersionLogEntry)),
      hasMore: isYes(answer.more),
    };
  }

  /**
   * Shows every release above one version, up to and including another one. Answers how many there are; nothing when that
   * couldn't be found out.
   */
  loadRange({ afterVersion, throughVersion }: VersionRange): Promise<{ count: number } | undefined> {
    return this.runLoad(async (isCurrent) => {
      this.setLoadingState();
      const seen = new Set<string>();
      let offset = 0;
      for (let hasMore = true; hasMore; ) {
        const page = await this.request(offset);
        if (!isCurrent()) return undefined;
        const { entries } = page;
        if (!offset) this.reset();
        const wanted = entries.filter(({ version }) => {
          const isWanted =
            compareDottedVersions(version, afterVersion) > 0 &&
            compareDottedVersions(version, throughVersion) <= 0 &&
            !seen.has(version);
          if (isWanted) seen.add(version);
          return isWanted;
        });
        this.appendLogs(wanted);
        offset += entries.length;
        const isEnd = entries.some(({ version }) => compareDottedVersions(version, afterVersion) <= 0);
        hasMore = page.hasMore && entries.length > 0 && !isEnd;
      }
      this.boolLoaded = true;
      this.intOffset = offset;
      if (!seen.size) this.setEmptyState();
      return { count: seen.size };
    });
  }

  /** Runs one load at a time. `fail` shows that it has failed. */
  protected async runLoad<Result>(
    load: (isCurrent: IsCurrent) => Promise<Result>,
    fail: () => void = () => this.setErrorState(),
  ): Promise<Result | undefined> {
    if (this.boolLoading) return undefined;
    this.boolLoading = true;
    const sequence = ++this.intRequestSequence;
    const { hash } = account;
    const isLatest = () => sequence === this.intRequestSequence;
    const isCurrent = () => isLatest() && this.isConnected && account.hash === hash;
    try {
      return await load(isCurrent);
    } catch (error) {
      if (codeOf(error) !== REQUEST_CANCELED) console.error("The version history could not be loaded.", error);
      if (isCurrent()) fail();
      return undefined;
    } finally {
      if (isLatest()) this.boolLoading = false;
    }
  }
}

/** Makes the date of a release; `title` is the whole of it. */
export function makeReleaseDate(created: string): HTMLTimeElement {
  const time = makeElement("time");
  const date = parseServerTimestamp(created);
  time.textContent = formatDate(date, { month: "short", day: "numeric", timeZone: "UTC" });
  time.title = formatDate(date, { month: "long", day: "numeric", year: "numeric", timeZone: "UTC" });
  if (date) time.dateTime = date.toISOString();
  return time;
}

/** Makes the notes of a release, a row for each part. */
export function makeReleaseNotes(message: string | undefined, typeClass: string): HTMLElement {
  const notes = makeElement("div");
  for (const part of parseVersionLogMessage(message)) {
    if (!part.message) continue;
    const row = makeElement("p", part.type ? "" : "untyped");
    if (part.type) row.append(makeElement("span", typeClass, part.type.toLowerCase()), " ");
    row.append(part.message);
    notes.append(row);
  }
  return notes;
}
