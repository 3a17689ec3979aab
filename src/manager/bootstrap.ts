/**
 * Starts everything around the lists: the header with its logo and buttons, the tooltip, and dragging the background.
 * Everything ends with the visit of the page.
 */
import "./header.css";
import { WEBSITE_ADDRESS } from "../../shared/protocol/index.ts";
import { openAddHelper } from "../add-helper/index.ts";
import { codeOf, REQUEST_CANCELED } from "../core/errors/index.ts";
import {
  applyMotionPreference,
  isSafari,
  readAccountBrightness,
  readMotionPreference,
  showBrightness,
} from "../core/preferences/index.ts";
import { q } from "../core/q/index.ts";
import { reloadPage } from "../core/routing/index.ts";
import { copyTextWithTooltip, installBasicTooltip } from "../core/ui/index.ts";
import { checkLoadMoreStacks, type PanelStrip, returnFocus } from "../lists/index.ts";
import { isAccountHash } from "../server/last-account/index.ts";
import { AppState, account, followSetting } from "../server/state/index.ts";
import { showDeviceLanguage } from "./account-language.ts";
import { installDoubleClickDetector } from "./double-click-detector.ts";
import { revealHeader } from "./header-reveal.ts";
import { createKeyboardNavigationTracker } from "./keyboard-navigation-tracker.ts";
import { firstView } from "./load-state.ts";
import { bindLogoAnimation } from "./logo-animation.ts";
import { managerHooks } from "./manager-hooks.ts";
import { bindPageDrag } from "./page-drag.ts";
import { applyHeaderPinned, isHeaderPinned, toggleHeaderPinned } from "./pinned-header.ts";
import { ignoreStraySecondClicks } from "./second-presses.ts";
import { openSettingsPanel } from "./settings-panel.ts";
import { applyStickyStacks, toggleStickyStacks } from "./sticky-lists.ts";

/** While scrolling, more rows are requested at most once in this time, in milliseconds. */
const LOAD_MORE_PERIOD = 50;
/** The delay before something opens that was requested before the page was ready, in milliseconds */
const SETTINGS_DELAY = 1000;

/** The page's single tracker, which the keyboard navigation of every visit reports to */
const keyboardNavigation = createKeyboardNavigationTracker();

/** Binds the page's markup and the window until the visit ends. */
export function bootstrapManagerPage(visit: AbortSignal): void {
  const strip = document.querySelector("dovenix-panel-strip")!;
  const header = document.querySelector<HTMLElement>("#header")!;
  applyMotionPreference(readMotionPreference());
  if (isAccountHash(account.url().split("/").at(-1))) showBrightness(readAccountBrightness());
  installBasicTooltip(keyboardNavigation, visit, () => Boolean(account.draggedStackId));
  void showHeader(header, visit);
  bindHeader(header, visit);
  revealHeader(header, visit);

  followSetting("sticky_toggle", applyStickyStacks, visit);
  loadRowsOnTheWay(visit);
  bindPointer(strip, visit);
  window.addEventListener("focus", () => void account.proc.sync.pingUpdate?.({ from_focus: true, force: true }), {
    signal: visit,
  });
  // When the user returns, Safari shows the page as it was left, without later changes and without its locks.
  window.addEventListener("pageshow", ({ persisted }) => persisted && reloadPage(), { signal: visit });
  document.body.classList.toggle("feature-flag-e2ee", account.featureFlags["featureFlagE2ee"] === true);
  document.body.classList.toggle("feature-flag-themes", account.featureFlags["themeSystem"] === true);
}

/** Shows the header once its texts have been translated. */
async function showHeader(header: HTMLElement, visit: AbortSignal): Promise<void> {
  await showDeviceLanguage();
  if (visit.aborted) return;
  applyHeaderPinned(isHeaderPinned());
  header.hidden = false;
}

/** Makes the lists build rows that come into view. */
function loadRowsOnTheWay(visit: AbortSignal): void {
  let timer: number | undefined;
  let lastTime = Number.NEGATIVE_INFINITY;
  const load = () => {
    lastTime = performance.now();
    checkLoadMoreStacks();
  };
  const request = () => {
    clearTimeout(timer);
    const wait = lastTime + LOAD_MORE_PERIOD - performance.now();
    if (wait <= 0) load();
    else timer = window.setTimeout(load, wait);
  };
  window.addEventListener("dovenix-viewport-scroll", request, { signal: visit });
  window.addEventListener("resize", request, { signal: visit });
  visit.addEventListener("abort", () => clearTimeout(timer));
}

function bindHeader(header: HTMLElement, visit: AbortSignal): void {
  const control = (id: string) => header.querySelector<HTMLElement>(`#${id}`)!;
  const onClick = (id: string, action: (event: MouseEvent) => unknown) =>
    control(id).addEventListener("click", (event) => void action(event));

  const home = control("homeAddress");
  bindLogoAnimation(home, visit);
  onClick("homeAddress", (event) => copyTextWithTooltip(WEBSITE_ADDRESS, event));
  onClick("stickyStacksCall", toggleStickyStacks);
  onClick("headerPinCall", toggleHeaderPinned);
  onClick("publicHeaderPinCall", toggleHeaderPinned);

  const { loadSettingsScreen, openNewTab } = managerHooks;
  control("topForm").addEventListener("submit", (event) => event.preventDefault());
  // Visitors of a collection add items in its lists.
  control("addBookmark").hidden = !isAccountHash(account.url().split("/").at(-1));
  onClick("addBookmark", openAddHelper);
  control("newTab").hidden = !openNewTab;
  onClick("newTab", () => openNewTab?.());
  control("settings").hidden = !loadSettingsScreen;
  onClick("settings", async ({ detail }) => {
    // Only then is it known to which account the settings belong.
    await firstView(visit);
    // Clicks by keyboard have the count 0.
    openSettingsPanel({ byKeyboard: detail === 0 }).catch((error: unknown) => {
      if (codeOf(error) !== REQUEST_CANCELED) console.error("The settings could not be opened.", error);
    });
  });
  if (account.pageControl.openSettings) setTimeout(() => visit.aborted || control("settings").click(), SETTINGS_DELAY);
}

function bindPointer(strip: PanelStrip, visit: AbortSignal): void {
  const { body } = document;
  AppState.touch = q.is_touch_device();
  body.classList.toggle("touch-device", AppState.touch);
  if (!AppState.touch) {
    refuseForeignDrops(visit);
    bindPageDrag(strip, visit);
  }
  ignoreStraySecondClicks(visit);
  installDoubleClickDetector(window, { touchDevice: AppState.touch, signal: visit });
  const setMouseDown = (isDown: boolean) => () => {
    account.boolMouseDown = isDown;
  };
  window.addEventListener("mousedown", setMouseDown(true), { signal: visit });
  window.addEventListener("mouseup", setMouseDown(false), { signal: visit });

  // A click outside the lists returns the focus to them: to the row that was opened last. Selecting text with the mouse
  // also ends with a click there if the pointer has left the panel, but the keys still belong to the text.
  let pressed: EventTarget | null = null;
  const notePress = (event: MouseEvent) => {
    pressed = event.target;
  };
  strip.addEventListener("mousedown", notePress, { capture: true });
  strip.addEventListener("click", ({ target }) => {
    if (target !== strip || pressed !== strip || document.querySelector(".focus")) return;
    const row = [...strip.querySelectorAll<HTMLElement>(".menuItem.selected")].at(-1);
    returnFocus(row ?? account.currentList?.querySelector<HTMLElement>(".menuItem"));
  });
}

/**
 * Prevents a dropped file from replacing the page. In Firefox and Safari, links would do so as well, except in text
 * fields.
 */
function refuseForeignDrops(visit: AbortSignal): void {
  const linkType = isSafari ? "text/uri-list" : "text/x-moz-url";
  document.body.addEventListener(
    "dragover",
    (event) => {
      const { dataTransfer, defaultPrevented, target } = event;
      if (defaultPrevented || !dataTransfer) return;
      const { types } = dataTransfer;
      const isInField = target instanceof Element && target.closest("input, textarea, [contenteditable]");
      if (!types.includes("Files") && (isInField || !types.includes(linkType))) return;
      event.preventDefault();
      dataTransfer.dropEffect = "none";
    },
    { signal: visit },
  );
}
