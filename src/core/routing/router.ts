/**
 * Refills the page body as somebody moves between screens: takes the route of a path, removes the screen that was
 * there, loads the next one's files and calls its action. The page entry starts it once; afterwards screens change
 * through links, `forward`, `routeInPlace` and the steps of the browser's history.
 */

import { accountEndpoint, pageOrigin, serverAddress } from "../addresses/index.ts";
import { bindPageControls } from "../focus/index.ts";
import { hard_message } from "../notices/index.ts";
import { q } from "../q/index.ts";
import { lang, languageReady, translateHtml } from "../texts/index.ts";
import { insertStyles } from "./insert-styles.ts";
import type { Route, RouteParams } from "./route.ts";
import type { PageFileMap, ScreenFiles } from "./screen-files.ts";

/** "memory" keeps the path to the page and never touches its address or history. */
export type RouterMode = "browser" | "memory";

/** One showing of a screen. It is current until the next one begins. */
interface ScreenLoad {
  route: Route;
  number: number;
  generation: number;
  /** Style elements in the page that don't come with this screen's files. */
  otherStyles: Set<Element>;
}

/** Survives every change of screen, as do styles that a module inserts once for the whole page. */
const KEPT = "#essentials, style[imported-css]";
const ADDRESS = /^[a-z][a-z0-9+.-]*:\/\//i;

let mode: RouterMode = "browser";
let routes: readonly Route[] = [];
let files: ScreenFiles;
/** The absolute address of the path that was routed last. */
let inAppAddress = `${pageOrigin}/`;

/** The last routed path's segments in pairs and in a row; importers always see the latest. */
export let routeParams: RouteParams = {};
export let routeMatches: readonly string[] = [];

let visitCounter = -1;
let loadedRouteNumber: number | undefined;
let loadedPath: string | undefined;
let loadGeneration = 0;
/** The style elements of the screens that have been shown, by style file. */
const styleCache = new Map<string, HTMLStyleElement[]>();

/** Chooses where the path lives; called before `startRouting`. */
export function go(newMode: RouterMode): void {
  mode = newMode;
}

/** Makes a path the router's own address, without routing it. */
export function setInAppPath(path: string): void {
  inAppAddress = absoluteAddress(path);
}

/** The current path as an absolute address. */
export function currentPath(): string {
  return mode === "memory" ? inAppAddress : location.href;
}

/** Shows the current path's screen, and from then on follows links and the steps of the history. */
export function startRouting(pageRoutes: readonly Route[], screenFiles: ScreenFiles): void {
  routes = pageRoutes;
  files = screenFiles;
  routeInPlace(currentPath());
  if (mode === "browser") window.addEventListener("popstate", () => routeInPlace(currentPath()));
  // Before the page's own handlers: a component that stops its clicks must not turn our links into full navigations.
  document.body.addEventListener("click", routeLinkClick, true);
  document.body.addEventListener("auxclick", refuseEmptyTab, true);
}

/** Goes to a path, as a new step of the history. */
export function forward(path: string): void {
  if (!mayChange()) return;
  if (mode === "browser") history.pushState({ path }, "", absoluteAddress(path));
  routePath(path);
}

/** Shows a path's screen without a step of the history. */
export function routeInPlace(path: string): void {
  if (mayChange()) routePath(path);
  else if (mode === "browser") history.replaceState({}, "", inAppAddress);
}

/** The server address that serves a page path, by default the current one. */
export function absoluteUrlForPath(path: string = new URL(currentPath()).pathname): string {
  const isManager = routes.find((route) => route.path.test(path))?.controller === "index";
  if (isManager && !/\/[^/]+\/./.test(path)) return accountEndpoint + path;
  return serverAddress + (path === "" || path === "/" ? "/accounts" : path);
}

function absoluteAddress(path: string): string {
  if (ADDRESS.test(path)) return path;
  return pageOrigin + (path.startsWith("/") ? path : `/${path}`);
}

/** Anybody may veto a change of screen by cancelling this event. */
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

/** Loads the first route that matches, or the nested one that does. Nested routes are counted on. */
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
    if (!(node instanceof Element && node.matches(KEPT))) node.remove();
  }
  // Screens end here what they began. One of them may move on at once, and then this load is over.
  q("body").withoutQueue().trigger("unload");
  if (isCurrent(load)) showScreen(load);
}

function isCurrent(load: ScreenLoad): boolean {
  return load.generation === loadGeneration;
}

/** Requests a screen's files together. A failure is left unhandled, so that the page's error reporting sees it. */
async function showScreen(load: ScreenLoad): Promise<void> {
  const { action, css, html, js } = load.route;
  const styles = css ? showStyles(load, css) : undefined;
  const [script] = await Promise.all([
    js ? loadPageFile(load, files.scripts, js) : undefined,
    html ? showMarkup(load, html, styles) : styles,
  ]);
  if (!isCurrent(load) || !script) return;
  // Large scripts have just run for the first time: their screen begins in a task of its own.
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
    // The first page may fail before it knows its language.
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
  // Too late for its screen: the module loader keeps the text for the next time.
  if (!isCurrent(load)) return;
  insertStyles(text);
  keepRouteStyles(load);
}

/** Inserts the markup once the styles are there, so that nobody sees a screen without them. */
async function showMarkup(load: ScreenLoad, name: string, styles: Promise<void> | undefined): Promise<void> {
  const [html] = await Promise.all([loadPageFile(load, files.markup, name), styles]);
  if (!load.route.deferLanguage && isCurrent(load)) await languageReady();
  if (!isCurrent(load)) return;
  keepRouteStyles(load);
  document.body.insertAdjacentHTML("afterbegin", load.route.deferLanguage ? html : translateHtml(html));
  // Styles in the markup come anew each time.
  for (const style of stylesInPage()) load.otherStyles.add(style);
  bindPageControls();
}

function styleKey(route: Route): string {
  return `${route.controller}/${route.css}`;
}

function stylesInPage(): NodeListOf<HTMLStyleElement> {
  return document.body.querySelectorAll("style");
}

/** Remembers the styles that came with a screen's files: modules insert theirs only the first time. */
function keepRouteStyles(load: ScreenLoad): void {
  if (!load.route.css) return;
  const key = styleKey(load.route);
  const kept = styleCache.get(key) ?? [];
  styleCache.set(key, kept);
  for (const style of stylesInPage()) {
    if (load.otherStyles.has(style) || style.matches(KEPT) || kept.includes(style)) continue;
    // Tells it apart from the next styles that arrive.
    if (style.id === "injected-css") style.id = `RouteStyle${load.number}`;
    kept.push(style);
  }
}

/** The middle button opens links in a new tab. Those that act as buttons would open the whole application there. */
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
