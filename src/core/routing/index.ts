/** Showing the screen that belongs to the address */
export { insertStyles } from "./insert-styles.ts";
export { isFramed } from "./is-framed.ts";
export { markPageReady } from "./page-ready.ts";
export { reloadPage } from "./reload-page.ts";
export type { Route, RouteAction, RouteParams } from "./route.ts";
export { absoluteUrlForPath, currentPath, forward, go, routeInPlace, setInAppPath, startRouting } from "./router.ts";
export type { PageFileMap, ScreenFiles } from "./screen-files.ts";
