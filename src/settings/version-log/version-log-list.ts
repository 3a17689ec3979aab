/**
 * What both lists of releases share: they request pages of the version log from the server, and ignore answers that
 * arrive too late, for another account, or after the list was removed.
 */
import { isYes, type VersionLogEntry } from "../../../shared/protocol/index.ts";
import { codeOf, REQUEST_CANCELED } from "../../core/errors/index.ts";
import { currentLanguage, formatDate, lang, parseServerTimestamp } from "../../core/texts/index.ts";
import { fill, makeElement } from "../../core/ui/index.ts";
import { callProcedure } from "../../server/requests/index.ts";
import { account } from "../../server/state/index.ts";
import { compareDottedVersions, parseVersionLogMessage } from "./release-notes.ts";

/** Some releases, newest first */
export interface VersionLogPage {
  entries: VersionLogEntry[];
  /** Whether there are older ones */
  hasMore: boolean;
}

export interface VersionRange {
  /** The highest version that isn't shown */
  afterVersion: string;
  throughVersion: string;
}

export type IsCurrent = () => boolean;

export const NO_ENTRIES = "[[No version log entries yet. =d6a2f9]]";
export const LOAD_FAILED = "[[The version history could not be loaded. Try again. =appup26]]";

/** The displayed name of a release */
export function versionName(version: string): string {
  return fill(lang("[[Version {version} =vlname]]"), { version });
}

function inOurLanguage(entry: VersionLogEntry): VersionLogEntry {
  const message = entry.translations?.[currentLanguage()];
  return message ? { ...entry, message } : entry;
}

export abstract class VersionLogList extends HTMLElement {
  /** Increases with each load, and when the list is removed from the page. Answers to earlier requests are ignored. */
  intRequestSequence = 0;
  boolLoading = false;
  boolLoaded = false;
  /** The number of releases loaded, which is the offset of the next page */
  intOffset = 0;
  /** Contains the releases, or the reason why there are none */
  readonly domContent: HTMLElement = makeElement("div");
  /** The number of releases per page, unless the attribute `limit` is set */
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

  /** Clears the list and starts again at the first page. */
  abstract reset(): void;
  abstract setLoadingState(): void;
  abstract setErrorState(): void;
  abstract setEmptyState(): void;
  /** Adds releases after the existing ones, and returns how many. */
  abstract appendLogs(entries: readonly VersionLogEntry[]): number;

  /** Requests one page. `offset` counts from the newest release. */
  async request(offset: number): Promise<VersionLogPage> {
    const answer = await callProcedure("version_log", { offset, limit: this.intLimit }, { ofAccount: true });
    // Numeric keys come first in an object, in ascending order.
    const entries = Object.entries(answer).filter(([key]) => /^\d+$/.test(key));
    return {
      entries: entries.map(([, entry]) => inOurLanguage(entry as VersionLogEntry)),
      hasMore: isYes(answer.more),
    };
  }

  /**
   * Shows all releases after one version, up to and including another one. Resolves with their number, undefined if
   * they couldn't be loaded.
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

  /** Runs one load at a time. `fail` shows the error. */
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

/** Creates the date of a release. `title` contains the complete date. */
export function makeReleaseDate(created: string): HTMLTimeElement {
  const time = makeElement("time");
  const date = parseServerTimestamp(created);
  time.textContent = formatDate(date, { month: "short", day: "numeric", timeZone: "UTC" });
  time.title = formatDate(date, { month: "long", day: "numeric", year: "numeric", timeZone: "UTC" });
  if (date) time.dateTime = date.toISOString();
  return time;
}

/** Creates the notes of a release, with a row for each part. */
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
