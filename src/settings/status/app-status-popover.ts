/**
 * The popover of the status button in the header: the size of the account, the installed version and its changes, an
 * available update, and the remaining quota of the command line. Loaded when it is first opened.
 */
import "./app-status.css";
import { WEBSITE_ADDRESS } from "../../../shared/protocol/index.ts";
import { q } from "../../core/q/index.ts";
import { currentLanguage, lang } from "../../core/texts/index.ts";
import { createPopoverFrame, Menu, makeElement, makeGlyph } from "../../core/ui/index.ts";
import { openDesktopExternalUrl } from "../../desktop/index.ts";
import { account } from "../../server/state/index.ts";
import { type AppStatusVersionLogElement, createAppStatusVersionLog } from "../version-log/index.ts";
import { type Disclosure, makeDisclosure } from "./disclosure.ts";
import { createUpdateCheckButton, type UpdateCheckButton, type UpdateState } from "./update-check-button.ts";
import { GUIDE_ADDRESS } from "./usage-details.ts";
import { UsageSection } from "./usage-section.ts";

const WIDTH = 340;
const MAX_HEIGHT = 560;
const GAP = 8;

const OUTWARDS = "M7 7h10v10M7 17 17 7";

const LABEL = "[[Account information and help =appup07]]";
/**
 * Shown if a check throws, and for all errors in the state except "throttled".
 */
const UPDATE_FAILED = "[[The update could not finish. Please try again. =appup01]]";
const UPDATE_TITLE = "[[An update is ready =usupdt]]";
const LOADING = "[[Loading... =appup16]]";

/**
 * The keys are values of `state.status`. If there is none, or one that isn't listed, `render` says
 * that no newer version is known.
 */
const STATUS_TEXTS: Readonly<Record<string, string>> = {
  available: "[[A new version of Dovenix is available. =usavai]]",
  current: "[[Dovenix is up to date. =d6a2e1]]",
  managed: "[[Updates are managed by your browser or app store. =appup03]]",
};

/**
 * The popover doesn't install anything itself. It calls `update`, and learns about the progress
 * through `render`.
 */
export interface AppStatusPopoverOptions {
  /** Installs the available update. */
  update(): void;
  /** Checks for updates; missing where that isn't possible. */
  check?: (() => Promise<unknown>) | undefined;
  /** Called when the popover has opened or closed. */
  toggled(isOpen: boolean): void;
}

export interface AppStatus {
  state: UpdateState & { currentVersion: string };
  /** An update is available and can be installed from here. */
  hasUpdate: boolean;
  /** An update is being checked, downloaded or installed. */
  isBusy: boolean;
}

/**
 * Everything is created once in the constructor and filled later: `render` provides the versions
 * and the state of the updates, `prepare` the numbers of the account. `render` has to be called
 * before `open`, which reads the last status.
 */
export class AppStatusPopover {
  readonly #menu: Menu;
  readonly #frame: HTMLElement;
  readonly #options: AppStatusPopoverOptions;
  /** The account that the popover was created for */
  readonly #hash = account.hash;
  readonly #bookmarks = makeElement("dd");
  readonly #folders = makeElement("dd");
  /**
   * A single line for the update status, its errors and links that couldn't be opened. The latest
   * message replaces the one before.
   */
  readonly #line = makeElement("p", "app-status-line");
  readonly #version: Disclosure;
  readonly #versionNumber = makeElement("span", "app-status-version-number");
  readonly #latestReleases: AppStatusVersionLogElement = createAppStatusVersionLog();
  readonly #update = makeElement("section", "app-status-update");
  readonly #current = makeElement("dd", "app-status-update-current");
  readonly #latest = makeElement("dd");
  readonly #behind = makeElement("dd");
  readonly #changes: AppStatusVersionLogElement = createAppStatusVersionLog({ limit: 10 });
  readonly #updateButton = makeElement("button", "button primary captureFocus");
  readonly #usage: UsageSection;
  readonly #checkButton = makeElement("button", "button app-status-check-updates captureFocus");
  readonly #checkControl: UpdateCheckButton;
  /**
   * Undefined until the first `render`. The methods that read it rely on that call.
   */
  #status: AppStatus | undefined;
  /** The range of versions, such as "6.0.2>6.2.0", that was last counted, or is being counted */
  #countedKey = "";
  /**
   * The range being counted now, or empty. Only one count runs at a time, and a range that changes
   * meanwhile gets its turn when this one ends.
   */
  #countingKey = "";
  /**
   * The range whose count failed. Without it, the `render` after a failure would start the same
   * count again, without end.
   */
  #failedKey = "";
  /**
   * Makes `#isCurrent` false, so that results arriving later are dropped.
   */
  #isDisposed = false;

  constructor(control: HTMLElement, options: AppStatusPopoverOptions) {
    this.#options = options;
    const { frame, scroll } = createPopoverFrame("appStatusMenu", lang(LABEL));
    this.#frame = frame;
    frame.role = "dialog";
    frame.tabIndex = -1;
    scroll.classList.add("app-status-body");
    this.#menu = new Menu(control, {
      frame,
      role: "dialog",
      width: WIDTH,
      maxHeight: MAX_HEIGHT,
      anchorGap: GAP,
      endHorizontal: true,
      // Forgets the failure, so the next opening tries that range again.
      onClose: () => {
        this.#failedKey = "";
        options.toggled(false);
      },
    });

    this.#line.role = "status";
    // The releases are requested only when the user expands the section. Its height changes either
    // way, so the popover is placed again.
    this.#version = makeDisclosure("app-status-version", (isOpen) => {
      if (isOpen && !this.#latestReleases.hasLoaded) void this.#loadLatest();
      this.#menu.reposition();
    });
    // The number has an element of its own, so `render` can replace it without touching the label.
    const version = makeElement("span", "", `${lang("[[Version =usvers]]")} `);
    version.append(this.#versionNumber);
    this.#version.button.prepend(version);
    this.#version.details.append(this.#latestReleases, this.#makeChangesLink());
    this.#fillUpdate();
    this.#usage = new UsageSection({
      hash: this.#hash,
      isCurrent: () => this.#isCurrent(),
      resized: () => this.#menu.reposition(),
    });
    this.#checkButton.type = "button";
    this.#checkControl = createUpdateCheckButton(this.#checkButton, {
      // Without a check function this resolves with nothing, but then `render` hides the button
      // anyway.
      check: async () => options.check?.(),
      onError: (error) => {
        console.error("The update check failed.", error);
        this.#say(lang(UPDATE_FAILED), true);
      },
    });

    const links = makeElement("ul", "app-status-links");
    for (const [label, address] of [
      ["[[Help =ushelp]]", `${WEBSITE_ADDRESS}/help`],
      ["[[Command line guide =usguid]]", GUIDE_ADDRESS],
    ] as const) {
      const entry = makeElement("li");
      entry.append(this.#makeLink(label, address));
      links.append(entry);
    }
    scroll.append(
      makeMetrics("", ["[[Bookmarks =usbook]]", this.#bookmarks], ["[[Folders =d6a239]]", this.#folders]),
      this.#line,
      this.#version.section,
      this.#update,
      this.#checkButton,
      this.#usage.element,
      links,
    );
    document.body.append(frame);
    // This has to follow the appending, because it finds only elements that are already in the
    // frame.
    q(frame).find(".captureFocus").captureFocus();
  }

  get isOpen(): boolean {
    return this.#menu.isOpen;
  }

  /** Loads everything that changes between openings. Resolves when all of it has loaded or failed. */
  async prepare(): Promise<void> {
    await this.#usage.restore();
    // Another account may have been opened during the wait, and its totals don't belong in this
    // popover.
    if (!this.#isCurrent()) return;
    const [links, folders] = account.calculateBookmarkTotals(account.stack, account.stack[0], 0, 0, 0);
    this.#bookmarks.textContent = formatNumber(links);
    this.#folders.textContent = formatNumber(folders);
    // Comes last, so the totals are visible without waiting for the quota.
    await this.#usage.load();
  }

  /**
   * Versions aren't counted while the popover is closed, so a count that `render` skipped starts
   * here.
   */
  open(keyboard: boolean): void {
    this.#menu.open({ keyboard });
    this.#options.toggled(true);
    this.#countVersions();
  }

  close(returnFocus: boolean): void {
    this.#menu.close(returnFocus);
  }

  /**
   * The flag is set first, so nothing that is still loading writes to the removed popover through
   * `#isCurrent` checks.
   */
  dispose(): void {
    this.#isDisposed = true;
    this.#menu.close();
    this.#checkControl.dispose();
    this.#frame.remove();
  }

  /** Shows the state of the updates. */
  render(status: AppStatus = this.#status!): void {
    // A call without an argument repeats the last status, which is how a finished count reaches
    // the button.
    this.#status = status;
    const { hasUpdate, isBusy, state } = status;
    const { currentVersion, error, latestVersion, phase, supported } = state;
    // Builds that can't update themselves have no update errors.
    if (error && supported) {
      this.#say(
        lang(error === "throttled" ? "[[Too many checks. Please try again later. =usthro]]" : UPDATE_FAILED),
        true,
      );
    } else this.#say(lang(STATUS_TEXTS[state.status ?? ""] ?? "[[No newer version is known. =usnone]]"));

    this.#frame.ariaLabel = lang(hasUpdate ? UPDATE_TITLE : LABEL);
    this.#versionNumber.textContent = this.#current.textContent = currentVersion;
    this.#latest.textContent = latestVersion || lang("[[Unknown =d6a21e]]");
    // Either the installed version with its releases is shown, or the update with its changes.
    this.#version.section.hidden = hasUpdate;
    this.#update.hidden = !hasUpdate;
    const isUnderWay = isBusy || phase === "checking" || phase === "installing";
    // The button needs a count for exactly this range. If "6.0.2>6.2.0" has been counted and 6.3.0
    // comes out, the key becomes "6.0.2>6.3.0", and the button is disabled until that range is
    // counted too.
    this.#updateButton.disabled = isUnderWay || !hasUpdate || this.#countedKey !== this.#versionKey;
    this.#checkButton.hidden = hasUpdate || !this.#options.check;
    this.#checkControl.render({ ...state, canCheck: this.#options.check !== undefined }, { blocked: isBusy });
    this.#countVersions();
    this.#menu.reposition();
  }

  /**
   * Identifies a range. It contains ">" in any case, so it never equals the empty string that the
   * key fields start with.
   */
  get #versionKey(): string {
    const { currentVersion, latestVersion } = this.#status!.state;
    return `${currentVersion}>${latestVersion}`;
  }

  /**
   * To be asked after waiting for something, before its result is shown.
   */
  #isCurrent(): boolean {
    return !this.#isDisposed && account.hash === this.#hash;
  }

  /**
   * The class is set or removed with each message, so an ordinary one also clears the look of an
   * earlier error.
   */
  #say(text: string, isError = false): void {
    this.#line.textContent = text;
    this.#line.classList.toggle("error", isError);
  }

  #fillUpdate(): void {
    const button = this.#updateButton;
    button.type = "button";
    // Stays disabled until `render` finds that the changes have been counted.
    button.disabled = true;
    button.textContent = lang("[[Update Dovenix =appup06]]");
    button.addEventListener("click", () => this.#options.update());
    this.#update.hidden = true;
    this.#update.append(
      makeElement("h3", "app-status-update-title", lang(UPDATE_TITLE)),
      makeMetrics(
        "app-status-update-metrics",
        ["[[Yours =usyour]]", this.#current],
        ["[[Latest =uslate]]", this.#latest],
        ["[[Versions behind =appup30]]", this.#behind],
      ),
      makeElement("h4", "app-status-update-changes-title", lang("[[Changes in this update =appup31]]")),
      this.#changes,
      this.#makeChangesLink(),
      button,
    );
  }

  #makeChangesLink(): HTMLAnchorElement {
    // Replaces the default message of `#makeLink`, which speaks of the documentation.
    const failure = "[[Could not open the list of changes. =uschfa]]";
    const link = this.#makeLink("[[All changes =uschan]]", `${WEBSITE_ADDRESS}/changelog`, failure);
    link.classList.add("app-status-all-changes");
    return link;
  }

  /** Creates a link that leads out of the application. */
  #makeLink(
    label: string,
    address: string,
    failure = "[[Could not open the documentation. =appup14]]",
  ): HTMLAnchorElement {
    const link = makeElement("a", "captureFocus", lang(label));
    Object.assign(link, { href: address, target: "_blank", rel: "noopener noreferrer" });
    link.append(makeGlyph(OUTWARDS));
    link.addEventListener("click", (event) => {
      // Browsers open the link themselves.
      if (!globalThis.dovenixDesktop) return;
      // Has to happen before anything asynchronous, because the browser decides about following
      // the link as soon as the event has been handled.
      event.preventDefault();
      void this.#openOutside(address, failure);
    });
    return link;
  }

  /**
   * A result that isn't truthy and a rejection both count as failures and lead to the same
   * message. Only the rejection is logged.
   */
  async #openOutside(address: string, failure: string): Promise<void> {
    try {
      if (await openDesktopExternalUrl(address)) return;
    } catch (error) {
      console.error("An address could not be opened.", address, error);
    }
    if (this.#isCurrent()) this.#say(lang(failure), true);
  }

  async #loadLatest(): Promise<void> {
    await this.#latestReleases.load({ reset: true });
    this.#menu.reposition();
  }

  /**
   * Lists and counts the versions between the installed and the latest one. Until then, the update can't be started.
   */
  #countVersions(): void {
    const { hasUpdate, state } = this.#status!;
    const { currentVersion, latestVersion } = state;
    const key = this.#versionKey;
    if (!this.isOpen || !hasUpdate || !latestVersion) return;
    // Skips a range that is done or has failed since the popover was opened, and waits while any
    // count is running.
    if (key === this.#countedKey || key === this.#failedKey || this.#countingKey) return;
    this.#countingKey = key;
    this.#behind.textContent = lang(LOADING);
    this.#updateButton.disabled = true;
    void this.#changes.loadRange({ afterVersion: currentVersion, throughVersion: latestVersion }).then((result) => {
      // Cleared before anything else, because the `render` below may have to start a count for a
      // newer range.
      this.#countingKey = "";
      if (!this.#isCurrent()) return;
      // The status may have changed during the loading. The result is then ignored, and `render`
      // starts the count for the new range.
      if (key === this.#versionKey) {
        if (result) {
          this.#countedKey = key;
          this.#behind.textContent = formatNumber(result.count);
        } else {
          this.#failedKey = key;
          this.#behind.textContent = lang("[[Unknown =d6a21e]]");
        }
      }
      this.render();
    });
  }
}

/**
 * The formatter is created for each call, so it follows the current language: 1234 becomes "1,234"
 * in English and "1.234" in German.
 */
function formatNumber(value: number): string {
  return new Intl.NumberFormat(currentLanguage()).format(value);
}

/**
 * The value elements belong to the caller, which keeps them and changes their text later. Thus the
 * list is built once and never again.
 */
function makeMetrics(
  className: string,
  ...entries: readonly (readonly [label: string, value: HTMLElement])[]
): HTMLElement {
  // Trimming removes the space that an empty class name would leave at the end.
  const list = makeElement("dl", `app-status-metrics ${className}`.trim());
  for (const [label, value] of entries) {
    const entry = makeElement("div");
    entry.append(makeElement("dt", "", lang(label)), value);
    list.append(entry);
  }
  return list;
}
