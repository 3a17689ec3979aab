/** The complete history of the application, for its page in the settings: by launches and years, loaded page by page */
import "./version-log.css";
import { isYes, type VersionLogEntry } from "../../../shared/protocol/index.ts";
import { formatDate, formatRelativeDate, lang, parseServerTimestamp } from "../../core/texts/index.ts";
import { makeElement } from "../../core/ui/index.ts";
import {
  LOAD_FAILED,
  makeReleaseDate,
  makeReleaseNotes,
  NO_ENTRIES,
  VersionLogList,
  versionName,
} from "./version-log-list.ts";

const TAG = "dovenix-version-log";
/** The attribute that adds loading older releases */
const PAGING = "paging";
const STATES = ["settings-log-state", "settings-log-loading", "settings-log-empty", "settings-log-error"] as const;

export class VersionLogElement extends VersionLogList {
  protected readonly standardLimit = 10;
  /** The launch that the last release belongs to */
  strLastLaunch = "";
  /** The year of the last release that has one */
  strLastYear = "";
  domLastLog: HTMLElement | undefined;
  readonly domLoadMore: HTMLButtonElement = makeElement("button", "version-log-load-more button captureFocus");
  #launch: HTMLElement | undefined;

  constructor() {
    super();
    this.domLoadMore.type = "button";
    this.domLoadMore.hidden = true;
    this.domLoadMore.addEventListener("click", (event) => {
      event.preventDefault();
      void this.load({ reset: false });
    });
  }

  override connectedCallback(): void {
    super.connectedCallback();
    this.classList.add("settings-log");
    this.domLoadMore.textContent = lang("[[Load more =d6a271]]");
    this.append(this.domLoadMore);
  }

  /** Shows the newest releases, or the next older ones. */
  async load({ reset = true }: { reset?: boolean } = {}): Promise<void> {
    await this.runLoad(
      async (isCurrent) => {
        if (reset) this.setLoadingState();
        else this.domLoadMore.disabled = true;
        const { entries, hasMore } = await this.request(reset ? 0 : this.intOffset);
        if (!isCurrent()) return;
        if (reset) this.reset();
        this.intOffset += this.appendLogs(entries.slice(0, this.intLimit));
        this.boolLoaded = true;
        if (!this.intOffset) this.setEmptyState();
        this.#offerMore(this.hasAttribute(PAGING) && hasMore);
      },
      () => {
        if (reset) this.setErrorState();
        else this.#offerMore(true);
      },
    );
  }

  reset(): void {
    this.domContent.replaceChildren();
    this.domContent.classList.remove(...STATES);
    Object.assign(this, { boolLoaded: false, intOffset: 0, strLastLaunch: "", strLastYear: "" });
    this.domLastLog = this.#launch = undefined;
    this.#offerMore(false);
  }

  setLoadingState(): void {
    this.reset();
    this.#showState("[[Loading version history... =d6a2f7]]", "settings-log-loading");
  }

  setErrorState(): void {
    this.#showState(LOAD_FAILED, "settings-log-error");
  }

  setEmptyState(): void {
    this.#showState(NO_ENTRIES, "settings-log-empty");
  }

  appendLogs(entries: readonly VersionLogEntry[]): number {
    for (const entry of entries) this.#append(entry);
    return entries.length;
  }

  #append({ created, launch, launch_name, message, version }: VersionLogEntry): void {
    const date = parseServerTimestamp(created);
    const log = makeElement("article", "settings-log-entry");
    const launchName = isYes(launch) ? (launch_name ?? "") : lang("[[Release Notes =d6a2f5]]");
    if (!this.#launch || launchName !== this.strLastLaunch) this.#openLaunch(launchName);

    const year = formatDate(date, { year: "numeric", timeZone: "UTC" });
    if (year && this.strLastYear && year !== this.strLastYear) {
      this.domLastLog?.classList.add("settings-log-year-end");
      log.classList.add("settings-log-year-start");
      log.append(makeElement("h4", "settings-log-year-heading", year));
    }
    this.strLastYear = year || this.strLastYear;

    const header = makeElement("header");
    header.append(makeElement("h5", "", versionName(version)));
    if (created) {
      const line = makeElement("span", "settings-log-date");
      line.append(
        makeReleaseDate(created),
        makeElement("span", "settings-log-relative-date", formatRelativeDate(date)),
      );
      header.append(line);
    }
    log.append(makeElement("span", "settings-log-rail"), header, makeReleaseNotes(message, "settings-log-type"));
    this.#launch!.append(log);
    this.domLastLog = log;
  }

  #openLaunch(name: string): void {
    this.#launch = makeElement("section", "settings-log-launch");
    const heading = makeElement("header");
    heading.append(makeElement("h4", "", name), makeElement("span", "", lang("[[Newest first =vlnew1]]")));
    this.#launch.append(heading);
    this.domContent.append(this.#launch);
    this.strLastLaunch = name;
  }

  #offerMore(isOffered: boolean): void {
    this.domLoadMore.disabled = false;
    this.domLoadMore.hidden = !isOffered;
  }

  #showState(text: string, state: (typeof STATES)[number]): void {
    this.domContent.classList.remove(...STATES);
    this.domContent.classList.add(STATES[0], state);
    this.domContent.textContent = lang(text);
  }
}

/** Creates the list of all releases. `load` fills it. */
export function createVersionLog(): VersionLogElement {
  if (!customElements.get(TAG)) customElements.define(TAG, VersionLogElement);
  const list = document.createElement(TAG) as VersionLogElement;
  list.setAttribute(PAGING, "");
  return list;
}
