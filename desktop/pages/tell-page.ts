/** Sends news of the main process to the callbacks that a page has registered with the bridge. */
import type { WebContents } from "electron";
import { channelOf, type News, type SubscriptionName } from "../../shared/desktop/index.ts";

/** Tells the page, unless it is gone. */
export function tellPage<Name extends SubscriptionName>(page: WebContents, name: Name, ...news: News<Name>): void {
  if (!page.isDestroyed()) page.send(channelOf(name), ...news);
}
