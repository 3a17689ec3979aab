/** The manager that comes over all other applications and goes again. */
export { registerSaveDialogs, setFileChooserOpen } from "./file-choosers.ts";
export { registerMacOverlayFocus } from "./mac-overlay-focus.ts";
export { showMessageBox } from "./message-box.ts";
export { completeMainWindowShow, reattachMediaWindow, showMainWindow, toggleMainWindow } from "./overlay.ts";
export { getArmedOverlay, withDialog } from "./overlay-blur-close.ts";
export { completeMainWindowHide, detachMediaWindow, hideMainWindow } from "./overlay-hiding.ts";
export { resetOverlayWindowBounds } from "./overlay-placement.ts";
export { createWindow, onOverlayVisibility } from "./overlay-window.ts";
