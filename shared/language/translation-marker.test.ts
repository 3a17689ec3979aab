/*
 * Checks how markers are recognized and replaced, above all where brackets or equals signs in the
 * English text resemble a marker's end.
 */
import { describe, expect, it } from "vitest";
import { markersIn, soleMarker, translateMarkers } from "./translation-marker.ts";

const GERMAN = { "8a014e": "jetzt", empty1: "" };

describe("translation markers", () => {
  it("accepts line breaks, brackets and equals signs in the English text", () => {
    // An end needs white space, "=", letters or digits and "]]" in direct succession. In the
    // fourth case, " =c]" has only one bracket, so the text continues up to " =x1]]".
    const cases: [string, string, string][] = [
      ["[[now =8a014e]]", "now", "8a014e"],
      ["[[{count} minute ago =95d257]]", "{count} minute ago", "95d257"],
      ["[[two\nlines\n=AB9]]", "two\nlines", "AB9"],
      ["[[a [b] =c] =x1]]", "a [b] =c]", "x1"],
      ["[[a =b c =x1]]", "a =b c", "x1"],
    ];
    for (const [marker, text, id] of cases) expect(soleMarker(marker)).toMatchObject({ text, id });
  });

  it("distinguishes a single marker from one within other text", () => {
    // The last two cases contain valid markers, but one starts after a space and the other is
    // followed by a second marker.
    for (const text of [
      "",
      "now",
      "[[now]]",
      "[[now =]]",
      "[[now=8a014e]]",
      " [[now =8a014e]]",
      "[[a =x1]][[b =x2]]",
    ]) {
      expect(soleMarker(text)).toBeUndefined();
    }
  });

  it("replaces each marker by its translation, or by its English text", () => {
    // "zz" isn't in the table, so its English text is shown, and the unclosed "[[" at the end is
    // kept.
    expect(translateMarkers("<b>[[now =8a014e]]</b>, [[then =zz]] [[", GERMAN)).toBe("<b>jetzt</b>, then [[");
    // Every object inherits "constructor", so this id only falls back to "own" because the table's
    // own keys alone count.
    expect(translateMarkers("[[blank =empty1]] [[own =constructor]]", GERMAN)).toBe("blank own");
  });

  it("quickly gives up on brackets that are never closed", () => {
    // The first search finds no end and stops the generator. Searching again from each of the
    // 500,000 openings would take far too long.
    expect([...markersIn("[[".repeat(500_000))]).toEqual([]);
  });
});
