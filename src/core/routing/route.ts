/** A screen of the page, as the router uses it. Pages with their own screens have their own list. */
export interface Route {
  /** Matched against the path with its query but without its fragment. Case-sensitive. */
  path: RegExp;
  /** The folder in `src/pages/` that contains the screen's files */
  controller: string;
  /** The function that the screen's script exports. Called with the route's parameters and path segments. */
  action?: string;
  /** File names without extension. Omitted ones aren't loaded. */
  html?: string;
  css?: string;
  js?: string;
  /** Tried before the route itself, if its own `path` matches. */
  routes?: Route[];
  /** Shows the markup untranslated, and runs the script without waiting for the language. */
  deferLanguage?: boolean;
}

/** The path's segments in pairs: /w/ab12 results in {w: "ab12"}. */
export type RouteParams = Record<string, string | undefined>;

/** The function that a screen's script exports under its route's `action` */
export type RouteAction = (routeParams: RouteParams, routeMatches: readonly string[]) => unknown;
