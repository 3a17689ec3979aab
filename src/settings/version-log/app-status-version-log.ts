/** A short list of releases in the popover of the header: the latest ones, or those included in an update */
import type { VersionLogEntry } from "../../../shared/protocol/index.ts";
import { lang } from "../../core/texts/index.ts";
import { makeElement } from "../../core/ui/index.ts";
import {
  LOAD_FAILED,
  makeReleaseDate,
  makeReleaseNotes,
  NO_ENTRIES,
  VersionLogList,
  versionName,
} from "./version-log-list.ts";

const TAG = "dovenix-app-status-version-log";
const NAME = "app-status-version-log";

interface ReadMore {
  /** The notes, which may be shortened */
  domDetails: HTMLElement;
  domButton: HTMLButtonElement;
  boolExpanded: boolean;
}

export class AppStatusVersionLogElement extends VersionLogList {
  protected readonly standardLimit = 3;
  #readMores: ReadMore[] = [];
  #checkFrame: number | undefined;
  readonly #sizes = new ResizeObserver(() => this.refreshReadMore());

  override connectedCallback(): void {
    super.connectedCallback();
    this.classList.add(NAME);
    this.#sizes.observe(this);
  }

  override disconnectedCallback(): void {
    super.disconnectedCallback();
    this.#sizes.disconnect();
    if (this.#checkFrame !== undefined) cancelAnimationFrame(this.#checkFrame);
    this.#checkFrame = undefined;
  }

  /** Shows the latest releases. */
  async load(_options?: { reset?: boolean }): Promise<void> {
    await this.runLoad(async (isCurrent) => {
      this.setLoadingState();
      const { entries } = await this.request(0);
      if (!isCurrent()) return;
      this.reset();
      // Duplicate entries are shown once.
      const versions = entries.map(({ version }) => version);
      const latest = entries.filter(({ version }, place) => versions.indexOf(version) === place);
      const shown = this.appendLogs(latest.slice(0, this.intLimit));
      this.boolLoaded = true;
      if (!shown) this.setEmptyState();
    });
  }

  reset(): void {
    this.domContent.replaceChildren();
    this.domContent.className = `${NAME}-content`;
    this.#readMores = [];
    this.boolLoaded = false;
  }

  setLoadingState(): void {
    this.#showState("[[Loading version history... =d6a2f7]]");
  }

  setErrorState(): void {
    this.#showState(LOAD_FAILED, `${NAME}-error`);
  }

  setEmptyState(): void {
    const { boolLoaded } = this;
    this.#showState(NO_ENTRIES);
    this.boolLoaded = boolLoaded;
  }

  appendLogs(entries: readonly VersionLogEntry[]): number {
    for (const { created, message, version } of entries) {
      const item = makeElement("article", `${NAME}-item`);
      const header = makeElement("header");
      const heading = makeElement("h4", "", version);
      heading.ariaLabel = versionName(version);
      header.append(heading);
      if (created) header.append(makeReleaseDate(created));
      const domDetails = makeReleaseNotes(message, `${NAME}-type`);
      const domButton = makeElement("button", `${NAME}-read-more captureFocus`, lang("[[Read more =vlmore]]"));
      domButton.type = "button";
      domButton.hidden = true;
      const readMore = { domDetails, domButton, boolExpanded: false };
      domButton.addEventListener("click", () => {
        readMore.boolExpanded = true;
        item.classList.add("expanded");
        domButton.hidden = true;
      });
      this.#readMores.push(readMore);
      item.append(header, domDetails, domButton);
      this.domContent.append(item);
    }
    this.scheduleReadMoreCheck();
    return entries.length;
  }

  /** Adds a button for the rest of shortened notes. */
  refreshReadMore(): void {
    for (const { boolExpanded, domButton, domDetails } of this.#readMores) {
      if (!boolExpanded) domButton.hidden = domDetails.scrollHeight <= domDetails.clientHeight + 1;
    }
  }

  /** Does the same in the next frame. */
  scheduleReadMoreCheck(): void {
    this.#checkFrame ??= requestAnimationFrame(() => {
      this.#checkFrame = undefined;
      this.refreshReadMore();
    });
  }

  #showState(text: string, more = ""): void {
    this.reset();
    this.domContent.className = `${NAME}-content ${NAME}-state ${more}`.trim();
    this.domContent.textContent = lang(text);
  }
}

/** Creates the list. Fill it with `load` or `loadRange` when it is in the page. */
export function createAppStatusVersionLog({ limit = 3 }: { limit?: number } = {}): AppStatusVersionLogElement {
  if (!customElements.get(TAG)) customElements.define(TAG, AppStatusVersionLogElement);
  const list = document.createElement(TAG) as AppStatusVersionLogElement;
  list.setAttribute("limit", String(limit));
  return list;
}
