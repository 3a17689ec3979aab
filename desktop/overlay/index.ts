/** The overlay: the manager window that the shortcut shows above all other applications. */
export { registerSaveDialogs, setFileChooserOpen } from "./file-choosers.ts";
export { registerMacOverlayFocus } from "./mac-overlay-focus.ts";
export { showMessageBox } from "./message-box.ts";
export { completeMainWindowShow, reattachMediaWindow, showMainWindow, toggleMainWindow } from "./overlay.ts";
export { getArmedOverlay, withDialog } from "./overlay-blur-close.ts";
export { completeMainWindowHide, detachMediaWindow, hideMainWindow } from "./overlay-hiding.ts";
export { resetOverlayWindowBounds } from "./overlay-placement.ts";
export { createWindow, onOverlayVisibility } from "./overlay-window.ts";
