/**
 * The words by which bookmarks and folders are compared: in lower case, without accents, in the singular. Doesn't use
 * the DOM, because a worker processes thousands of texts with it.
 */

/** Words that don't describe a text */
const STOP_WORDS = new Set(
  [
    "a an as at be by in is it of on or to com https http www the and for with from that this are your",
    // The same in other languages. Shorter words are ignored anyway.
    "der die das den dem des ein eine einen einer eines und oder fur mit von vom zum zur auf aus bei nach uber ist sind wie",
    "les des une pour dans avec sur par est sont aux vos nos",
    "los las una uno unos unas para con por del sus como sobre",
  ].flatMap((words) => words.split(" ")),
);

/** Short words with a meaning */
const SHORT_WORDS = new Set(
  "ab ad ai ar bi c4 cd ci ev fi fl hr ip js k6 ml no pc pi pr qa r tv ui ux vr xd 3d 4d".split(" "),
);

const IRREGULAR_SINGULARS = new Map([
  ["children", "child"],
  ["feet", "foot"],
  ["men", "man"],
  ["menus", "menu"],
  ["mice", "mouse"],
  ["movies", "movie"],
  ["people", "person"],
  ["teeth", "tooth"],
  ["women", "woman"],
]);
/** Words that end like a plural but aren't */
const NO_PLURALS = new Set(
  "atlas bias canvas chaos cosmos devops expressjs kubernetes macos nextjs nodejs series species status windows".split(
    " ",
  ),
);

const BEYOND_ASCII = /[^ -~]/;
const MARKS = /[\u0300-\u036f]/g;
const BETWEEN_WORDS = /[^\p{L}\p{N}]+/u;

/** Checks first, because most of the thousands of texts contain no accents */
export const withoutAccents = (text: string) =>
  BEYOND_ASCII.test(text) ? text.normalize("NFKD").replace(MARKS, "") : text;

/** The singular of an English word, derived from its ending */
export function singularizeWord(word: string): string {
  const irregular = IRREGULAR_SINGULARS.get(word);
  if (irregular) return irregular;
  if (NO_PLURALS.has(word)) return word;
  const { length } = word;
  if (length > 4 && word.endsWith("ies")) return /[aeiou]ies$/.test(word) ? word.slice(0, -1) : `${word.slice(0, -3)}y`;
  if (length > 5 && /(ches|shes|sses|xes|zes)$/.test(word)) return word.slice(0, -2);
  if (length > 4 && word.endsWith("s") && !/(ics|is|news|ss|us)$/.test(word)) return word.slice(0, -1);
  return word;
}

/** The words of one or more texts in order, including repetitions */
export function wordsFromValue(value: unknown): string[] {
  const text = Array.isArray(value) ? value.join(" ") : String(value ?? "");
  const pieces = withoutAccents(text.toLowerCase()).split(BETWEEN_WORDS);
  return pieces
    .filter((word) => (word.length > 2 || SHORT_WORDS.has(word)) && !STOP_WORDS.has(word))
    .map(singularizeWord);
}
