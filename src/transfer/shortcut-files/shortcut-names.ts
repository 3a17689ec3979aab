/** Turns the titles of bookmarks into names for files and folders that are valid on every system. */

/** In UTF-16 units, as file systems count them */
const MAX_NAME_LENGTH = 80;
const MAX_PATH_LENGTH = 220;
/** Even deep inside the tree, names can have this length. */
const MIN_NAME_LENGTH = 24;

// biome-ignore lint/suspicious/noControlCharactersInRegex: these characters aren't allowed on any file system.
const FORBIDDEN = /[<>:"/\\|?*\u0000-\u001f]/g;
const RESERVED = /^(?:con|prn|aux|nul|com[1-9]|lpt[1-9])$/i;

function withoutEnd(name: string): string {
  return name.replace(/[. ]+$/, "");
}

function clean(name: string, fallback: string): string {
  const text = withoutEnd(name.normalize("NFC").replace(FORBIDDEN, " ").replace(/\s+/g, " ").trim()) || fallback;
  return RESERVED.test(text.split(".")[0]!.trim()) ? `_${text}` : text;
}

/** Shortens a name without cutting a character in half. */
function cut(name: string, limit: number): string {
  if (name.length <= limit) return name;
  const isHalf = /[\uD800-\uDBFF]/.test(name[limit - 1]!);
  return withoutEnd(name.slice(0, isHalf ? limit - 1 : limit)) || "_";
}

/** Makes the names within one directory unique. Systems treat "News" and "news" as the same name. */
export class ShortcutNames {
  readonly #directory: string;
  readonly #used: Set<string>;
  /**
   * The last number that was added to each name. Without it, a thousand links with the same name would count from the
   * start each time.
   */
  readonly #numbers = new Map<string, number>();

  constructor(directory: string, used: readonly string[] = []) {
    this.#directory = directory;
    this.#used = new Set(used);
  }

  /** Returns the path for a new entry. `fallback` is used if the name is empty. */
  take(name: string, extension: string, fallback: string): string {
    const start = this.#directory && `${this.#directory}/`;
    const room = Math.max(MIN_NAME_LENGTH, MAX_PATH_LENGTH - start.length - extension.length);
    const limit = Math.max(1, Math.min(MAX_NAME_LENGTH - extension.length, room));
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
