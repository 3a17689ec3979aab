/** `npm start` runs the account server on the user's machine, where pages can reach it without a network. */
import { serverAddress } from "../../core/addresses/index.ts";

/**
 * Makes a page that opens without a network behave as usual if its server is on this machine. If the network is lost
 * later, requests wait for it as they do for other servers, so that this can be tried out in the browser's tools.
 */
export function useLocalServerOffline(): void {
  if (navigator.onLine || new URL(serverAddress).hostname !== "127.0.0.1") return;
  Object.defineProperty(navigator, "onLine", { get: () => true, configurable: true });
  window.addEventListener("online", () => Reflect.deleteProperty(navigator, "onLine"), { once: true });
}
