/** Saving web pages with the browser extension */
export { hasExtension, loadExtensionBridge, startCapture } from "./feature.ts";
