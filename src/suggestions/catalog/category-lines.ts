/**
 * The form in which topics are written down. Five lines make one: its id and its name; other names; what points to it: products,
 * services, short phrases; its sites; words of its subject, among them the names of its neighbours. A comma ends an entry.
 *
 *     sourdough: Sourdough
 *       Sourdough Baking, Sourdough Bread
 *       sourdough starter, levain, banneton
 *       theperfectloaf.com
 *       bread, baking, fermentation, bulk fermentation, wild yeast
 */

/** A topic that a folder could be about. Never changed: what is computed from it is kept. */
export interface FolderCategory {
  readonly id: string;
  /** The name of its folder, in English. */
  readonly label: string;
  readonly aliases: readonly string[];
  /** Each of them is enough to suggest the topic when a page's title has it. */
  readonly signals: readonly string[];
  /** Hosts without "www."; those below them count as well. */
  readonly domains: readonly string[];
  readonly terms: readonly string[];
}

const LINES = 5;

/** The topics that are written in `text`. */
export function categoriesFromLines(text: string): FolderCategory[] {
  const lines = text.split("\n").filter((line) => line.trim());
  return Array.from({ length: Math.ceil(lines.length / LINES) }, (_, index) => {
    const [title = "", ...lists] = lines.slice(index * LINES, (index + 1) * LINES);
    const [id = "", label = ""] = title.split(": ");
    const [aliases = [], signals = [], domains = [], terms = []] = lists.map((line) => line.trim().split(", "));
    return { id, label, aliases, signals, domains, terms };
  });
}
