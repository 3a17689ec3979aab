/** Opening the application from outside: by its icon, by starting it again, or by a link. */
export {
  getDesktopProtocolUrlFromCommandLine,
  handleDesktopProtocolUrl,
  registerDesktopProtocolClient,
} from "./deep-links.ts";
export { showLaunchWindow } from "./launch-window.ts";
