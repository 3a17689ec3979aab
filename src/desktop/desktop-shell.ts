/**
 * The page's side of the desktop application's windows. Every screen installs it when it starts. It sets the classes
 * for the desktop styles, matches the look of the window, and takes part in its animations.
 */
import type { WindowChromeState } from "../../shared/desktop/index.ts";
import { closeNotice } from "../core/notices/index.ts";
import { clientPlatformSlug, isChrome, isFirefox, isOutsideDesktop } from "../core/preferences/index.ts";
import { installFileChooser } from "../core/ui/index.ts";
import { applyDesktopPageAppearance, followDesktopAppearance } from "./appearance.ts";
import {
  getDesktopInitialAppearance,
  getDesktopSettings,
  getDesktopWindowKind,
  onDesktopAppearance,
  onDesktopOverlayHiding,
  onDesktopOverlayShown,
} from "./desktop-bridge.ts";
import { installMediaCurtain } from "./media-curtain.ts";
import { installMediaTransition } from "./media-transition.ts";
import { playOverlayHideEffect, playOverlayShowEffect } from "./overlay-effects.ts";
import { installDesktopPageScrollbar } from "./page-scrollbar.ts";

let hasHandlers = false;

/** Adapts the current page to its window. Outside the desktop application, only sets the browser's class. */
export function installDesktopShell(): void {
  const { body, documentElement } = document;
  if (!isOutsideDesktop) {
    const classes = ["desktop"];
    if (clientPlatformSlug() === "desktop-mac") classes.push("desktop-mac");
    if (getDesktopWindowKind() === "overlay") classes.push("desktop-overlay-popover");
    documentElement.classList.add(...classes);
    body.classList.add(...classes);
    applyDesktopPageAppearance(getDesktopInitialAppearance());
    if (!hasHandlers) followWindow();
    hasHandlers = true;
  }
  if (isChrome) body.classList.add("chrome");
  if (isFirefox) body.classList.add("firefox");
  installDesktopPageScrollbar();
}

/** These subscriptions last as long as the page, across changes of screen. */
function followWindow(): void {
  const { dovenixDesktop } = globalThis;
  if (dovenixDesktop?.onMediaTransition) installMediaTransition(dovenixDesktop);
  if (dovenixDesktop?.onMediaCurtain) installMediaCurtain(dovenixDesktop);
  onDesktopAppearance(followDesktopAppearance);
  onDesktopOverlayShown(playOverlayShowEffect);
  onDesktopOverlayHiding(playOverlayHideEffect);
  onDesktopOverlayHiding(() => {
    // Escape hides the overlay without reaching the notice, which would still be there the next time the overlay is
    // shown.
    closeNotice();
    // Documents release their locks while the window is hidden.
    window.dispatchEvent(new Event("dovenix-document-suspend"));
  });
  onDesktopOverlayShown(() => window.dispatchEvent(new Event("dovenix-document-resume")));
  installFileChooser((open) => dovenixDesktop?.setFileChooserOpen?.(open));
  if (dovenixDesktop?.hasMacTitlebar) dovenixDesktop.onWindowChrome(leaveRoomForWindowButtons);
  // If the page is loaded later than its window was created, its initial look may be outdated. Reading the settings
  // updates it.
  getDesktopSettings().then(
    () => applyDesktopPageAppearance(getDesktopInitialAppearance()),
    (error) => console.warn("The window's look could not be read.", error),
  );
}

/** The page extends below the buttons that macOS shows in the window's upper left corner. */
function leaveRoomForWindowButtons({ compact, fullScreen }: WindowChromeState): void {
  document.documentElement.classList.toggle("desktop-mac-buttons", !compact && !fullScreen);
}
