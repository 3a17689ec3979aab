/**
 * Parts of a link's details that appear by themselves: a warning about plain http, reminders, and data from the web
 * page.
 */
import { detailsParts } from "../view/index.ts";
import { noticeList } from "./notices-of-view.ts";
import { reminders } from "./reminders.ts";
import { siteData } from "./site-data.ts";
import { urlProtocol } from "./url-protocol.ts";

export { readOpenLinks } from "./site-data.ts";

/** Adds notices to all details, for the lifetime of the page. */
export function installNotices(): void {
  if (!detailsParts.includes(noticeList)) detailsParts.push(urlProtocol, noticeList, reminders, siteData);
}
