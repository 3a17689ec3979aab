/** Derives a title from the words in a link's address, until its web page has been read. */

const SCHEME_AND_WWW = /^(?:https?|s?ftp):\/*(?:www\.)?/i;
/** A numeric host contains no words, and its last number isn't a top-level domain. */
const NUMERIC_HOST = /^\d+(?:\.\d+){3}(?::\d*)?$/;
/** Words that don't describe the page */
const EMPTY_WORDS: ReadonlySet<string> = new Set(["html"]);

/**
 * "https://www.example.org/news/tech-reviews" becomes "Example News Tech Reviews"; "" if the address itself is clearer.
 */
export function titleFromAddress(address: string): string {
  const [host = "", ...path] = address.replace(SCHEME_AND_WWW, "").split("/");
  if (NUMERIC_HOST.test(host) || /^mailto:/i.test(address)) return "";
  const labels = host.split(".").slice(0, -1);
  const ofHost = labels.filter((label, index) => isDescriptive(label) || (label && index === labels.length - 1));
  const ofPath = path
    .join("/")
    .split(/[^\p{L}\p{M}\p{N}\p{Join_C}]+/u)
    .filter(isWord);
  return [...ofHost, ...ofPath].map(capitalize).join(" ");
}

function isDescriptive(label: string): boolean {
  return label.length > 2 && !/^(?:www)?\d*$/i.test(label);
}

function isWord(text: string): boolean {
  const [first = "", ...rest] = text;
  const hasSoundCase = [text.toUpperCase(), text.toLowerCase(), first + rest.join("").toLowerCase()].includes(text);
  return (
    /^[\p{L}\p{M}\p{Join_C}]{3,14}$/u.test(text) &&
    hasSoundCase &&
    !/www/i.test(text) &&
    !EMPTY_WORDS.has(text.toLowerCase())
  );
}

function capitalize([first = "", ...rest]: string): string {
  return first.toUpperCase() + rest.join("");
}
