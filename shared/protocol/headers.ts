/** The names of the protocol's own headers, as pages send them and the account server answers them. */
export const HEADERS = {
  tokenMap: "X-Dovenix-Token-Map",
  appVersion: "X-Dovenix-App-Version",
  /** Says that the page can protect a session token; without it the server keeps the session in a cookie. */
  nativeSession: "X-Dovenix-Native-Session",
  /** The session token, in requests and in answers that renew it. */
  session: "X-Dovenix-Session",
  /** In an answer "1" asks for a repeat; in a request it counts the repeats. */
  sessionRetry: "X-Dovenix-Session-Retry",
} as const;
