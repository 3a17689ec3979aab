/** The options of a request to the server: the argument of `request`, through which pages send all their requests. */
import type { NoticeCategory } from "../../core/notices/index.ts";
import type { AccountSaveGuard } from "./request-guard.ts";

/** Fields that are null or undefined aren't sent. */
export type PostValue = string | number | boolean | null | undefined;
/** Functions are called when the request is sent, so that a queued request sends the value of that moment. */
export type PostFields = Record<string, PostValue | (() => PostValue)>;

export interface RequestParams<Answer = unknown> {
  /** The server address of the current path by default */
  url?: string;
  post?: PostFields;
  /** Used instead of `post` */
  formData?: FormData;
  /** The name of a queue. Requests with the same name are sent one at a time, in the order of their calls. */
  sync?: string;
  signal?: AbortSignal;
  /** The maximum time to wait for an answer, in milliseconds. Two minutes by default. */
  patience?: number;
  accountSave?: AccountSaveGuard;
  /** Awaited just before sending. Its changes to `post` only affect repetitions of the request. */
  preRequest?(params: RequestParams<Answer>): unknown;
  /** `preRequest` awaits the guard's `beforeSend` itself */
  preRequestChecksGuard?: boolean;
  /** Called for answers with an OK status. Like `failure`, it may return a `RetryMarker`. */
  success?(answer: Answer, guard?: AccountSaveGuard): unknown;
  /** Called for an error status. The answer is null if there was none that could be read. */
  failure?(answer: unknown, status: number, error?: unknown): unknown;
  /** Called once at the end of every request that was not dropped */
  response?(answer: Answer | null, params: RequestParams<Answer>, status: number): unknown;
  /** Called instead of the others if the request is dropped */
  onDiscard?(): unknown;
  /** The category of the notice that is shown when the network fails. Without it, there is no notice. */
  failureCategory?: NoticeCategory;
  /**
   * The change is also stored on the device and sent again after the next start, so the page doesn't have to wait for
   * it.
   */
  isKept?: boolean;
  /** The callbacks check the guard themselves, so they are called even if it is no longer current. */
  bookmarkCallbacksGuarded?: boolean;
  /** Call `failure` if the server is under maintenance, instead of ending silently. True by default for saves. */
  settleOnMaintenance?: boolean;
  /** Parse the answer as JSON instead of returning its text */
  json?: boolean;
  /** Reads the text of an answer instead of `request`, for callers that use its beginning */
  readText?(response: Response): Promise<string>;
  /** The content type to send. False sends none, so that the browser sets the one of a multipart form. */
  encoding?: string | false;
  /** The charset in the default content type, "UTF-8" by default */
  charset?: string;
  /** Also send cookies to other origins */
  cross?: boolean;
  cache?: RequestCache;
  accept?: string;
  /** Set by `request`: this repeats a request that arrived while the session's keys were being changed */
  sessionRotationRetry?: boolean;
  /** Set by `request`: the number of such repetitions */
  sessionConversionRetryAttempt?: number;
}

/** The options of `irequest` and `arequest`, which parse answers as JSON unless `json` is false */
export interface AccountRequestParams<Answer = unknown> extends RequestParams<Answer> {
  /**
   * `arequest` waits this many milliseconds. A later request with the same `sync` key replaces this one in the
   * meantime.
   */
  stagger?: number;
  /** `arequest` sends the request even while the account is being closed */
  force?: boolean;
}
