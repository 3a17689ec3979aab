/*
 * Checks how changes to a document are described, applied to a later version in either direction,
 * and how two versions with a common base are merged. Most tests write documents in a short
 * notation and compare only the texts of the result, so that ids and other fields matter just
 * where a test looks at whole sections. Undo is tested as a description of the step from an older
 * to a newer version, applied towards "before" to whatever the document contains now. The merging
 * tests pass the base first, then the local and the remote version, and the order matters: in
 * several cases the result depends on which side is which.
 */
import { describe, expect, test } from "vitest";
import type { DocumentSection, DocumentValue } from "./document-value.ts";
import {
  applySectionChanges,
  describeLastingChanges,
  describeSectionChanges,
  mergeDocumentValues,
} from "./section-changes.ts";

/** A document of paragraphs, written as "id:text" */
const of = (...sections: string[]): DocumentValue => ({
  title: "",
  sections: sections.map((section): DocumentSection => {
    // Only the first two pieces are used, so a text in this notation can't contain a colon. "a:"
    // is an empty paragraph, and ":one" has an empty id.
    const [id, text] = section.split(":");
    return { id: id!, type: "paragraph", text: text! };
  }),
});
/**
 * A card has no text, so `texts` shows it as "bookmark".
 */
const card: DocumentSection = { id: "card", type: "bookmark", bookmarkId: 1, title: "", url: "https://example.org" };
const texts = (value: DocumentValue) =>
  value.sections.map((section) => ("text" in section ? section.text : section.type));

describe("undo and redo", () => {
  test("convert each version to the other", () => {
    const older = of("a:one", "b:two", "c:three");
    const newer = of("a:one", "x:new", "y:newer", "b:two!", "z:last");
    const changes = describeSectionChanges(older, newer);
    // "a" is the same in both versions and isn't listed. "b" was changed, "c" deleted, and the
    // others are new.
    expect(changes.ids).toEqual(["b", "c", "x", "y", "z"]);
    expect(applySectionChanges(newer, changes, "before")).toEqual(older);
    expect(applySectionChanges(older, changes, "after")).toEqual(newer);
    // Unchanged sections have to remain the same objects, not just equal ones. Merging moved text
    // compares sections by identity to skip the unchanged beginning and end of a document.
    expect(applySectionChanges(newer, changes, "before").sections[0]).toBe(newer.sections[0]);
  });

  test("don't affect what others have written", () => {
    const undo = (before: string, after: string, now: string) =>
      texts(applySectionChanges(of(now), describeSectionChanges(of(before), of(after)), "before"));
    // Only "zero" is taken back. The "two" that was written later remains.
    expect(undo("a:one", "a:zero one", "a:zero one two")).toEqual(["one two"]);
    // The change wrote "ones", but the word has become "oneself" since. Removing the "s" would
    // damage a word that somebody else has written, so nothing is undone.
    expect(undo("a:one", "a:ones", "a:oneself")).toEqual(["oneself"]);
    // A paragraph was split within a word, and another user has changed the first half. The second half stays in its
    // paragraph.
    const cut = describeSectionChanges(of("a:onetwo"), of("a:one", "b:two"));
    expect(texts(applySectionChanges(of("a:ones", "b:two"), cut, "before"))).toEqual(["ones", "two"]);
    // The same with a title: "B" was cut from "PlanB" into a paragraph of its own. As the title is
    // "Planet" now, undoing must neither change it nor delete the paragraph, or the "B" would be
    // lost.
    const cutTitle = describeSectionChanges({ ...of("a:1"), title: "PlanB" }, { ...of("b:B", "a:1"), title: "Plan" });
    const renamed = { ...of("b:B", "a:1"), title: "Planet" };
    expect(applySectionChanges(renamed, cutTitle, "before")).toEqual(renamed);
    // The section was new, and another user has continued it.
    const changes = describeSectionChanges(of("a:one"), of("a:one", "b:two"));
    // Undoing removes "two", but not the whole section, because "three" isn't part of the change.
    expect(texts(applySectionChanges(of("a:one", "b:two three"), changes, "before"))).toEqual(["one", "three"]);
  });
});

describe("merging", () => {
  const merge = (base: DocumentValue, local: DocumentValue, remote: DocumentValue) =>
    texts(mergeDocumentValues(base, local, remote));

  test("keeps the position of a changed section, and inserts a new one before its neighbor", () => {
    expect(merge(of("a:one"), of("a:one!"), of("a:one", "b:two", "c:three"))).toEqual(["one!", "two", "three"]);
    // Both have inserted a section in the same gap. The remote one comes first, and the local one
    // directly before "b".
    expect(merge(of("a:1", "b:2"), of("a:1", "x:new", "b:2"), of("a:1", "y:other", "b:2"))).toEqual([
      "1",
      "other",
      "new",
      "2",
    ]);
  });

  test("prefers deletions, but never results in an empty document", () => {
    // The deletion wins on either side, even though the other one has added "3" to the paragraph.
    expect(merge(of("a:1", "b:2"), of("a:1", "b:2 3"), of("a:1"))).toEqual(["1"]);
    expect(merge(of("a:1", "b:2"), of("a:1"), of("a:1", "b:2 3"))).toEqual(["1"]);
    // Each side has deleted what the other has kept. Following both would leave no section, so the
    // remote one stays.
    expect(merge(of("a:1", "b:2"), of("a:1"), of("b:2"))).toEqual(["2"]);
    // "a" is unchanged where "b" is missing, so "b" was deleted, not joined to it. The full stops
    // must not make this look like moved text.
    expect(merge(of("a:1.", "b:2."), of("a:1."), of("a:1.", "b:2. 3"))).toEqual(["1."]);
  });

  test("keeps both versions of words that both have changed, and all others once", () => {
    // "one" became "ones" here and "once" there. Both remain, the remote word first, while "0" and
    // "3" were each added by one side and appear once.
    expect(merge(of("a:1 one 2"), of("a:1 ones 2 3"), of("a:0 1 once 2"))).toEqual(["0 1 once ones 2 3"]);
    const titled = (title: string) => ({ ...of("a:1"), title });
    expect(mergeDocumentValues(titled("Plan"), titled("Plans"), titled("Planet")).title).toBe("Planet Plans");
  });

  test("keeps punctuation marks at their words, and treats emoji like words", () => {
    // The full stop after "One" belongs to that word and must not be repeated or end up behind
    // "Two".
    expect(merge(of("a:One."), of("a:One. Two."), of("a:One.", "b:New."))).toEqual(["One. Two.", "New."]);
    expect(merge(of("a:(1)"), of("a:(1) (2)"), of("a:(1)", "b:(3)"))).toEqual(["(1) (2)", "(3)"]);
    // One side has joined the paragraphs while the other has added "fresh" to the second. The
    // emoji has to be recognized as the same word in both places, or it would appear twice.
    expect(merge(of("a:🥕", "b:🍞"), of("a:🥕 🍞"), of("a:🥕", "b:🍞 fresh"))).toEqual(["🥕 🍞 fresh"]);
    expect(merge(of("a:✅", "b:❤️"), of("a:✅ ❤️"), of("a:✅", "b:❤️ you"))).toEqual(["✅ ❤️ you"]);
  });

  test("keeps the sentences of two people in one piece who write in the same place", () => {
    // Here the local sentence comes first, unlike the changed words above. What matters is that
    // neither is interrupted by the other.
    expect(merge(of("a:1."), of("a:1. Two."), of("a:1. Three."))).toEqual(["1. Two. Three."]);
    expect(merge(of("a:"), of("a:牛乳。"), of("a:卵。"))).toEqual(["牛乳。卵。"]);
    // The full stop stays at "One", though the other side has added "(1)" in the same place.
    expect(merge(of("a:One"), of("a:One (1)"), of("a:One."))).toEqual(["One. (1)"]);
    const first = merge(of("a:May"), of("a:May We need milk."), of("a:May or "));
    expect(first).toEqual(["May We need milk. or "]);
    // The merged text is used as the next remote version. `first` has a single element, so the
    // template string contains just its text. "June." must follow the "or" it was written after,
    // not the sentence in between.
    expect(merge(of("a:May or "), of("a:May or June."), of(`a:${first}`))).toEqual(["May We need milk. or June."]);
  });

  test("adds text once if one version only contains its beginning, up to the middle of a word", () => {
    // "thr" is the beginning of "three", so the shorter version counts as an earlier state of the
    // longer one and adds nothing.
    expect(merge(of("a:1"), of("a:1 two thr"), of("a:1 two three four"))).toEqual(["1 two three four"]);
    expect(merge(of("a:1"), of("a:1 two three"), of("a:1 two"))).toEqual(["1 two three"]);
    // The same applies to a new paragraph that both versions have under one id.
    expect(merge(of("a:1"), of("a:1", "b:tw"), of("a:1", "b:two three"))).toEqual(["1", "two three"]);
  });

  test("treats characters for internal use and unusual ids like any others", () => {
    // The ids are an empty string and a hyphen, and U+FDD0 is a code point that Unicode reserves
    // for internal use. It must survive in the text.
    expect(merge(of(":one", "-:two"), of(":one \uFDD0", "-:two"), of(":0 one", "-:two 3"))).toEqual([
      "0 one \uFDD0",
      "two 3",
    ]);
  });

  test("merges a long text without spaces", () => {
    const text = "長い文章".repeat(25_000);
    // The text has 100,000 characters and no spaces to divide it into words. One side changes
    // every fourth character, which makes 25,000 separate changes, and the other only adds two
    // characters at the end.
    const [ours, theirs] = [text.replaceAll("長", "短"), `${text}です`];
    expect(merge(of(`a:${text}`), of(`a:${ours}`), of(`a:${theirs}`))).toEqual([`${ours}です`]);
  });

  test("keeps text once if both have split the same paragraph, or one has joined it to the previous one", () => {
    // Both splits remain, one after "1" and one after "2", and the "4" is added to the last part.
    expect(merge(of("a:1 2 3"), of("a:1 ", "x:2 3"), of("a:1 2 ", "y:3 4"))).toEqual(["1 ", "2 ", "3 4"]);
    const [above, below] = of("a:1 ", "x:2 3").sections;
    const withCard = { title: "", sections: [above!, card, below!] };
    // With a card between the halves, the text below it must stay below it.
    expect(merge(of("a:1 2 3"), withCard, of("a:1 2 ", "y:3 4"))).toEqual(["1 ", "bookmark", "2 ", "3 4"]);
    // The "3" was written in a paragraph that the other side has joined to "a", so it has to
    // follow its text there.
    expect(merge(of("a:1", "b:2"), of("a:1", "b:2 3"), of("a:1 2"))).toEqual(["1 2 3"]);
    expect(merge(of("a:1 ", "b:2"), of("a:1 2"), of("a:1 ", "b:2 3"))).toEqual(["1 2 3"]);
    // The remote side has deleted "a", but its "1" is now part of the word "12" and stays.
    expect(merge(of("a:1", "b:2 3"), of("a:12 3"), of("b:2 3"))).toEqual(["12 3"]);
    // Others have added a paragraph between the joined ones.
    expect(merge(of("a:1", "b:  2\n"), of("a:1  2\n"), of("a:1", "x:new", "b:  2\n"))).toEqual(["1", "new", "  2\n"]);
    // Both have restored a deleted paragraph, and one has joined the next one to it.
    expect(merge(of("a:1", "c:3"), of("a:1 4", "b:2 3"), of("a:1", "b:0", "c:3"))).toEqual(["1 4", "0 2 3"]);
  });

  test("keeps a deleted paragraph that both have restored in different places once, or both texts if they differ", () => {
    // Both copies have the same id and text, so one is enough. It stays in the first of the two
    // places.
    expect(merge(of("a:1", "c:3"), of("a:1", "b:2", "c:3"), of("a:1", "c:3", "b:2"))).toEqual(["1", "2", "3"]);
    // The two versions of "b" contain "2" and "4", so neither may be dropped. The check of the ids
    // below makes sure that the copies don't share one.
    const merged = mergeDocumentValues(of("a:1", "c:3"), of("a:0 1", "b:2", "c:3"), of("a:1 5", "c:3", "b:4"));
    expect(texts(merged)).toEqual(["0 1 5", "2", "3", "4"]);
    expect(new Set(merged.sections.map(({ id }) => id)).size).toBe(4);
  });

  test("keeps a card once that one user has moved while another has changed the text around it", () => {
    const [one, two] = of("a:1", "b:2").sections;
    // The moved card has a new id, so it can only be recognized by its other content. In the third
    // version it has kept its id and merely stands in another place.
    const [base, moved, reordered] = [
      [one!, card, two!],
      [{ ...card, id: "moved" }, one!, two!],
      [one!, two!, card],
    ].map((sections) => ({ title: "", sections }));
    expect(merge(base!, moved!, reordered!)).toEqual(["bookmark", "1", "2"]);
    // Both have moved it, or one of them undoes an earlier move.
    const movedElsewhere = { title: "", sections: [one!, two!, { ...card, id: "elsewhere" }] };
    // If both have given it a new id and place, the remote place counts.
    expect(merge(base!, moved!, movedElsewhere)).toEqual(["1", "2", "bookmark"]);
    // Undoing the first move must neither bring the card back to the middle nor add a second one,
    // as it has been moved again since.
    const undone = applySectionChanges(movedElsewhere, describeSectionChanges(base!, moved!), "before");
    expect(texts(undone)).toEqual(["1", "2", "bookmark"]);
    // Both have added a card for the same bookmark.
    expect(merge(of("a:1", "b:2"), moved!, movedElsewhere)).toEqual(["bookmark", "1", "2", "bookmark"]);
  });

  test("keeps what was written in an empty paragraph while another window deleted it", () => {
    // An exception to the rule that deletions win: the deleted paragraph was empty, so whoever
    // deleted it didn't mean the text that is in it now.
    expect(merge(of("a:", "b:1"), of("a:new", "b:1"), of("b:1"))).toEqual(["new", "1"]);
    expect(merge(of("a:1", "b:"), of("a:1"), of("a:1", "b:new"))).toEqual(["1", "new"]);
  });

  test("keeps changes that are applied after others have joined their section to the one above", () => {
    const changes = describeLastingChanges(of("a:1", "b:2", "c:3"), of("a:1", "b:2 new", "c:3"));
    // Section "b" no longer exists, but its "2" is found at the end of "a", and "new" is added
    // there.
    expect(texts(applySectionChanges(of("a:1 2", "c:3"), changes, "after", "merge"))).toEqual(["1 2 new", "3"]);
    // Each has deleted what the other has kept.
    const emptied = describeLastingChanges(of("a:1", "b:2"), of("a:"));
    // The changes delete "b" and empty "a", which is already gone. Applying them fully would leave
    // nothing, so "b" keeps its present text.
    expect(texts(applySectionChanges(of("b:2 3"), emptied, "after", "merge"))).toEqual(["2 3"]);
  });

  test("keeps the items of a list together, with what was written in them while another window moved them", () => {
    // The first character of a text is the id of its item, so "two" and "two three" are versions
    // of one item. Texts must not be empty, and two items of a list need different first
    // characters.
    const list = (id: string, ...texts: string[]): DocumentSection => {
      return {
        id,
        type: "list",
        style: "bullet",
        items: texts.map((text) => ({ id: text[0]!, text, checked: false })),
      };
    };
    // "p" occurs twice on purpose: these are two versions of one paragraph, used in different
    // documents.
    const [paragraph, joined, pasted] = of("p:one", "p:one two", "n:new").sections;
    const mergeSections = (...versions: DocumentSection[][]) => {
      const [base, local, remote] = versions.map((sections) => ({ title: "", sections }));
      return mergeDocumentValues(base!, local!, remote!).sections;
    };
    const [before, edited] = [list("l", "two", "four"), list("l", "two three", "four five")];
    // Backspace at the beginning of the list
    expect(mergeSections([paragraph!, before], [joined!, list("l", "four")], [paragraph!, edited])).toEqual([
      { ...paragraph, text: "one two three" },
      list("l", "four five"),
    ]);
    // Text pasted into the middle of the list
    const afterPaste = [list("l", "two"), pasted!, list("m", "four")];
    // The paste has moved "four" to the new list "m". The "five" that was added in the old list
    // must follow the item there.
    expect(mergeSections([before], afterPaste, [edited])).toEqual([
      list("l", "two three"),
      pasted,
      list("m", "four five"),
    ]);
    // Undoing that
    const [older, newer] = [[before], afterPaste].map((sections) => ({ title: "", sections }));
    const present = { title: "", sections: [list("l", "two"), pasted!, list("m", "four five", "six")] };
    // The second list disappears again, but "five" and the item "six" were added after the paste,
    // so they have to return to "l" with the rest.
    const undone = applySectionChanges(present, describeSectionChanges(older!, newer!), "before");
    expect(undone.sections).toEqual([list("l", "two", "four five", "six")]);
    // Undoing a word in an item that others have moved to another list since
    const [typed, other] = [list("l", "four five"), list("m", "six")];
    const word = describeSectionChanges(
      { title: "", sections: [list("l", "four"), other] },
      { title: "", sections: [typed, other] },
    );
    const joinedLists = { title: "", sections: [list("m", "six", "four five")] };
    // The change was made in list "l", which is gone. The item is found by its id in "m", and only
    // "five" is removed from it.
    expect(applySectionChanges(joinedLists, word, "before").sections).toEqual([list("m", "six", "four")]);
    // Items with the same id and text in two lists
    const [first, second, longer] = [list("l", "two"), list("m", "two"), list("l", "two", "four")];
    const both = mergeSections([first, second], [first, second, pasted!], [longer, second]);
    // `toMatchObject` leaves the id of the item in "m" open. It only has to remain in its own list
    // with its text.
    expect(both).toMatchObject([longer, { id: "m", items: [{ text: "two" }] }, pasted!]);
    const [whole, cut] = [longer, list("l", "four")].map((own) => ({ title: "", sections: [own, second] }));
    // The deleted item has to return to "l" even though "m" contains one with the same id and
    // text.
    expect(applySectionChanges(cut!, describeSectionChanges(whole!, cut!), "before")).toEqual(whole);
    // New items at both ends, and paragraphs above and below the list
    const longest = list("l", "0", "two", "four", "six");
    const [above, below] = of("above:1", "below:2").sections;
    expect(mergeSections([before], [longest], [above!, before, below!])).toEqual([above, longest, below]);
    // The same with the sides exchanged: new sections around the list and new items at its ends
    // don't get mixed up, whoever added them.
    expect(mergeSections([before], [above!, before, below!], [longest])).toEqual([above, longest, below]);
  });

  test("merges lists item by item, with ticks and styles from whoever changed them", () => {
    // A "+" at the end marks a ticked item and isn't part of its text, so "c+" is the item "c"
    // with a tick. The first character is the id again.
    const list = (style: "bullet" | "checklist", ...items: string[]): DocumentValue => ({
      title: "",
      sections: [
        {
          id: "l",
          type: "list",
          style,
          items: items.map((item) => ({ id: item[0]!, text: item.replace("+", ""), checked: item.endsWith("+") })),
        },
      ],
    });
    const merged = mergeDocumentValues(
      list("bullet", "a", "b", "c"),
      list("bullet", "a+", "b", "x", "c one"),
      list("checklist", "a two", "c+", "d"),
    );
    // "a" gets its tick from one side and "two" from the other, and "c" the other way round. "b"
    // was deleted remotely, "x" and "d" are new, and the style comes from the only side that
    // changed it.
    expect(merged).toEqual(list("checklist", "a two+", "x", "c one+", "d"));
  });
});
