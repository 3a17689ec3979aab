/** The names of the protocol's own headers in requests and answers. */
export const HEADERS = {
  tokenMap: "X-Dovenix-Token-Map",
  appVersion: "X-Dovenix-App-Version",
  /** The page can store a session token safely. Without this header, the server uses a cookie. */
  nativeSession: "X-Dovenix-Native-Session",
  /** The session token, in requests and in answers that renew it */
  session: "X-Dovenix-Session",
  /** "1" in an answer asks to repeat the request. In a request, this is the number of repetitions. */
  sessionRetry: "X-Dovenix-Session-Retry",
} as const;
