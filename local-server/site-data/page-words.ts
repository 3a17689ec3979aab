/** Finds the words that people read on a page, for whoever suggests where it belongs. The markup comes from outside. */
import { Tokenizer } from "htmlparser2";

/** What stands in them isn't text of the page. */
const UNREAD: ReadonlySet<string> = new Set(["head", "script", "style", "noscript", "template", "svg", "title"]);
/** More, in characters of text, says nothing new. */
const MOST_TEXT = 50_000;
/** Longer than any name that is looked for. */
const LONGEST_NAME = 30;

/** The words of a page's text, each once, in their order. */
export function readPageWords(html: string): string[] {
  let text = "";
  /** The element without text that is open, if one is. */
  let unread = "";
  const nameAt = (start: number, end: number) => html.slice(start, Math.min(end, start + LONGEST_NAME)).toLowerCase();
  const add = (more: string) => {
    if (!unread) text += more;
    if (text.length > MOST_TEXT) tokenizer.pause();
  };
  const nothing = () => {};
  const tokenizer: Tokenizer = new Tokenizer(
    { decodeEntities: true },
    {
      onopentagname(start, end) {
        const name = nameAt(start, end);
        // A head may end without saying so.
        if (unread === "head" && name === "body") unread = "";
        if (!unread && UNREAD.has(name)) unread = name;
        add(" ");
      },
      onclosetag(start, end) {
        if (nameAt(start, end) === unread) unread = "";
        add(" ");
      },
      onselfclosingtag() {
        if (unread === "svg") unread = "";
      },
      ontext(start, end) {
        add(html.slice(start, Math.min(end, start + MOST_TEXT)));
      },
      ontextentity(codePoint) {
        add(String.fromCodePoint(codePoint));
      },
      onattribdata: nothing,
      onattribentity: nothing,
      onattribend: nothing,
      onattribname: nothing,
      oncdata: nothing,
      oncomment: nothing,
      ondeclaration: nothing,
      onend: nothing,
      onopentagend: nothing,
      onprocessinginstruction: nothing,
    },
  );
  tokenizer.write(html);
  return [...new Set(text.match(/\p{L}[\p{L}\p{M}\p{N}]{2,}/gu))];
}
