/**
 * Replaces the content of the page body when the user moves between screens: finds the route for the path, removes the
 * old screen, loads the files of the new one and calls its action. The page's entry script starts it once. After that,
 * links, `forward`, `routeInPlace` and steps in the browser's history change the screen.
 */
import { accountEndpoint, pageOrigin, serverAddress } from "../addresses/index.ts";
import { bindPageControls } from "../focus/index.ts";
import { hard_message } from "../notices/index.ts";
import { q } from "../q/index.ts";
import { lang, languageReady, translateHtml } from "../texts/index.ts";
import { insertStyles } from "./insert-styles.ts";
import type { Route, RouteParams } from "./route.ts";
import type { PageFileMap, ScreenFiles } from "./screen-files.ts";

/** "memory" never changes the page's address or history. */
export type RouterMode = "browser" | "memory";

/** One visit of a screen. It is current until the next one begins. */
interface ScreenLoad {
  route: Route;
  number: number;
  generation: number;
  /** Style elements in the page that don't belong to this screen's files */
  otherStyles: Set<Element>;
}

/** Stays in the page when the screen changes, like styles that a module inserts once for the whole page. */
const PERMANENT = "#essentials, style[imported-css]";
const ADDRESS = /^[a-z][a-z0-9+.-]*:\/\//i;

let mode: RouterMode = "browser";
let routes: readonly Route[] = [];
let files: ScreenFiles;
/** The absolute address of the last routed path */
let inAppAddress = `${pageOrigin}/`;

/** The segments of the last routed path, in pairs and as a list. Both are live bindings. */
export let routeParams: RouteParams = {};
export let routeMatches: readonly string[] = [];

let visitCounter = -1;
let loadedRouteNumber: number | undefined;
let loadedPath: string | undefined;
let loadGeneration = 0;
/** The style elements of the screens shown so far, by style file */
const styleCache = new Map<string, HTMLStyleElement[]>();

/** Sets where the path is stored. Call this before `startRouting`. */
export function go(newMode: RouterMode): void {
  mode = newMode;
}

/** Sets the router's own address without routing it. */
export function setInAppPath(path: string): void {
  inAppAddress = absoluteAddress(path);
}

/** The current path as an absolute address */
export function currentPath(): string {
  return mode === "memory" ? inAppAddress : location.href;
}

/** Shows the screen for the current path, and then follows links and steps in the history. */
export function startRouting(pageRoutes: readonly Route[], screenFiles: ScreenFiles): void {
  routes = pageRoutes;
  files = screenFiles;
  routeInPlace(currentPath());
  if (mode === "browser") window.addEventListener("popstate", () => routeInPlace(currentPath()));
  // Runs before the page's own handlers: a component that stops its clicks must not turn our links into full
  // navigations.
  document.body.addEventListener("click", routeLinkClick, true);
  document.body.addEventListener("auxclick", refuseEmptyTab, true);
}

/** Goes to a path, as a new step in the history. */
export function forward(path: string): void {
  if (!mayChange()) return;
  if (mode === "browser") history.pushState({ path }, "", absoluteAddress(path));
  routePath(path);
}

/** Shows the screen for a path without a step in the history. */
export function routeInPlace(path: string): void {
  if (mayChange()) routePath(path);
  else if (mode === "browser") history.replaceState({}, "", inAppAddress);
}

/** The server's address for a page path, by default for the current one */
export function absoluteUrlForPath(path: string = new URL(currentPath()).pathname): string {
  const isManager = routes.find((route) => route.path.test(path))?.controller === "index";
  if (isManager && !/\/[^/]+\/./.test(path)) return accountEndpoint + path;
  return serverAddress + (path === "" || path === "/" ? "/accounts" : path);
}

function absoluteAddress(path: string): string {
  if (ADDRESS.test(path)) return path;
  return pageOrigin + (path.startsWith("/") ? path : `/${path}`);
}

/** Listeners can cancel this event to prevent the change of screen. */
function mayChange(): boolean {
  return window.dispatchEvent(new Event("dovenix-before-route-change", { cancelable: true }));
}

function routePath(path: string): void {
  setInAppPath(path);
  const inPage = inAppAddress.replace(/^[^/]*\/\/[^/]*/, "").split("#")[0]!;
  const segments = inPage.split("/").slice(1);
  routeMatches = segments;
  routeParams = Object.fromEntries(
    segments.flatMap((segment, index) => (index % 2 ? [] : [[segment, segments[index + 1]]])),
  );
  visitCounter = -1;
  walkRoutes(routes, inPage);
}

/**
 * Loads the first route that matches, or its nested route that does. Every visited route gets a number, nested ones
 * too.
 */
function walkRoutes(list: readonly Route[], path: string): boolean {
  for (const route of list) {
    const number = ++visitCounter;
    if (!route.path.test(path)) continue;
    if (!route.routes || !walkRoutes(route.routes, path)) loadRoute(route, number, path);
    return true;
  }
  return false;
}

function loadRoute(route: Route, number: number, path: string): void {
  if (number === loadedRouteNumber && path === loadedPath) return;
  loadedRouteNumber = number;
  loadedPath = path;
  const load: ScreenLoad = { route, number, generation: ++loadGeneration, otherStyles: new Set(stylesInPage()) };
  for (const node of [...document.body.childNodes]) {
    if (!(node instanceof Element && node.matches(PERMANENT))) node.remove();
  }
  // Screens clean up when they receive this event. If one of them navigates again, this load is no longer current.
  q("body").withoutQueue().trigger("unload");
  if (isCurrent(load)) showScreen(load);
}

function isCurrent(load: ScreenLoad): boolean {
  return load.generation === loadGeneration;
}

/** Requests a screen's files in parallel. Failures are left unhandled, so that they are reported as uncaught errors. */
async function showScreen(load: ScreenLoad): Promise<void> {
  const { action, css, html, js } = load.route;
  const styles = css ? showStyles(load, css) : undefined;
  const [script] = await Promise.all([
    js ? loadPageFile(load, files.scripts, js) : undefined,
    html ? showMarkup(load, html, styles) : styles,
  ]);
  if (!isCurrent(load) || !script) return;
  // Large scripts have just been evaluated, so start the screen in a separate task.
  await scheduler.yield();
  if (!html) await languageReady();
  if (!isCurrent(load)) return;
  script[action!]!(routeParams, routeMatches);
  keepRouteStyles(load);
}

async function loadPageFile<Content>(load: ScreenLoad, ofKind: PageFileMap<Content>, name: string): Promise<Content> {
  try {
    return await ofKind.load(load.route.controller, name);
  } catch (error) {
    // The first page may fail before its language is known.
    await languageReady();
    if (isCurrent(load)) {
      if (error instanceof Object) Object.assign(error, { dovenixEssentialFile: true });
      const text = lang("[[Loading error. Reload the page. =bb13d5]]");
      hard_message(text, { priority: "P0", category: "page-load", error });
    }
    throw error;
  }
}

async function showStyles(load: ScreenLoad, name: string): Promise<void> {
  const kept = styleCache.get(styleKey(load.route));
  if (kept) {
    document.body.append(...kept);
    return;
  }
  const text = await loadPageFile(load, files.styles, name);
  // Too late for this screen. The module loader keeps the text for the next visit.
  if (!isCurrent(load)) return;
  insertStyles(text);
  keepRouteStyles(load);
}

/** Inserts the markup once the styles have been added, so that the screen is never visible without them. */
async function showMarkup(load: ScreenLoad, name: string, styles: Promise<void> | undefined): Promise<void> {
  const [html] = await Promise.all([loadPageFile(load, files.markup, name), styles]);
  if (!load.route.deferLanguage && isCurrent(load)) await languageReady();
  if (!isCurrent(load)) return;
  keepRouteStyles(load);
  document.body.insertAdjacentHTML("afterbegin", load.route.deferLanguage ? html : translateHtml(html));
  // Styles within the markup are inserted again each time.
  for (const style of stylesInPage()) load.otherStyles.add(style);
  bindPageControls();
}

function styleKey(route: Route): string {
  return `${route.controller}/${route.css}`;
}

function stylesInPage(): NodeListOf<HTMLStyleElement> {
  return document.body.querySelectorAll("style");
}

/** Remembers the styles of a screen's files, because modules insert theirs only the first time. */
function keepRouteStyles(load: ScreenLoad): void {
  if (!load.route.css) return;
  const key = styleKey(load.route);
  const kept = styleCache.get(key) ?? [];
  styleCache.set(key, kept);
  for (const style of stylesInPage()) {
    if (load.otherStyles.has(style) || style.matches(PERMANENT) || kept.includes(style)) continue;
    // A new id, so that the next styles aren't mistaken for these.
    if (style.id === "injected-css") style.id = `RouteStyle${load.number}`;
    kept.push(style);
  }
}

/**
 * A middle click opens links in a new tab. For links that act as buttons, that would open the whole application again.
 */
function refuseEmptyTab(event: MouseEvent): void {
  if (event.target instanceof Element && event.target.closest("a[href='#']")) event.preventDefault();
}

function routeLinkClick(event: MouseEvent): void {
  const anchor = event.target instanceof Element && event.target.closest("a");
  if (!anchor || anchor.classList.contains("norouter")) return;
  const address = anchor.getAttribute("href");
  if (!address || address === "#") {
    event.preventDefault();
    return;
  }
  const isOutside = /^(?:https?:\/\/|mailto:)/i.test(address);
  if (isOutside || anchor.getAttribute("target") === "_blank" || anchor.classList.contains("native-link")) return;
  event.preventDefault();
  forward(address);
}
