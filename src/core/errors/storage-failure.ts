/** Details of a failed storage access: written by the storage areas, read by the error reports. */

const BACKENDS = ["localStorage", "sessionStorage", "indexedDB"] as const;
const OPERATIONS = ["get", "set", "remove"] as const;
const REASONS = ["denied", "quota", "unexpected"] as const;

const DENIED = "SecurityError";
/** The name of an exhausted quota differs between browsers. */
const QUOTA: readonly string[] = ["QuotaExceededError", "NS_ERROR_DOM_QUOTA_REACHED"];
/** Only these names are passed on. Any other could contain private data. */
const EXCEPTIONS: readonly string[] = [
  DENIED,
  ...QUOTA,
  "TypeError",
  "InvalidStateError",
  "NotFoundError",
  "UnknownError",
  "Error",
];

export type StorageOperation = (typeof OPERATIONS)[number];

export interface StorageFailureDetails {
  backend: (typeof BACKENDS)[number];
  operation: StorageOperation;
  reason: (typeof REASONS)[number];
  /** The name of the underlying exception, or "unknown" */
  exception: string;
}

/** A failed storage operation, with the underlying exception as its cause */
export class StorageAreaError extends Error {
  override readonly name = "StorageAreaError";
  readonly storageFailure: StorageFailureDetails;

  constructor(backend: StorageFailureDetails["backend"], operation: StorageOperation, cause: unknown) {
    const exception = exceptionName(cause);
    const reason = isQuotaException(exception) ? "quota" : exception === DENIED ? "denied" : "unexpected";
    super(`Storage operation "${operation}" of ${backend} failed: ${reason}.`, { cause });
    this.storageFailure = { backend, operation, reason, exception: knownException(exception) };
  }
}

/** An error's `storageFailure` if it is valid */
export function validStorageFailure(details: unknown): StorageFailureDetails | undefined {
  if (!(details instanceof Object)) return undefined;
  const { backend, exception, operation, reason } = details as StorageFailureDetails;
  if (!BACKENDS.includes(backend) || !OPERATIONS.includes(operation) || !REASONS.includes(reason)) return undefined;
  return { backend, operation, reason, exception: knownException(exception) };
}

/** Whether an exception of this name means that a storage is full */
export function isQuotaException(name: string): boolean {
  return QUOTA.includes(name);
}

function exceptionName(error: unknown): string {
  return error instanceof Error ? error.name : "";
}

function knownException(name: string): string {
  return EXCEPTIONS.includes(name) ? name : "unknown";
}
