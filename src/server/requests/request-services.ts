/** What requests need from the page. The page entry provides it once, before the first request. */
import type { ClientErrorReport } from "../../core/error-reports/index.ts";
import type { NoticeCategory } from "../../core/notices/index.ts";
import type { RequestParams } from "./request-params.ts";

export interface RequestServices {
  /** Returns the server address of an application path, by default of the current one. */
  absoluteUrlForPath(path?: string): string;
  /** Translates a text with markers into the current language. */
  lang(marker: string): string;
  /** Shows the failure notice, if its filter doesn't suppress it. */
  hard_message(text: string, options: { priority: string; category?: NoticeCategory; error?: unknown }): unknown;
  /** Shows the failure notice in any case. */
  showHardMessage(text: string): unknown;
  /** Prevents the filtered notice from showing this error. */
  markErrorHandled(error: unknown): unknown;
  /** Reports an error to the developers. Never rejects. */
  reportClientError(details: ClientErrorReport): Promise<boolean>;
  /** Called first for every request. Binds it to the open account once the request runner has installed it. */
  prepareBookmarkRequest?(params: RequestParams, options?: { prepared: boolean }): void;
  /** Ends the page's loading state. */
  markPageReady?(): void;
  /** Returns what to report to the developers if an encrypted field was refused for its size, or null. */
  describeCapacityFailure?(answer: unknown, procedure: string): ClientErrorReport | null;
  /** Closes the account with this hash, which no longer exists. */
  leaveDeletedAccount?(accountHash: string): void;
  /** Whether an answer says that its failure is handled elsewhere, so that no general notice is shown */
  answerHasFlag?(answer: unknown): boolean;
}

let installed: RequestServices | undefined;

/** Sets the page's services. The object isn't copied, so members can be added later. */
export function installRequestServices(services: RequestServices): void {
  installed = services;
}

/** Returns the page's services. */
export function requestServices(): RequestServices {
  if (!installed) throw new Error("The page entry has to call installRequestServices before the first request.");
  return installed;
}

/** Reports an error that must not stop its caller, to the console and to the developers. */
export function reportFailure(message: string, error: unknown): void {
  console.error(message, error);
  void requestServices().reportClientError({ kind: "caught_error", error });
}
