/**
 * The notation for topics. Each topic has five lines: its id and name; other names; terms that suggest it, such as
 * products, services and short phrases; its web sites; and words on the subject, including the names of related topics.
 * Entries are separated by commas.
 *
 *     sourdough: Sourdough
 *       Sourdough Baking, Sourdough Bread
 *       sourdough starter, levain, banneton
 *       theperfectloaf.com
 *       bread, baking, fermentation, bulk fermentation, wild yeast
 */

/** A topic that a folder could be about. Immutable, because data derived from it is cached. */
export interface FolderCategory {
  readonly id: string;
  /** The English name for its folder */
  readonly label: string;
  readonly aliases: readonly string[];
  /** Each of them is sufficient to suggest the topic if a page's title contains it. */
  readonly signals: readonly string[];
  /** Hosts without "www.". Their subdomains count too. */
  readonly domains: readonly string[];
  readonly terms: readonly string[];
}

const LINES = 5;

/** Parses the topics in a text. */
export function categoriesFromLines(text: string): FolderCategory[] {
  const lines = text.split("\n").filter((line) => line.trim());
  return Array.from({ length: Math.ceil(lines.length / LINES) }, (_, index) => {
    const [title = "", ...lists] = lines.slice(index * LINES, (index + 1) * LINES);
    const [id = "", label = ""] = title.split(": ");
    const [aliases = [], signals = [], domains = [], terms = []] = lists.map((line) => line.trim().split(", "));
    return { id, label, aliases, signals, domains, terms };
  });
}
