/**
 * The card of a public collection, at its address with "splash=1", for a frame on another website. Its links leave the
 * frame, or open in a new tab if the frame is small.
 */
import { isYes, type SplashAnswer, type SplashSite } from "../../../shared/protocol/index.ts";
import folderIcon from "../../assets/folder.svg";
import missingIcon from "../../assets/missing-site.svg";
import { isScriptUrl, loadScriptBookmarkSettings, openBookmarkUrl, safeBookmarkHref } from "../../bookmarks/index.ts";
import { resolveAppUrl, serverAddress } from "../../core/addresses/index.ts";
import { codeOf, REQUEST_CANCELED } from "../../core/errors/index.ts";
import { resolveAvatarUrl } from "../../core/images/index.ts";
import { showBrightness } from "../../core/preferences/index.ts";
import { q } from "../../core/q/index.ts";
import { currentPath, markPageReady, routeInPlace, setInAppPath } from "../../core/routing/index.ts";
import { currentLanguage, lang } from "../../core/texts/index.ts";
import { copyTextWithTooltip, fill, makeElement, makeGlyph } from "../../core/ui/index.ts";
import { callProcedure, installRequestRunner } from "../../server/requests/index.ts";
import { AppState } from "../../server/state/index.ts";

/** The number of places for sites */
const PLACES = 22;
/** Most sites refuse to be shown in a frame. */
const DEFAULT_TARGET = "_top";
const NEW_TAB = "_blank";
/** In pixels. In a smaller frame, this page is a widget, whose links must not replace the page around it. */
const LARGE = { width: 400, height: 250 };

const SHARE =
  "M15 5a3 3 0 1 0 6 0 3 3 0 1 0-6 0M3 12a3 3 0 1 0 6 0 3 3 0 1 0-6 0M15 19a3 3 0 1 0 6 0 3 3 0 1 0-6 0M8.6 13.5l6.8 4M15.4 6.5l-6.8 4";

let target = DEFAULT_TARGET;

/** The route's action */
export function splash(): void {
  installRequestRunner();
  const visit = new AbortController();
  document.body.addEventListener("unload", () => visit.abort(), { once: true });
  const { signal } = visit;
  const isLight = matchMedia("(prefers-color-scheme: light)");
  const follow = () => showBrightness(isLight.matches ? "light" : "");
  isLight.addEventListener("change", follow, { signal });
  signal.addEventListener("abort", () => showBrightness(""));
  follow();
  void load(signal);
  followSize(signal);
}

async function load(signal: AbortSignal): Promise<void> {
  let answer: SplashAnswer;
  try {
    answer = await callProcedure("splash", {});
  } catch (error) {
    // The card stays empty, because the surrounding website works without it.
    if (codeOf(error) !== REQUEST_CANCELED) console.error("The collection could not be loaded.", error);
    return;
  } finally {
    markPageReady();
  }
  if (signal.aborted) return;
  if (isYes(answer.authenticate)) askForPassword(signal);
  else if (isYes(answer.skip)) openCollection();
  else await show(answer);
}

/** Opens the collection itself, replacing the card. */
function openCollection(): void {
  const { pathname } = new URL(currentPath());
  if (!globalThis.dovenixDesktop) history.replaceState(history.state, "", pathname);
  setInAppPath(pathname);
  routeInPlace(pathname);
}

function askForPassword(signal: AbortSignal): void {
  const text = "[[This is a private Collection that requires a password for entry: =d6a119]]";
  const dialog = q("body").prompt(lang(text), {
    type: "password",
    close: false,
    buttons: [
      [
        lang("[[Open =spcopn]]"),
        async ({ val }) => {
          const answer = await callProcedure("web_feed_password", { password: String(val) }).catch(() => undefined);
          if (signal.aborted) return;
          if (isYes(answer?.success)) {
            dialog.close();
            void load(signal);
            return;
          }
          const text = answer
            ? answer.failure || "[[This is not the right password. =mgpwrg]]"
            : "[[The password could not be checked. Please try again. =mgpwfl]]";
          dialog.textInput?.smartFocus().info(lang(text));
        },
        "submit",
      ],
    ],
  });
  signal.addEventListener("abort", () => dialog.close());
}

/** Titles and names come from other users, so they are shown as they are. */
async function show(answer: SplashAnswer): Promise<void> {
  const { description = "", icon = "", intBookmarks = 0, title = "", url = "", websites = [] } = answer;
  const state = AppState.bookmarks;
  Object.assign(state, { layout: "public", name: title, web_feed_description: description, icon });
  state.viewer_javascript_bookmark_settings = answer.viewer_javascript_bookmark_settings ?? null;
  await loadScriptBookmarkSettings(state);
  document.title = title;
  const { pathname } = new URL(url, serverAddress);
  const makeLink = (className: string, text = "") => {
    const link = makeElement("a", `collectionUrl norouter captureFocus ${className}`, text);
    return Object.assign(link, { href: pathname, target });
  };

  const head = makeElement("header");
  const picture = makeElement("img", "splashIcon");
  Object.assign(picture, { alt: "", src: resolveAvatarUrl(icon) || folderIcon });
  const name = makeLink("");
  name.append(makeElement("h1", "", title));
  head.append(picture, name, makeElement("p", "", description), makeShareButton(pathname));

  const sites = makeElement("nav", "websites");
  const isFull = websites.length > PLACES;
  sites.append(...websites.slice(0, isFull ? PLACES - 1 : PLACES).map(makeTile));
  if (isFull) sites.append(makeLink("websiteIcon", `+${intBookmarks - PLACES + 1}`));

  const foot = makeElement("footer");
  const count = intBookmarks === 1 ? "[[1 bookmark =spcone]]" : "[[{count} bookmarks =spcman]]";
  const total = fill(lang(count), { count: intBookmarks.toLocaleString(currentLanguage()) });
  foot.append(makeLink("", pathname), makeElement("span", "", total));

  const card = document.querySelector<HTMLElement>(".splashCard")!;
  card.translate = false;
  card.replaceChildren(head, sites, foot);
  q(card).find(".captureFocus").captureFocus();
}

/** Creates the button for sharing the collection's address. */
function makeShareButton(path: string): HTMLElement {
  const button = makeElement("button", "splashShare iconButton captureFocus");
  button.type = "button";
  button.title = button.ariaLabel = lang("[[Copy URL =d6a309]]");
  button.append(makeGlyph(SHARE));
  button.addEventListener("click", (event) => {
    const address = resolveAppUrl(new URL(path, serverAddress).href);
    void copyTextWithTooltip(address, event, { placement: "element" });
  });
  return button;
}

function makeTile({ icon, nickname, value }: SplashSite): HTMLAnchorElement {
  const tile = makeElement("a", "websiteIcon norouter captureFocus");
  Object.assign(tile, { href: safeBookmarkHref(value), target, rel: "nofollow noreferrer noopener" });
  tile.title = tile.ariaLabel = nickname;
  const picture = makeElement("img");
  picture.alt = "";
  picture.src = icon ? new URL(icon, serverAddress).href : missingIcon;
  tile.append(picture);
  if (isScriptUrl(value)) {
    tile.addEventListener("click", (event) => {
      event.preventDefault();
      event.stopImmediatePropagation();
      void openBookmarkUrl(value, { publicCollection: true });
    });
  }
  return tile;
}

/** Makes links open in new tabs while the window is small. */
function followSize(signal: AbortSignal): void {
  const check = () => {
    const isSmall = innerWidth < LARGE.width || innerHeight < LARGE.height;
    const wanted = isSmall ? NEW_TAB : DEFAULT_TARGET;
    if (wanted === target || signal.aborted) return;
    target = wanted;
    for (const link of document.querySelectorAll<HTMLAnchorElement>(".splashCard a[href]:not([href='#'])")) {
      link.target = target;
    }
  };
  target = DEFAULT_TARGET;
  check();
  // Frames often get their size later.
  for (const time of [100, 1000]) setTimeout(check, time);
  window.addEventListener("resize", check, { signal });
}
