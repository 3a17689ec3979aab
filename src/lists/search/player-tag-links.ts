/**
 * Links in the desktop application's player: "#player-tag/heart" after an account's address searches for items with
 * that tag.
 */
import { EMOJI_TAGS, replaceLocationHash } from "../../../shared/bookmarks/index.ts";
import { account } from "../../server/state/index.ts";

const LINK = /^#player-tag\/([a-z]{1,24})$/;

/** Opens such a link if the page's address is one and refers to the open account. */
export async function followPlayerTagLink(openQuery: (text: string) => Promise<boolean>): Promise<void> {
  const { hash, pathname } = location;
  const word = LINK.exec(hash)?.[1] ?? "";
  const isOfAccount = pathname.replace(/^\/|\/$/g, "") === account.hash && !account.unloading;
  if (!isOfAccount || !Object.hasOwn(EMOJI_TAGS, word)) return;
  replaceLocationHash("");
  await openQuery(`tags:${EMOJI_TAGS[word as keyof typeof EMOJI_TAGS]}`);
}
