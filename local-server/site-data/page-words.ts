/** Extracts the visible words of a web page, for folder suggestions. The markup is untrusted. */
import { Tokenizer } from "htmlparser2";

/** The contents of these elements aren't text of the page. */
const UNREAD: ReadonlySet<string> = new Set(["head", "script", "style", "noscript", "template", "svg", "title"]);
/** The maximum length of text to read, in characters */
const MAX_TEXT_LENGTH = 50_000;
/** Longer than any name that is searched for */
const MAX_NAME_LENGTH = 30;

/** The words in a page's text, each once, in order */
export function readPageWords(html: string): string[] {
  let text = "";
  /** The current element whose content is skipped */
  let unread = "";
  const nameAt = (start: number, end: number) =>
    html.slice(start, Math.min(end, start + MAX_NAME_LENGTH)).toLowerCase();
  const add = (more: string) => {
    if (!unread) text += more;
    if (text.length > MAX_TEXT_LENGTH) tokenizer.pause();
  };
  const nothing = () => {};
  const tokenizer: Tokenizer = new Tokenizer(
    { decodeEntities: true },
    {
      onopentagname(start, end) {
        const name = nameAt(start, end);
        // The end tag of the head may be missing.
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
        add(html.slice(start, Math.min(end, start + MAX_TEXT_LENGTH)));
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
