/** Errors with codes, and calls whose errors must not stop others */
export { callGuarded } from "./call-guarded.ts";
export { debugLog } from "./debug-log.ts";
export {
  abortError,
  canceledRequestError,
  codeOf,
  MAINTENANCE,
  REQUEST_CANCELED,
  readAnswer,
} from "./request-errors.ts";
export {
  isQuotaException,
  StorageAreaError,
  type StorageFailureDetails,
  type StorageOperation,
  validStorageFailure,
} from "./storage-failure.ts";
