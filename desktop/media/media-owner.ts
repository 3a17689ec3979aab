/**
 * Lets only one page play at a time. The first page that claims media keeps it until it releases it or its document
 * ends. All other pages are told that they are blocked, and what is playing.
 */
import type { WebContents } from "electron";
import type { MediaOwnershipState, MediaSource } from "../../shared/desktop/index.ts";
import { sendToPage } from "../pages/index.ts";
import { onDocumentEnd } from "./follow-page.ts";

const MAX_SCOPE_LENGTH = 2048;

/** Returns the address of an account or collection that a page has sent, or undefined if it is invalid. */
export function readScope(sent: unknown): string | undefined {
  return typeof sent === "string" && sent.length <= MAX_SCOPE_LENGTH ? sent : undefined;
}

/** Returns what is playing according to a page, or undefined if it is invalid. */
export function readSource(sent: unknown): MediaSource | undefined {
  const { scope, stackId } = (sent ?? {}) as Record<string, unknown>;
  const known = readScope(scope);
  const id = String(stackId);
  return known !== undefined && /^\d{1,32}$/.test(id) ? { scope: known, stackId: id } : undefined;
}

export interface MediaOwner {
  /** Starts to track a page that may play. */
  attach(page: WebContents): void;
  /** Whether another page is playing, so that this one must not */
  blocked(page: WebContents): boolean;
  /** Whether this page is playing */
  owns(page: WebContents): boolean;
  /** Lets the page play media unless another page already does. Returns whether it may play. */
  claim(page: WebContents, scope: string): boolean;
  release(page: WebContents): void;
  /** The page that is playing, and the account or collection from which it plays */
  readonly current: { page: WebContents; scope: string } | undefined;
  /** Only accepted from the page that is playing. */
  setSource(page: WebContents, source: MediaSource | null): void;
  /** Returns what a page is told about the others. */
  read(page: WebContents): MediaOwnershipState;
}

/** `changed` is called when a page has claimed media, or with the page that has `released` it. */
export function createMediaOwner(changed: (released?: WebContents) => void): MediaOwner {
  const pages = new Set<WebContents>();
  let current: { page: WebContents; scope: string } | undefined;
  let source: MediaSource | null = null;

  const read = (page: WebContents): MediaOwnershipState => {
    const blocked = current !== undefined && current.page !== page;
    return { blocked, source: blocked ? source : null };
  };
  const tell = (page: WebContents) => {
    const { blocked, source } = read(page);
    sendToPage(page, "onMediaPlayerBlocked", blocked, source);
  };
  const publish = () => pages.forEach(tell);

  const owner: MediaOwner = {
    attach(page) {
      pages.add(page);
      page.on("did-finish-load", () => tell(page));
      onDocumentEnd(page, () => owner.release(page));
      page.once("destroyed", () => pages.delete(page));
    },
    blocked: (page) => read(page).blocked,
    owns: (page) => current?.page === page,
    claim(page, scope) {
      if (owner.blocked(page)) {
        tell(page);
        return false;
      }
      const isNew = current === undefined;
      current = { page, scope };
      if (isNew) {
        publish();
        changed();
      }
      return true;
    },
    release(page) {
      if (current?.page !== page) return;
      current = undefined;
      source = null;
      publish();
      changed(page);
    },
    get current() {
      return current;
    },
    setSource(page, next) {
      if (current?.page !== page || JSON.stringify(next) === JSON.stringify(source)) return;
      source = next;
      publish();
    },
    read,
  };
  return owner;
}
