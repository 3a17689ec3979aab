/** Addresses that pages, the main process, the account server and the scripts must agree on. */

/** The private scheme under which the desktop application serves its pages. */
export const APP_SCHEME = "dovenix-desktop";
export const APP_ORIGIN = `${APP_SCHEME}://app`;
/** Takes the private scheme's place where the application runs on a plain Chromium, which opens no such scheme. */
export const APP_STAND_IN_ORIGIN = `https://app.${APP_SCHEME}.localhost`;

/** The account server of development builds; it runs on this machine. */
export const LOCAL_SERVER_PORT = 4790;
export const LOCAL_SERVER_ADDRESS = `http://127.0.0.1:${LOCAL_SERVER_PORT}`;

/** The makers' own web site, with what the law and the curious ask for. */
export const MAKER_ADDRESS = "https://www.dovenix.example";
