/** The pages in our windows: how they are served, where they may navigate, and who sent a message. */
export { registerAppProtocol, registerAppScheme } from "./app-scheme.ts";
export { openExternalUrl } from "./external-links.ts";
export { attachDesktopNavigationGuard, registerHostedWebAppRequestBlock } from "./navigation.ts";
export { getDesktopAppUrl, getWindowRelativePath, isDesktopAppUrl, withoutQuery } from "./page-addresses.ts";
export { watchPageFailures } from "./page-failures.ts";
export { managerFromEvent, windowFromEvent } from "./page-senders.ts";
export { sendToPage } from "./send-to-page.ts";
