/*
 * Checks the merging of two versions of a text in two ways. The table fixes the exact result and
 * caret position for chosen conflicts, while the random test only compares which words remain,
 * whatever their order. A rule about order or blank lines is therefore only guarded by the table.
 */
import { expect, it, test } from "vitest";
import { mergeTextVersions } from "./merge-text-versions.ts";

// The columns are the case, the common earlier text, our version, their version and the result.
// "|" marks our caret and isn't part of the text. In the first case, their "3" comes before our
// "1" and their "4" before our "2", because their additions go first in each gap.
test.each([
  ["at both ends", "b", "1 b 2|", "3 b 4", "3 1 b 4 2|"],
  ["in one place", "Flour", "Flour\nMilk|", "Flour\nSalt", "Flour\nSalt\nMilk|"],
  ["in the last line and below it", "Milk ", "Milk and eggs|", "Milk \nSalt ", "Milk and eggs|\nSalt "],
  ["around a line break", "Milk\n", "Milk and eggs\nTea|", "Milk\nSalt", "Milk and eggs\nSalt\n\nTea|"],
  ["in the same line, and below it", "Milk", "Milk 2 l|", "Milk, eggs\nTea", "Milk, eggs 2 l|\nTea"],
  ["below an unfinished word", "We\n\n(2)", "We\nTea|\n(2)", "Went\n\n(2)", "Went\nTea|\n(2)"],
  ["below an unfinished line", "We \n\n(2)", "We \nTea or |\n\n(2)", "We met\n\n(2)", "We met\nTea or |\n\n(2)"],
  ["above and below an empty item", "1\n- ", "1\n- 2\n- \n- 4|", "1\n- 3", "1\n- 2\n- 3\n- 4|"],
  ["a word that is in several lines", "1 a", "0\n1 a\n2 a|", "1 a b", "0\n1 a b\n2 a|"],
  ["items with the same beginning", "Food\n", "Food\n- 2 kg|", "Food\n- 2 ", "Food\n- 2 \n\n- 2 kg|"],
  ["above the first line and in it", "b", "a b|", "1\nb", "1\na b|"],
  ["in an empty text", "", "Milk|", "Salt and pepper", "Salt and pepper\n\nMilk|"],
  ["sentences in an empty line", "Food\n", "Food\nMilk.|", "Food\nSalt.", "Food\nSalt.\n\nMilk.|"],
  ["over the same word", "100 g Flour", "200| g Flour", "300 g Flour, white", "300\n\n200| g Flour, white"],
  ["in a word and after it", "Fl", "Flour|", "Fl white", "Flour| white"],
  ["the same correction", "Milk 2 l", "Milk 3| l", "Milk 3 l", "Milk 3| l"],
  ["the same words in a new line", "Food", "Food\n2 l|", "Food\n2 l", "Food\n2 l\n2 l|"],
  ["the same words in an empty line", "Food\n", "Food\n2 l|", "Food\n2 l", "Food\n2 l\n\n2 l|"],
  ["the same beginning", "", "We need tea|", "We need", "We need\n\nWe need tea|"],
  ["the same beginning, without spaces", "", "牛乳|", "牛乳とパン", "牛乳とパン\n\n牛乳|"],
  ["beside words that others have deleted", "a b c", "a b new| c", "a c", "a new| c"],
  ["before words that others have deleted", "a b| c d", "a b| c d", "a d", "a| d"],
  ["without spaces", "日本", "日本語|", "新日本", "新日本語|"],
  ["beside emoji", "😀 a", "😁 a|", "😀 a b", "😁 a| b"],
])("merges the texts of two people who have written %s", (_case, before, ours, theirs, joined) => {
  // Nothing precedes the bar except text, so its index is also the caret's position once it has
  // been removed.
  const { positions, text } = mergeTextVersions(before.replace("|", ""), ours.replace("|", ""), theirs, [
    ours.indexOf("|"),
  ]);
  expect(`${text.slice(0, positions[0])}|${text.slice(positions[0])}`).toBe(joined);
});

it("keeps every added word once, and no deleted one", () => {
  // The fixed start value makes every run test the same texts, so a failure can be repeated. The
  // products stay below 2 ** 53 and are therefore exact.
  let state = 1;
  const random = (limit: number) => {
    state = (state * 48_271) % 2_147_483_647;
    return state % limit;
  };
  // The letter keeps the new words of both versions apart, such as "a0" and "b0", so each word in
  // the result can be traced to one writer.
  const write = (words: readonly string[], letter: string) => {
    const changed = [...words];
    for (let change = 0; change < 4; change++) {
      const at = random(changed.length + 1);
      // Two of three changes insert a word on average, and the others delete one or two. At the
      // end of the list, a deletion removes nothing.
      if (random(3)) changed.splice(at, 0, `${letter}${change}`);
      else changed.splice(at, 1 + random(2));
    }
    return changed;
  };
  for (let round = 0; round < 2000; round++) {
    const before = Array.from({ length: random(9) }, (_, index) => `w${index}`);
    const [ours, theirs] = [write(before, "a"), write(before, "b")];
    // All three texts use the same separator, so a round tests either a single line or one word
    // per line.
    const blank = random(2) ? " " : "\n";
    const [first, second, third] = [before, ours, theirs].map((words) => words.join(blank)) as [string, string, string];
    // A word of the earlier text may only remain if neither version has deleted it.
    const left = before.filter((word) => ours.includes(word) && theirs.includes(word));
    const added = [...ours, ...theirs].filter((word) => !before.includes(word));
    const { text } = mergeTextVersions(first, second, third);
    // Sorting ignores the order but keeps duplicates, so a word that was merged twice fails too.
    // The message shows the three texts of the failed round.
    expect(text.split(/\s+/).filter(Boolean).sort(), JSON.stringify([first, second, third])).toEqual(
      [...left, ...added].sort(),
    );
  }
});
