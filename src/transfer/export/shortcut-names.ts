/** Names for files and folders that every system takes, made of what people have called their bookmarks. */

/** In UTF-16 units, as file systems count. */
const LONGEST_NAME = 80;
const LONGEST_PATH = 220;
/** Deep down a name keeps at least so much. */
const LEAST_NAME = 24;

// biome-ignore lint/suspicious/noControlCharactersInRegex: No file system takes them.
const FORBIDDEN = /[<>:"/\\|?*\u0000-\u001f]/g;
const RESERVED = /^(?:con|prn|aux|nul|com[1-9]|lpt[1-9])$/i;

function withoutEnd(name: string): string {
  return name.replace(/[. ]+$/, "");
}

function clean(name: string, fallback: string): string {
  const text = withoutEnd(name.normalize("NFC").replace(FORBIDDEN, " ").replace(/\s+/g, " ").trim()) || fallback;
  return RESERVED.test(text.split(".")[0]!.trim()) ? `_${text}` : text;
}

/** The start of a name; no character is cut in two. */
function cut(name: string, limit: number): string {
  if (name.length <= limit) return name;
  const isHalf = /[\uD800-\uDBFF]/.test(name[limit - 1]!);
  return withoutEnd(name.slice(0, isHalf ? limit - 1 : limit)) || "_";
}

/** Hands out the names within one directory, each once. Systems take "News" and "news" for the same. */
export class ShortcutNames {
  readonly #directory: string;
  readonly #used: Set<string>;
  /** The number that a name had last: a thousand links of one name are no reason to count from the start. */
  readonly #numbers = new Map<string, number>();

  constructor(directory: string, used: readonly string[] = []) {
    this.#directory = directory;
    this.#used = new Set(used);
  }

  /** The path of a new entry. `fallback` is the name of what has none. */
  take(name: string, extension: string, fallback: string): string {
    const start = this.#directory && `${this.#directory}/`;
    const room = Math.max(LEAST_NAME, LONGEST_PATH - start.length - extension.length);
    const limit = Math.max(1, Math.min(LONGEST_NAME - extension.length, room));
    const wanted = cut(clean(name, fallback), limit);
    let candidate = wanted + extension;
    const key = candidate.toLowerCase();
    for (let number = this.#numbers.get(key) ?? 2; this.#used.has(candidate.toLowerCase()); number++) {
      const suffix = ` (${number})`;
      candidate = cut(wanted, Math.max(1, limit - suffix.length)) + suffix + extension;
      this.#numbers.set(key, number + 1);
    }
    this.#used.add(candidate.toLowerCase());
    return start + candidate;
  }
}
