/** The pages' side of the desktop application: the shell that every screen installs, and functions for the bridge */
export {
  acceleratorLabel,
  imageMimeTypes,
  platformAccelerator,
  validateAccelerator,
} from "../../shared/desktop/index.ts";
export { applyDesktopPageAppearance, followDesktopAppearance } from "./appearance.ts";
export * from "./browser-flags.ts";
export * from "./desktop-bridge.ts";
export { installDesktopShell } from "./desktop-shell.ts";
export { sharedWidgetsPainted } from "./shared-widgets.ts";
