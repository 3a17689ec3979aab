/*
 * Holds the topics, the name patterns and their translations to fixed rules of form. Most checks
 * run a rule over the real catalog and collect the offending ids or texts in a list that must be
 * empty. The names of each language except English are then matched against the same ids, so a new
 * topic or pattern also needs its translations.
 */
import { describe, expect, it } from "vitest";
import { LANGUAGES } from "../../../shared/language/index.ts";
import { wordsFromValue } from "../engine/words.ts";
import { categoryNames, folderCategoryAssociations, folderWildcardAssociations } from "./index.ts";

const phrase = (text: string) => wordsFromValue(text).join(" ");
/**
 * Returns each occurrence after the first: for a, b, a the last index is 2 but `indexOf` gives 0,
 * so the result is a.
 */
const repeated = (texts: readonly string[]) => texts.filter((text, index) => texts.indexOf(text) !== index);
/** The ids of topics that break a rule. Each test expects an empty list, so a failure names the topics at fault. */
const breaking = (rule: (category: (typeof folderCategoryAssociations)[number]) => boolean) =>
  folderCategoryAssociations.filter(rule).map(({ id }) => id);

describe("topics", () => {
  it("have unique ids and names", () => {
    expect(breaking(({ id }) => !/^[a-z0-9]+(-[a-z0-9]+)*$/.test(id))).toEqual([]);
    expect(repeated(folderCategoryAssociations.map(({ id }) => id))).toEqual([]);
    expect(repeated(folderCategoryAssociations.map(({ label }) => label.toLowerCase()))).toEqual([]);
  });

  it("have lists of the right length, without repetitions", () => {
    const bounds = { aliases: [2, 3], signals: [2, 10], domains: [1, 5], terms: [5, 31] } as const;
    for (const [name, [least, most]] of Object.entries(bounds)) {
      const list = name as keyof typeof bounds;
      expect(breaking((category) => category[list].length < least || category[list].length > most)).toEqual([]);
      expect(breaking((category) => repeated(category[list]).length > 0)).toEqual([]);
    }
  });

  it("are written as the engine compares them", () => {
    // A name starts with a capital, a digit, "e-", or lowercase letters followed by a capital, as
    // in "iOS". "web design" would fail.
    expect(
      breaking(({ label, aliases }) =>
        [label, ...aliases].some((name) => !/^(\p{Lu}|\d|\p{Ll}+-?\p{Lu}|e-)/u.test(name)),
      ),
    ).toEqual([]);
    expect(
      breaking(({ signals, terms }) =>
        [...signals, ...terms].some((text) => !text || text !== text.toLowerCase().trim()),
      ),
    ).toEqual([]);
    expect(
      breaking(({ domains }) => domains.some((host) => !/^(?!www\.)([a-z0-9-]+\.)+[a-z]{2,}$/.test(host))),
    ).toEqual([]);
  });

  it("have names and signals that can be found in a page's title", () => {
    // Counts the words that `wordsFromValue` leaves, not those written. A text fails if none
    // remain or more than three do.
    const lost = folderCategoryAssociations.flatMap(({ aliases, signals }) =>
      [...aliases, ...signals].filter((text) => !phrase(text) || phrase(text).split(" ").length > 3),
    );
    expect(lost).toEqual([]);
  });

  it("name at least three related topics, so that one folder leads to the next", () => {
    // Terms are compared with labels, not ids: "heating and cooling" counts as a neighbor,
    // "heating-cooling" wouldn't.
    const labels = new Set(folderCategoryAssociations.map(({ label }) => label.toLowerCase()));
    const neighbors = (terms: readonly string[], own: string) =>
      terms.filter((term) => labels.has(term) && term !== own.toLowerCase()).length;
    expect(breaking(({ label, terms }) => neighbors(terms, label) < 3)).toEqual([]);
  });
});

describe("names created from a bookmark's words", () => {
  it("come in pairs of patterns, each with two names", () => {
    expect(folderWildcardAssociations).toHaveLength(72);
    expect(repeated(folderWildcardAssociations.flatMap(({ id, pattern }) => [id, pattern]))).toEqual([]);
    // Positions matter here: with 72 entries, the partner of entry 4 is entry 40, 36 places
    // further on.
    expect(folderWildcardAssociations[4]).toEqual({
      id: "design-inspiration",
      pattern: "(*) Design",
      suggestions: ["$1 Inspiration", "$1 Ideas"],
    });
    expect(folderWildcardAssociations[40]).toMatchObject({
      id: "design-inspiration-prefix",
      pattern: "Design [for|of] (*)",
    });
    expect(folderWildcardAssociations[41]?.pattern).toBe("Training (*)");
  });
});

describe.each(LANGUAGES.filter((language) => language !== "en"))("names in %s", (language) => {
  it("exist for every topic, and are short and unique", async () => {
    const { categories = {} } = (await categoryNames(language)) ?? {};
    // Both sides are sorted because key order is irrelevant. Missing and surplus ids fail alike,
    // and so does a language without names, whose list is empty.
    expect(Object.keys(categories).sort()).toEqual(folderCategoryAssociations.map(({ id }) => id).sort());
    const names = Object.values(categories);
    expect(names.filter((name) => !name.trim() || name.length > 30 || /[/›]/.test(name))).toEqual([]);
    expect(repeated(names.map((name) => name.toLowerCase()))).toEqual([]);
  });

  it("exist for every pattern, with a placeholder for the word", async () => {
    const { wildcards = {} } = (await categoryNames(language)) ?? {};
    for (const { id } of folderWildcardAssociations) {
      expect(wildcards[id]).toEqual([expect.stringContaining("$1"), expect.stringContaining("$1")]);
    }
  });
});
