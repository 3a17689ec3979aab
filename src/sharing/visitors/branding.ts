/**
 * The branding of a public collection: a logo, a name and links in one corner, and a QR code with its address in
 * another
 */
import { isWebAddress } from "../../../shared/bookmarks/index.ts";
import { reportCaughtError } from "../../core/error-reports/index.ts";
import { resolveAvatarUrl } from "../../core/images/index.ts";
import { isOutsideDesktop } from "../../core/preferences/index.ts";
import { createQrSvgDataUri } from "../../core/qr-code/index.ts";
import { openAddress } from "../../lists/index.ts";
import { account, isOn } from "../../server/state/index.ts";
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

/** Counts the calls, so that a code for an earlier one can be ignored. */
let generation = 0;

/** The address of a collection's logo, or "" */
export function brandingLogo(): string {
  return resolveAvatarUrl(account.settings.branding.logo);
}

/** Applies the current branding settings. */
export function applyPublicBranding(): void {
  const { branding } = account.settings;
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
  // Observed too, because moving to another corner doesn't change the size
  leaveRoom(page);
}

/**
 * Tells the lists how much space is taken at the top and bottom of the page, and the QR code where it begins if it is in
 * the same corner as the branding.
 */
function leaveRoom(page: HTMLElement): void {
  const { offsetWidth } = page.querySelector<HTMLElement>("#publicBranding")!;
  page.style.setProperty("--public-branding-width", `${offsetWidth}px`);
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
  // Hides a code with another target immediately. If only its size or colors change, the old one stays until the new
  // one is ready.
  if (!isShown || element.getAttribute("href") !== target) element.hidden = true;
  element.className = `captureFocus ${cornerOr(branding["qrPosition"], "bottom-right")}`;
  element.style.setProperty("--public-qr-size", `${options.size}px`);
  const background = qrBackgroundCss(options.backgroundColor, options.backgroundTransparency);
  element.style.setProperty("--public-qr-background", background);
  if (!isShown) return;
  leadTo(element, target);
  element.ariaLabel = target;
  try {
    // The background belongs to the element, because it extends beyond the code.
    const address = await createQrSvgDataUri(target, { ...options, backgroundOpacity: 0 });
    if (current !== generation || !address) return;
    element.querySelector("img")!.src = address;
    element.hidden = false;
  } catch (error) {
    if (current === generation) reportCaughtError(error);
  }
}

/** The collection's address for other devices, which can't open the application's own pages */
function pageUrlWithoutHash(): string {
  return isOutsideDesktop ? location.href.split("#")[0]! : account.url();
}

function leadTo(anchor: HTMLAnchorElement, address: string): void {
  anchor.href = address;
  anchor.target = "_blank";
  anchor.rel = "nofollow noreferrer noopener";
  anchor.onclick = (event) => {
    // The desktop application opens it in the system's browser.
    event.preventDefault();
    void openAddress(address);
  };
}
