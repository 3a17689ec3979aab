/** What requests need of the page around them. The page entry hands it over once, before its first request. */

import type { ClientErrorReport } from "../../core/error-reports/index.ts";
import type { NoticeCategory } from "../../core/notices/index.ts";
import type { RequestParams } from "./request-params.ts";

export interface RequestServices {
  /** The server address of an application path; of the current one without an argument. */
  absoluteUrlForPath(path?: string): string;
  /** The current language's text of a translation marker. */
  lang(marker: string): string;
  /** The failure notice, which shows only what its filter lets through. */
  hard_message(text: string, options: { priority: string; category?: NoticeCategory; error?: unknown }): unknown;
  /** The failure notice that always shows. */
  showHardMessage(text: string): unknown;
  /** Keeps the filtered notice from showing this error. */
  markErrorHandled(error: unknown): unknown;
  /** Reports an error to the makers; never rejects. */
  reportClientError(details: ClientErrorReport): Promise<boolean>;
  /** Runs first for every request; binds it to the open account once the request runner has installed it. */
  prepareBookmarkRequest?(params: RequestParams, options?: { prepared: boolean }): void;
  /** Ends the page's loading state. */
  markPageReady?(): void;
  /** What to report to the makers when an encrypted field was refused for its size, or null. */
  describeCapacityFailure?(answer: unknown, procedure: string): ClientErrorReport | null;
  /** Leaves the account with this hash: it doesn't exist any more. */
  leaveDeletedAccount?(accountHash: string): void;
  /** Whether an answer says that its failure is handled elsewhere, so that no general notice belongs to it. */
  answerHasFlag?(answer: unknown): boolean;
}

let installed: RequestServices | undefined;

/** Hands over the page's services. The record is kept, not copied: members that are set on it later count. */
export function installRequestServices(services: RequestServices): void {
  installed = services;
}

/** The page's services. */
export function requestServices(): RequestServices {
  if (!installed) throw new Error("The page entry has to call installRequestServices before the first request.");
  return installed;
}

/** Tells of an error that must not stop its caller: on the console and to the makers. */
export function reportFailure(message: string, error: unknown): void {
  console.error(message, error);
  void requestServices().reportClientError({ kind: "caught_error", error });
}
