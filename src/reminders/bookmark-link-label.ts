/** `BookmarkLinkLabel`: the address of a bookmark as a short link, used in alerts and in the cards of documents */
import { codePointSlice } from "../../shared/bookmarks/index.ts";
import { isScriptUrl, openBookmarkUrl, safeBookmarkHref } from "../bookmarks/index.ts";
import { q } from "../core/q/index.ts";
import { makeElement } from "../core/ui/index.ts";

const PATH_LENGTH = 50;

export interface BookmarkLinkLabelOptions {
  url: string;
  /** In code points */
  maxPathLength?: number;
  /** The bookmark belongs to another user. */
  publicCollection?: boolean;
}

/** Creates a link that opens a bookmark's address outside the page. Code only runs if the account allows it. */
export function createBookmarkAnchor(url: string, publicCollection: boolean): HTMLAnchorElement {
  const anchor = makeElement("a", "norouter");
  anchor.href = safeBookmarkHref(url);
  anchor.target = "_blank";
  anchor.rel = "noopener noreferrer";
  q(anchor).captureFocus();
  if (isScriptUrl(url)) {
    anchor.addEventListener("click", (event) => {
      event.preventDefault();
      event.stopPropagation();
      void openBookmarkUrl(url, { publicCollection });
    });
  }
  return anchor;
}

/** The host of an address and the rest, shortened for display */
export function shortAddress(url: string, maxPathLength = PATH_LENGTH): { host: string; path: string } {
  const most = maxPathLength || PATH_LENGTH;
  let address: URL;
  try {
    address = new URL(url);
  } catch (error) {
    console.warn("The address of a bookmark can't be read.", error);
    return { host: "", path: "" };
  }
  const { hash, host, pathname, search } = address;
  const path = pathname + search + hash;
  const isLong = [...path].length > most;
  return {
    host: host.replace(/^www\./, ""),
    path: path === "/" ? "" : isLong ? `${codePointSlice(path, most - 3)}…` : path,
  };
}

export class BookmarkLinkLabel {
  readonly element: HTMLAnchorElement;

  constructor({ maxPathLength, publicCollection, url }: BookmarkLinkLabelOptions) {
    const { host, path } = shortAddress(url, maxPathLength);
    this.element = createBookmarkAnchor(url, publicCollection === true);
    this.element.classList.add("bookmarkLinkLabel");
    this.element.translate = false;
    const text = makeElement("span", "bookmarkLinkLabelText", host + path || url);
    this.element.append(text);
  }

  appendTo(element: Element): this {
    element.append(this.element);
    return this;
  }
}
