/** Determines which actions fit an address. */
import { webAddress } from "../../../shared/bookmarks/index.ts";
import type { ActionName } from "./types.ts";

/** Browsers don't follow links to these. */
const OF_BROWSERS = /^(?:view-source|about|chrome|firefox|opera|safari|edge):./is;

/** Sites that exclude their pages from the archive, or whose pages don't work without their server */
const NOT_ARCHIVED = [
  ...[
    "youtube.com",
    "youtu.be",
    "vimeo.com",
    "twitch.tv",
    "netflix.com",
    "spotify.com",
    "soundcloud.com",
    "deezer.com",
  ],
  ...["facebook.com", "instagram.com", "x.com", "twitter.com", "tiktok.com", "linkedin.com", "pinterest.com"],
  ...["snapchat.com", "discord.com"],
];

/** Whether an address only opens when it is pasted into a browser */
export function isBrowserOnlyAddress(url: string): boolean {
  return OF_BROWSERS.test(url);
}

/** The actions for an address. Links within the application can only be opened and have reminders. */
export function actionsFor(url: string, isAppLink: boolean): ReadonlySet<ActionName> {
  const actions = new Set<ActionName>();
  if (!url) return actions;
  actions.add("open").add("reminder");
  if (isAppLink) return actions;
  actions.add("share");
  const web = webAddress(url);
  if (web && (web.pathname.length > 1 || web.search || web.hash)) actions.add("homepage");
  const host = web?.hostname.replace(/^www\./, "");
  if (host && !NOT_ARCHIVED.some((site) => host === site || host.endsWith(`.${site}`))) actions.add("wayback");
  return actions;
}
