/** Sends messages from the main process to the callbacks that a page has registered through the bridge. */
import type { WebContents } from "electron";
import { channelOf, type News, type SubscriptionName } from "../../shared/desktop/index.ts";

/** Sends a message to a page, unless it was closed. */
export function sendToPage<Name extends SubscriptionName>(page: WebContents, name: Name, ...news: News<Name>): void {
  if (!page.isDestroyed()) page.send(channelOf(name), ...news);
}
