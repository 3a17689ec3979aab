/** The pages in our windows: where they come from, where they may lead, and whom a message comes from. */
export { registerAppProtocol, registerAppScheme } from "./app-scheme.ts";
export { openExternalUrl } from "./external-links.ts";
export { attachDesktopNavigationGuard, registerHostedWebAppRequestBlock } from "./navigation.ts";
export { getDesktopAppUrl, getWindowRelativePath, isDesktopAppUrl, withoutQuery } from "./page-addresses.ts";
export { watchPageFailures } from "./page-failures.ts";
export { managerFromEvent, windowFromEvent } from "./page-senders.ts";
export { tellPage } from "./tell-page.ts";
