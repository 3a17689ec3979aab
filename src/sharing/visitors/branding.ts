/** Shows whose public collection it is: a logo, a name and links in one corner, and a QR code that leads here in another. */

import { isWebAddress } from "../../../shared/bookmarks/index.ts";
import { reportCaughtError } from "../../core/error-reports/index.ts";
import { resolveAvatarUrl } from "../../core/images/index.ts";
import { isOutsideDesktop } from "../../core/preferences/index.ts";
import { createQrSvgDataUri } from "../../core/qr-code/index.ts";
import { isOn, openAddress } from "../../lists/index.ts";
import { AppState, type BookmarksState } from "../../server/state/index.ts";
import { brandingLinks, brandingQrOptions, cornerOr, qrBackgroundCss } from "./branding-rules.ts";

const MARKUP = `
  <aside id="publicBranding" translate="no" hidden>
    <img class="brandingLogo" alt="">
    <div class="brandingTexts">
      <strong class="brandingWordmark"></strong>
      <nav class="brandingLinks"></nav>
    </div>
  </aside>
  <a id="publicQrCode" class="captureFocus" target="_blank" rel="nofollow noreferrer noopener" hidden><img alt=""></a>`;

const state = AppState.bookmarks as BookmarksState;

/** Counts the calls: a code that is drawn for an earlier one comes too late. */
let generation = 0;

/** The address of a collection's logo, or "" for none. */
export function brandingLogo(): string {
  return resolveAvatarUrl(state.settings.branding.logo);
}

/** Applies the branding settings as they are now. */
export function applyPublicBranding(): void {
  const { branding } = state.settings;
  const page = document.querySelector<HTMLElement>("#bookmarkManagerScrollClip")!;
  if (!document.querySelector("#publicBranding")) {
    page.insertAdjacentHTML("beforeend", MARKUP);
    const observer = new ResizeObserver(() => leaveRoom(page));
    for (const element of page.querySelectorAll("#publicBranding, #publicQrCode")) observer.observe(element);
  }
  const widget = document.querySelector<HTMLElement>("#publicBranding")!;
  const logo = brandingLogo();
  const wordmark = String(branding["wordmark"] ?? "");
  const links = brandingLinks(branding["links"]);
  document.body.classList.toggle("public-branding-hide-browsing", isOn(branding["hideWhenBrowsing"]));
  widget.className = cornerOr(branding["position"], "top-left");
  widget.hidden = !isOn(branding["enabled"]) || !(logo || wordmark || links.length);

  const picture = widget.querySelector<HTMLImageElement>(".brandingLogo")!;
  picture.hidden = !logo;
  picture.src = logo;
  widget.querySelector(".brandingWordmark")!.textContent = wordmark;
  widget.querySelector(".brandingLinks")!.replaceChildren(
    ...links.map(({ label, url }) => {
      const anchor = document.createElement("a");
      anchor.className = "captureFocus";
      anchor.textContent = label;
      leadTo(anchor, url);
      return anchor;
    }),
  );
  void showQrCode(branding);
  // Another corner changes no size.
  leaveRoom(page);
}

/** Tells the lists how much of the page's upper and lower edge is taken. */
function leaveRoom(page: HTMLElement): void {
  for (const edge of ["top", "bottom"]) {
    const taken = [...page.querySelectorAll<HTMLElement>(`:is(#publicBranding, #publicQrCode)[class*="${edge}"]`)];
    const room = Math.max(0, ...taken.map((element) => element.offsetHeight));
    page.style.setProperty(`--public-room-${edge}`, `${room && room + 20}px`);
  }
}

async function showQrCode(branding: Readonly<Record<string, unknown>>): Promise<void> {
  const current = ++generation;
  const element = document.querySelector<HTMLAnchorElement>("#publicQrCode")!;
  const target = branding["qrTarget"] === "custom" ? branding["qrCustomUrl"] : pageUrlWithoutHash();
  const options = brandingQrOptions(branding);
  const isShown = isOn(branding["qrEnabled"]) && isWebAddress(target);
  // One that leads elsewhere goes at once. While somebody tries sizes and colours, the last one stays until the next is there.
  if (!isShown || element.getAttribute("href") !== target) element.hidden = true;
  element.className = `captureFocus ${cornerOr(branding["qrPosition"], "bottom-right")}`;
  element.style.setProperty("--public-qr-size", `${options.size}px`);
  const background = qrBackgroundCss(options.backgroundColor, options.backgroundTransparency);
  element.style.setProperty("--public-qr-background", background);
  if (!isShown) return;
  leadTo(element, target);
  element.ariaLabel = target;
  try {
    // The element has the background, which reaches around the code.
    const address = await createQrSvgDataUri(target, { ...options, backgroundOpacity: 0 });
    if (current !== generation || !address) return;
    element.querySelector("img")!.src = address;
    element.hidden = false;
  } catch (error) {
    if (current === generation) reportCaughtError(error);
  }
}

/** The collection's address as other devices can open it: that of the application's own pages is none. */
function pageUrlWithoutHash(): string {
  return isOutsideDesktop ? location.href.split("#")[0]! : state.url();
}

function leadTo(anchor: HTMLAnchorElement, address: string): void {
  anchor.href = address;
  anchor.target = "_blank";
  anchor.rel = "nofollow noreferrer noopener";
  anchor.onclick = (event) => {
    // The desktop application hands it to the system's browser.
    event.preventDefault();
    void openAddress(address);
  };
}
