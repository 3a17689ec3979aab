/**
 * Lets one page at a time play. The first that claims media keeps it until it lets go or its document ends; all others are
 * told that they must not, and what plays there.
 */
import type { WebContents } from "electron";
import type { MediaOwnershipState, MediaSource } from "../../shared/desktop/index.ts";
import { tellPage } from "../pages/index.ts";
import { onDocumentEnd } from "./follow-page.ts";

const LONGEST_SCOPE = 2048;

/** An account's or collection's address, as a page sends it; nothing when it can't be one. */
export function readScope(sent: unknown): string | undefined {
  return typeof sent === "string" && sent.length <= LONGEST_SCOPE ? sent : undefined;
}

/** What a page says that is played; nothing when it makes no sense. */
export function readSource(sent: unknown): MediaSource | undefined {
  const { scope, stackId } = (sent ?? {}) as Record<string, unknown>;
  const known = readScope(scope);
  const id = String(stackId);
  return known !== undefined && /^\d{1,32}$/.test(id) ? { scope: known, stackId: id } : undefined;
}

export interface MediaOwner {
  /** Follows a page that may play. */
  attach(page: WebContents): void;
  /** Whether another page plays, so that this one must not. */
  blocked(page: WebContents): boolean;
  /** Whether this page plays. */
  owns(page: WebContents): boolean;
  /** Gives media to the page, unless another one has it; answers whether the page has it now. */
  claim(page: WebContents, scope: string): boolean;
  release(page: WebContents): void;
  /** The page that plays, and the account for which it does. */
  readonly current: { page: WebContents; scope: string } | undefined;
  /** Only the owner says what plays. */
  setSource(page: WebContents, source: MediaSource | null): void;
  /** What a page is told about the others. */
  read(page: WebContents): MediaOwnershipState;
}

/** `changed` is called when a page has begun to play, or `released` media. */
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
    tellPage(page, "onMediaPlayerBlocked", blocked, source);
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
