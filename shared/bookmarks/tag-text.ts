/**
 * Reads and edits `tags`, a field that contains several tags in one text: "news, \"to read\" heart". Used by the
 * search, sorting, the tag field with its suggestions and the media player. Doesn't use the DOM.
 */

/** A tag and its position in the text, in UTF-16 units */
export interface TagToken {
  /** Without quotes */
  value: string;
  /** The normalized value, for comparing tags */
  key: string;
  start: number;
  /** After the closing quote */
  end: number;
  /** The opening quote character, or "" */
  quote: string;
}

/** A text after an edit, and the position of its caret */
export interface EditedText {
  value: string;
  caret: number;
}

/** Tags that are shown as an emoji */
export const EMOJI_TAGS = Object.freeze({
  heart: "\u2764\uFE0F",
  star: "\u2B50",
  fire: "\u{1F525}",
  moon: "\u{1F319}",
  lightning: "\u26A1",
  headphones: "\u{1F3A7}",
});
export type EmojiTag = keyof typeof EMOJI_TAGS;

const ALIASES: Record<EmojiTag, readonly string[]> = {
  heart: ["hearts"],
  star: ["stars"],
  fire: ["fires", "flame", "flames"],
  moon: ["moons"],
  lightning: ["bolt", "bolts"],
  headphones: ["headphone"],
};

const withoutVariation = (text: string) => text.replaceAll("\uFE0F", "");

/** All words that stand for an emoji, and the emoji themselves */
const emojiByWord = new Map(
  Object.entries(EMOJI_TAGS).flatMap(([tag, emoji]) =>
    [tag, withoutVariation(emoji), ...ALIASES[tag as EmojiTag]].map((word) => [word, emoji] as const),
  ),
);

const SEPARATOR = /[ \t\n\r,|;]/;
const QUOTE = /["`]/;

/** Returns a tag in the form in which tags are compared. */
export function normalizeTag(text: string | null | undefined): string {
  return (text ?? "").trim().toLowerCase();
}

/** Returns the emoji that a word or an emoji stands for. */
export function emojiForTag(text: string | null | undefined): string | undefined {
  return emojiByWord.get(withoutVariation(normalizeTag(text)));
}

/** Returns the tag's emoji, or the normalized tag. */
export function tagOrEmoji(text: string | null | undefined): string {
  return emojiForTag(text) ?? normalizeTag(text);
}

/** Whether a tag, or another word for its emoji, starts with the typed text */
export function tagMatchesPrefix(tag: string, prefix: string): boolean {
  const typed = normalizeTag(prefix);
  if (normalizeTag(tag).startsWith(typed)) return true;
  const emoji = emojiForTag(tag);
  if (!emoji) return false;
  const start = withoutVariation(typed);
  return [...emojiByWord].some(([word, other]) => other === emoji && word.startsWith(start));
}

/** Returns the tags of a text, in order. */
export function tokenizeTags(text: string | null | undefined): TagToken[] {
  const tags = text ?? "";
  const tokens: TagToken[] = [];
  let at = 0;
  while (at < tags.length) {
    if (SEPARATOR.test(tags[at]!)) {
      at++;
      continue;
    }
    const start = at;
    const quote = QUOTE.test(tags[at]!) ? tags[at++]! : "";
    let collected = "";
    while (at < tags.length && !(quote ? tags[at] === quote : SEPARATOR.test(tags[at]!))) {
      const next = tags[at + 1];
      if (quote && tags[at] === "\\" && (next === quote || next === "\\")) at++;
      collected += tags[at++];
    }
    if (quote && at < tags.length) at++;
    const value = collected.trim();
    if (value) tokens.push({ value, key: normalizeTag(value), start, end: at, quote });
  }
  return tokens;
}

/** Returns the tags of a text as they are written, without quotes. */
export function tagTokenKeys(text: string | null | undefined): string[] {
  return tokenizeTags(text).map((token) => token.value);
}

/** Returns the tags of a text without duplicates. */
export function uniqueTagTokens(text: string | null | undefined): TagToken[] {
  const seen = new Set<string>();
  return tokenizeTags(text).filter(({ key }) => key && !seen.has(key) && seen.add(key));
}

/** Returns the tag at the caret, or an empty one at this position. */
export function tagTokenAtCaret(text: string, caret: number = text.length): TagToken {
  const at = caretWithin(text, caret);
  const token = tokenizeTags(text).find(({ start, end }) => start <= at && at <= end);
  return token ?? { value: "", key: "", start: at, end: at, quote: "" };
}

/** Replaces the tag that is being typed, unless the text already contains the new one. */
export function replaceTagAtCaret(text: string, tag: string, caret: number = text.length): EditedText {
  const formatted = formatTag(tag);
  if (!formatted || hasTag(text, tag)) return { value: text, caret: caretWithin(text, caret) };
  const token = tagTokenAtCaret(text, caret);
  const before = text.slice(0, token.start).trimEnd();
  const after = text.slice(token.end).trimStart();
  const start = (before && `${before} `) + formatted;
  return { value: start + (after && ` ${after}`), caret: start.length };
}

/** Adds a tag at the end, unless the text already contains it. */
export function appendTag(text: string, tag: string): EditedText {
  if (!normalizeTag(tag) || hasTag(text, tag)) return { value: text, caret: text.length };
  let rest = text.trimEnd();
  const last = tokenizeTags(`${rest} `).at(-1);
  // Close an open quote first, or the new tag would become part of the last one.
  if (last && last.end > rest.length) rest = rest.slice(0, last.start) + formatTag(last.value);
  return replaceTagAtCaret(rest && `${rest} `, tag);
}

/** Returns a text that contains these tags without duplicates. */
export function writeTags(tags: readonly string[]): string {
  const byKey = new Map<string, string>();
  for (const tag of tags) if (tag.trim() && !byKey.has(normalizeTag(tag))) byKey.set(normalizeTag(tag), formatTag(tag));
  return [...byKey.values()].join(" ");
}

/** Returns the tag whose items the media player plays. */
export function mediaPlayerTagOf(account: { settings?: { ui?: Record<string, unknown> } }): EmojiTag {
  const tag = account.settings?.ui?.["mediaPlayerTag"];
  return typeof tag === "string" && Object.hasOwn(EMOJI_TAGS, tag) ? (tag as EmojiTag) : "heart";
}

function hasTag(text: string, tag: string): boolean {
  const key = normalizeTag(tag);
  return tokenizeTags(text).some((token) => token.key === key);
}

/** Returns a tag with quotes if it would otherwise be read as several. */
function formatTag(tag: string): string {
  const value = tag.trim();
  return SEPARATOR.test(value) || QUOTE.test(value) ? `"${value.replace(/["\\]/g, "\\$&")}"` : value;
}

function caretWithin(text: string, caret: number): number {
  return Math.min(Math.max(Number(caret) || 0, 0), text.length);
}
