/** The options of one call to the server: the argument of `request`, the only way from a page to the server. */

export type PostValue = string | number | boolean | null | undefined;
/** An operation is called when the request is sent, so that a queued request takes the value of that moment. */
export type PostFields = Record<string, PostValue | (() => PostValue)>;

/** Binds a request to the account and the view that started it. */
export interface AccountSaveGuard {
  isCurrent(): boolean;
  finish(): void;
  /** Throws the canceled-request error when the account takes no more requests. */
  requireAllowed(): void;
  beforeSend(): Promise<void>;
}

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
  preRequest?(params: RequestParams<Answer>): Promise<unknown>;
  success?(answer: Answer, guard?: AccountSaveGuard): unknown;
  failure?(answer: unknown, status: number, error?: unknown): unknown;
  /** Runs once at the end of every request that was not dropped. */
  response?(answer: Answer | null, params: RequestParams<Answer>, status: number): unknown;
  /** Runs in place of the others when the request is dropped. */
  onDiscard?(): unknown;
  /** The category of the notice that a network failure shows; none without it. */
  failureCategory?: string;
  bookmarkCallbacksGuarded?: boolean;
  settleOnMaintenance?: boolean;
  /** Read the answer as JSON; otherwise as text. */
  json?: boolean;
  /** The content type to send; false sends none. */
  encoding?: string | false;
  cross?: boolean;
  cache?: RequestCache;
  accept?: string;
  sessionRotationRetry?: boolean;
  sessionConversionRetryAttempt?: number;
}
