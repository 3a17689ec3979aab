/** Sends requests to the account server: queues, repeats, refusals, sessions, and leaving the page meanwhile */
export { isRefused } from "./account-request.ts";
export {
  applyAnswerEvents,
  type CallAnswer,
  type CallOptions,
  callProcedure,
  ProcedureError,
  WriteRefused,
} from "./call.ts";
export { callNow } from "./call-now.ts";
export { fileUpload } from "./file-upload.ts";
export { guardedFetch } from "./guarded-fetch.ts";
export { mayLeave, watchPageEnd } from "./leaving.ts";
export { postToAddress } from "./post-to-address.ts";
export { installServerMembers } from "./q-members.ts";
export { request } from "./request.ts";
export {
  AccountSaveGuard,
  bumpRequestGeneration,
  createAccountSaveGuard,
  createReadGuard,
  invalidateAccountRequests,
} from "./request-guard.ts";
export type { PostFields } from "./request-params.ts";
export { installRequestRunner, isOffline } from "./request-runner.ts";
export { installRequestServices, requestServices } from "./request-services.ts";
export { isRefreshRequired, reloadForRefresh, reloadWhenOutdated } from "./server-demands.ts";
export { SessionStore } from "./session-token.ts";
