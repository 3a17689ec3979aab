/** One screen of a page document, as the router reads it. Pages with screens of their own pass their own list. */
export interface Route {
  /** Tested against the path with its query and without its fragment; letter case counts. */
  path: RegExp;
  /** The folder below `src/pages/` that holds the screen's files. */
  controller: string;
  /** The function that the screen's script exports; called with the route's parameters and path segments. */
  action?: string;
  /** File names without their kind's suffix. A missing one is not loaded. */
  html?: string;
  css?: string;
  js?: string;
  /** Tried before the route itself, once its own `path` has matched. */
  routes?: Route[];
  /** Shows the markup untranslated and at once, and starts the script without waiting for the language. */
  deferLanguage?: boolean;
}

/** The path's segments in pairs: /w/ab12 gives {w: "ab12"}. */
export type RouteParams = Record<string, string | undefined>;

/** What a screen's script exports under its route's `action`. */
export type RouteAction = (routeParams: RouteParams, routeMatches: readonly string[]) => unknown;
