/**
 * The page side of the desktop application's windows. Every screen installs it when it starts: the page then wears the
 * classes on which the styles key their desktop rules, looks like its window, and takes part in what happens to it.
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

/** Fits the page that shows now to its window. Outside the desktop application only the browser's class remains. */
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

/** These subscriptions last as long as the page, whatever screens it shows. */
function followWindow(): void {
  const { dovenixDesktop } = globalThis;
  if (dovenixDesktop?.onMediaTransition) installMediaTransition(dovenixDesktop);
  if (dovenixDesktop?.onMediaCurtain) installMediaCurtain(dovenixDesktop);
  onDesktopAppearance(followDesktopAppearance);
  onDesktopOverlayShown(playOverlayShowEffect);
  onDesktopOverlayHiding(playOverlayHideEffect);
  onDesktopOverlayHiding(() => {
    // Escape hides the overlay before it reaches the notice, which would lie over the page again at the next press of the shortcut.
    closeNotice();
    // Whoever holds something that others wait for gives it up while nobody looks.
    window.dispatchEvent(new Event("dovenix-document-suspend"));
  });
  onDesktopOverlayShown(() => window.dispatchEvent(new Event("dovenix-document-resume")));
  installFileChooser((open) => dovenixDesktop?.setFileChooserOpen?.(open));
  if (dovenixDesktop?.hasMacTitlebar) dovenixDesktop.onWindowChrome(leaveRoomForWindowButtons);
  // A page that loads later than its window was made starts with an old look; reading the settings renews it.
  getDesktopSettings().then(
    () => applyDesktopPageAppearance(getDesktopInitialAppearance()),
    (error) => console.warn("The window's look could not be read.", error),
  );
}

/** The page reaches under the buttons that macOS puts into the window's upper left corner, while there are any. */
function leaveRoomForWindowButtons({ compact, fullScreen }: WindowChromeState): void {
  document.documentElement.classList.toggle("desktop-mac-buttons", !compact && !fullScreen);
}
