/** The session of the pages: its request rules, permissions and stored data. All windows use the default one. */
import type { Chromium } from "./chromium.ts";
import { RuntimeEmitter } from "./events.ts";
import { protocol, toStandIn } from "./scheme.ts";
import type { WebContents } from "./web-contents.ts";
import { WebRequest } from "./web-request.ts";

type CheckHandler = (contents: WebContents | null, permission: string, origin: string, details: object) => boolean;
type RequestHandler = (
  contents: WebContents,
  permission: string,
  callback: (granted: boolean) => void,
  details: object,
) => void;
type DisplayMediaHandler = (request: object, callback: (streams: { video?: unknown; audio?: unknown }) => void) => void;

/** Electron's names of permissions → the names in web pages */
const PERMISSIONS = {
  "clipboard-read": "clipboard-read",
  "clipboard-sanitized-write": "clipboard-write",
  geolocation: "geolocation",
  media: "microphone",
  midi: "midi",
  notifications: "notifications",
};

export class Session extends RuntimeEmitter {
  readonly webRequest = new WebRequest();
  readonly protocol = protocol;
  #check: CheckHandler | null = null;
  #request: RequestHandler | null = null;
  #displayMedia: DisplayMediaHandler | null = null;
  #chromium: Chromium | undefined;

  constructor() {
    super("a session", ["will-download"]);
  }

  /** Sets the Chromium process when it has started. Only the default session has one. */
  connect(chromium: Chromium): void {
    this.#chromium = chromium;
  }

  setPermissionCheckHandler(handler: CheckHandler | null): void {
    this.#check = handler;
  }

  setPermissionRequestHandler(handler: RequestHandler | null): void {
    this.#request = handler;
  }

  setDisplayMediaRequestHandler(handler: DisplayMediaHandler | null): void {
    this.#displayMedia = handler;
  }

  /** Has no effect, because Chromium writes the storage of pages when it is closed. */
  flushStorageData(): void {}

  /**
   * Chromium stores permissions per origin and doesn't ask while a page is running. So the handlers are called for each
   * permission when a page of an origin is opened.
   */
  async applyPermissions(contents: WebContents, origin: string): Promise<void> {
    // Files have no origin for which Chromium could store permissions.
    if (origin === "null" || (!this.#check && !this.#request)) return;
    for (const [permission, name] of Object.entries(PERMISSIONS)) {
      const granted = this.#check
        ? this.#check(contents, permission, origin, { requestingUrl: origin, isMainFrame: true })
        : await this.askPermission(contents, permission, origin);
      await this.#chromium?.session.send("Browser.setPermission", {
        permission: { name },
        setting: granted ? "granted" : "denied",
        origin: toStandIn(origin),
      });
    }
  }

  /** Returns the request handler's answer to a page that requests a permission. */
  askPermission(contents: WebContents, permission: string, origin: string): Promise<boolean> {
    const handler = this.#request;
    if (!handler) return Promise.resolve(true);
    return new Promise((resolve) =>
      handler(contents, permission, resolve, { requestingUrl: origin, isMainFrame: true }),
    );
  }

  /** Whether the request handler lets a page capture its own sound. It has to answer synchronously. */
  allowsSoundCapture(contents: WebContents): boolean {
    let isGranted = this.#request === null;
    const answer = (granted: boolean) => {
      isGranted = granted;
    };
    const details = { requestingUrl: contents.mainFrame.url, isMainFrame: true, mediaTypes: ["audio"] };
    this.#request?.(contents, "display-capture", answer, details);
    return isGranted;
  }

  /** Asks whether a page may capture the display. Returns the reason why it can't. */
  refuseDisplayMedia(contents: WebContents): string {
    let granted = false;
    this.#displayMedia?.({ frame: contents.mainFrame, securityOrigin: contents.mainFrame.origin }, (streams) => {
      granted = Boolean(streams.video || streams.audio);
    });
    return granted ? "The Chromium runtime captures no display." : "Permission denied";
  }
}

const partitions = new Map<string, Session>();

export const session = {
  defaultSession: new Session(),
  fromPartition(partition: string): Session {
    if (!partition) return session.defaultSession;
    const known = partitions.get(partition) ?? new Session();
    partitions.set(partition, known);
    return known;
  },
};
