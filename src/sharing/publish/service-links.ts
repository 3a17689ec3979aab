/** Links for sharing an address with other services, each with the parameters it expects */
import { cutToEncodedLength } from "../../../shared/bookmarks/index.ts";

/** Longer messages are refused there, including the address and a space. */
const X_LENGTH = 280;

/** A link with query parameters, in the order of the record */
function addQuery(address: string, query: Readonly<Record<string, string>>): string {
  const fields = Object.entries(query).map(([name, value]) => `${name}=${encodeURIComponent(value)}`);
  return `${address}?${fields.join("&")}`;
}

/** The links for sharing an address with its title, by service, in the order of the menu */
export function siteLinks(url: string, title: string): Readonly<Record<string, string>> {
  const room = X_LENGTH - encodeURIComponent(url).length - 1;
  return {
    facebook: addQuery("https://www.facebook.com/sharer/sharer.php", { u: url }),
    x: addQuery("https://x.com/intent/post", { url, text: cutToEncodedLength(title, room) }),
    linkedin: addQuery("https://www.linkedin.com/sharing/share-offsite/", { url }),
    youtube: addQuery("https://www.youtube.com/upload", { video_title: url }),
    whatsapp: `https://wa.me/?text=${encodeURIComponent(title)}%20${encodeURIComponent(url)}`,
    telegram: addQuery("https://t.me/share/url", { url, text: title }),
    reddit: addQuery("https://www.reddit.com/submit", { url, title }),
    tumblr: addQuery("https://www.tumblr.com/widgets/share/tool", { canonicalUrl: url, title }),
  };
}

/** The services for sharing a collection, with their names and links */
export function collectionLinks(url: string, text: string): readonly (readonly [name: string, link: string])[] {
  return [
    ["Facebook", addQuery("https://www.facebook.com/sharer/sharer.php", { u: url })],
    ["X", addQuery("https://x.com/intent/post", { text, url })],
    ["Reddit", addQuery("https://www.reddit.com/submit", { url })],
    ["Tumblr", addQuery("https://www.tumblr.com/widgets/share/tool", { canonicalUrl: url })],
    ["LinkedIn", addQuery("https://www.linkedin.com/sharing/share-offsite/", { url })],
    ["Telegram", addQuery("https://t.me/share/url", { url })],
  ];
}
