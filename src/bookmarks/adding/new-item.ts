/** Converts a typed or given text to a new item: a folder or a link, with its title and address. */
import { isScriptUrl, parseTypedUrl, validateBookmarkField } from "../../../shared/bookmarks/index.ts";
import { lang } from "../../core/texts/index.ts";
import { type AddBookmarkOptions, AppState, resolveAppLink } from "../../server/state/index.ts";
import { titleFromAddress } from "./title-from-address.ts";

export interface NewItemTexts {
  isLink: boolean;
  nickname: string;
  /** A link's address, or a folder's name */
  value: string;
  protocolOmitted: boolean;
  /** The public collection that the link leads to, or "" */
  webFeed: string;
}

/** Interprets a text as the user means it, unless the options specify the kind of item. */
export function readNewItem(
  text: string,
  {
    forceType,
    nickname,
    protocolOmitted = false,
  }: Pick<AddBookmarkOptions, "forceType" | "nickname" | "protocolOmitted">,
): NewItemTexts {
  // Copied addresses often contain additional spaces.
  const typed = parseTypedUrl(text.trim());
  const isGivenAddress = forceType === "link" && /^[a-z][a-z0-9+.-]*:/i.test(text);
  if (forceType === "folder" || !(typed.isUrl || isGivenAddress)) {
    const name = (forceType === "folder" && nickname) || text;
    return {
      isLink: false,
      nickname: (nickname || text).trim(),
      value: name.trim(),
      protocolOmitted: false,
      webFeed: "",
    };
  }
  const value = isGivenAddress ? text : typed.value;
  return {
    isLink: true,
    nickname: nickname === undefined ? derivedTitle(value) : nickname.trim(),
    value,
    protocolOmitted: !isGivenAddress && (protocolOmitted || typed.protocolOmitted),
    webFeed: AppState.security!.resolveWebFeedSource(value),
  };
}

function derivedTitle(address: string): string {
  if (isScriptUrl(address)) return lang("[[JavaScript bookmark =adjsbm]]");
  const linked = resolveAppLink(address);
  const title = (linked?.item ?? linked?.folder)?.nickname ?? titleFromAddress(address);
  return validateBookmarkField("nickname", title) ? address : title;
}
