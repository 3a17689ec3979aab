/** Which of the actions make sense for an address. */
import { webAddress } from "../../../shared/bookmarks/index.ts";
import type { ActionName } from "./types.ts";

/** Browsers follow links to these from nowhere. */
const OF_BROWSERS = /^(?:view-source|about|chrome|firefox|opera|safari|edge):./is;

/** Sites that keep their pages out of the archive, or whose pages are nothing without their programs. */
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

/** Whether an address opens only when somebody pastes it into a browser. */
export function isOfBrowser(url: string): boolean {
  return OF_BROWSERS.test(url);
}

/** The actions for an address. One within the application can be opened, and remind of itself. */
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
