/** The account view in which an operation on documents began. Whatever comes after a wait counts only while it is the same. */
import { canceledRequestError } from "../../core/errors/index.ts";
import { createReadGuard } from "../../server/requests/index.ts";
import { account, isPublicPage } from "../../server/state/index.ts";

/** Taken once for an operation, or for an open document. */
export interface DocumentContext {
  readonly hash: string;
  /** Who reads: in a public collection the hash of the visitor's own account, "" for a stranger. */
  readonly viewer: string;
  /** The endpoint of the account or the collection. */
  readonly url: string;
  /** The generation of the account's key, 0 for none. */
  readonly epoch: number;
  /** Taken on the page of a public collection. */
  readonly isVisitor: boolean;
  /** Still the same account, viewer and screen. */
  readonly sameView: boolean;
  /** The same view, with the same key. */
  readonly current: boolean;
}

function viewerNow(): string {
  return isPublicPage() ? (account.user?.hash ?? "") : account.hash;
}

function epochNow(): number {
  return Number(account.ete_index) || 0;
}

/** The view that the page shows now. */
export function captureDocumentContext(): DocumentContext {
  const guard = createReadGuard();
  const [hash, url, viewer, epoch, isVisitor] = [account.hash, account.url(), viewerNow(), epochNow(), isPublicPage()];
  return {
    ...{ hash, url, viewer, epoch, isVisitor },
    get sameView() {
      return guard.isCurrent() && account.hash === hash && account.url() === url && viewerNow() === viewer;
    },
    get current() {
      return this.sameView && epochNow() === epoch;
    },
  };
}

/** Throws once the view has changed. */
export function assertDocumentContext(context: DocumentContext): void {
  if (!context.current) throw canceledRequestError("The account view of a document has changed.");
}
