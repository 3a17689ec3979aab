/**
 * The account view in which an operation on documents has started. After each await, check that it is still the same.
 */
import { canceledRequestError } from "../../core/errors/index.ts";
import { createReadGuard } from "../../server/requests/index.ts";
import { account, isPublicPage } from "../../server/state/index.ts";

/** Captured once per operation or open document */
export interface DocumentContext {
  readonly hash: string;
  /** The reader: in a public collection the hash of the visitor's own account, or "" if there is none */
  readonly viewer: string;
  /** The endpoint of the account or the collection */
  readonly url: string;
  /** The generation of the account's key, or 0 */
  readonly epoch: number;
  /** Whether it was captured on the page of a public collection */
  readonly isVisitor: boolean;
  /** Whether account, viewer and screen are still the same */
  readonly sameView: boolean;
  /** Whether the view and the key are still the same */
  readonly current: boolean;
}

function currentViewer(): string {
  return isPublicPage() ? (account.user?.hash ?? "") : account.hash;
}

function currentEpoch(): number {
  return Number(account.ete_index) || 0;
}

/** The view that the page currently shows */
export function captureDocumentContext(): DocumentContext {
  const guard = createReadGuard();
  const [hash, url, viewer, epoch, isVisitor] = [
    account.hash,
    account.url(),
    currentViewer(),
    currentEpoch(),
    isPublicPage(),
  ];
  return {
    ...{ hash, url, viewer, epoch, isVisitor },
    get sameView() {
      return guard.isCurrent() && account.hash === hash && account.url() === url && currentViewer() === viewer;
    },
    get current() {
      return this.sameView && currentEpoch() === epoch;
    },
  };
}

/** Throws if the view has changed. */
export function assertDocumentContext(context: DocumentContext): void {
  if (!context.current) throw canceledRequestError("The account view of a document has changed.");
}
