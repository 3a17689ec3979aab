/** What comes into the details of a link by itself: plain http, reminders, and what its page has to add. */
import { detailsParts } from "../view/index.ts";
import { noticeList } from "./notices-of-view.ts";
import { reminders } from "./reminders.ts";
import { siteData } from "./site-data.ts";
import { urlProtocol } from "./url-protocol.ts";

export { readOpenLinks } from "./site-data.ts";

/** Lets all details have them, for the life of the page. */
export function installNotices(): void {
  if (!detailsParts.includes(noticeList)) detailsParts.push(urlProtocol, noticeList, reminders, siteData);
}
