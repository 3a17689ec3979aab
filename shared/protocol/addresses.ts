/** Addresses and ports that are shared by pages, the main process, the account server and the scripts. */

/** The private scheme under which the desktop application serves its pages */
export const APP_SCHEME = "dovenix-desktop";
export const APP_ORIGIN = `${APP_SCHEME}://app`;
/** Replaces the private scheme when the application runs in a plain Chromium, which can't open it */
export const APP_STAND_IN_ORIGIN = `https://app.${APP_SCHEME}.localhost`;

/** The port of the account server of development builds, which runs on this machine */
export const LOCAL_SERVER_PORT = 4790;
export const LOCAL_SERVER_ADDRESS = `http://127.0.0.1:${LOCAL_SERVER_PORT}`;

/** The website of Dovenix, which contains the legal information */
export const WEBSITE_ADDRESS = "https://www.dovenix.example";
