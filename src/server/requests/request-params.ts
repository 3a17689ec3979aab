/** The options of one call to the server: the argument of `request`, the only way from a page to the server. */
import type { NoticeCategory } from "../../core/notices/index.ts";
import type { AccountSaveGuard } from "./request-guard.ts";

/** A field that is null or undefined isn't sent. */
export type PostValue = string | number | boolean | null | undefined;
/** An operation is called when the request is sent, so that a queued request takes the value of that moment. */
export type PostFields = Record<string, PostValue | (() => PostValue)>;

export interface RequestParams<Answer = unknown> {
  /** Empty or absent: the server address of the current path. */
  url?: string;
  post?: PostFields;
  /** Wins over `post`. */
  formData?: FormData;
  /** Queue key: requests with the same key go out one at a time, in the order of their calls. */
  sync?: string;
  signal?: AbortSignal;
  accountSave?: AccountSaveGuard;
  /** Awaited just before sending. What it changes in `post` counts for a repeat only. */
  preRequest?(params: RequestParams<Answer>): unknown;
  /** `preRequest` awaits the guard's `beforeSend` itself. */
  preRequestChecksGuard?: boolean;
  /** For an answer with an OK status. It may return a `RetryMarker`, and so may `failure`. */
  success?(answer: Answer, guard?: AccountSaveGuard): unknown;
  /** For an error status, and with null in place of the answer when there was none that could be read. */
  failure?(answer: unknown, status: number, error?: unknown): unknown;
  /** Runs once at the end of every request that was not dropped. */
  response?(answer: Answer | null, params: RequestParams<Answer>, status: number): unknown;
  /** Runs in place of the others when the request is dropped. */
  onDiscard?(): unknown;
  /** The category of the notice that a network failure shows; none without it. */
  failureCategory?: NoticeCategory;
  /** What it saves lies on the device as well, and a later start sends it again: the page needn't wait for its end. */
  isKept?: boolean;
  /** The callbacks check the guard themselves, so they run even when it is no longer current. */
  bookmarkCallbacksGuarded?: boolean;
  /** Call `failure` when the server is in maintenance, in place of ending silently. Saves do so unless this is false. */
  settleOnMaintenance?: boolean;
  /** Read the answer as JSON; otherwise as text. */
  json?: boolean;
  /** Reads an answer's text in place of `request`, for whoever has a use for its beginning. */
  readText?(response: Response): Promise<string>;
  /** The content type to send; false sends none, so that a multipart body names its own. */
  encoding?: string | false;
  /** The charset named with the usual content type; "UTF-8" when absent. */
  charset?: string;
  /** Send cookies to another origin too. */
  cross?: boolean;
  cache?: RequestCache;
  accept?: string;
  /** Set by `request`: this send repeats one that met a change of the session's keys. */
  sessionRotationRetry?: boolean;
  /** Set by `request`: how many such repeats there were. */
  sessionConversionRetryAttempt?: number;
}

/** What `irequest` and `arequest` take. They read answers as JSON unless `json` is false. */
export interface AccountRequestParams<Answer = unknown> extends RequestParams<Answer> {
  /** `arequest` waits this many milliseconds, and a later request with the same `sync` key takes this one's place. */
  stagger?: number;
  /** `arequest` sends even while the account is being left. */
  force?: boolean;
}
