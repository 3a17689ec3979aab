/*
 * Checks how language choices from outside are corrected: unusable input must come back as "", 0
 * or undefined, never as an exception.
 */
import { describe, expect, it } from "vitest";
import { normalizeLanguageCode, normalizeLanguageModified, normalizeLanguageRecord } from "./language-record.ts";

describe("language records", () => {
  it("accepts the four languages with any region and case", () => {
    // The region is cut off at the hyphen after lowercasing, so "de-AT" becomes "de". "pt" isn't
    // in the list, and null is read as empty text.
    expect(["de-AT", "ES", "pt", "", null].map(normalizeLanguageCode)).toEqual(["de", "es", "", "", ""]);
  });

  it("reads a time from a number, from text in seconds or milliseconds, and from a date", () => {
    // Numbers are never scaled; only numeric texts below 100,000,000,000 count as seconds. The
    // next two texts lie on either side of that bound.
    expect(normalizeLanguageModified(5)).toBe(5);
    expect(normalizeLanguageModified("99999999999")).toBe(99_999_999_999_000);
    expect(normalizeLanguageModified("100000000000")).toBe(100_000_000_000);
    expect(normalizeLanguageModified("2026-01-02 03:04:05Z")).toBe(Date.UTC(2026, 0, 2, 3, 4, 5));
    for (const none of [0, -5, Number.POSITIVE_INFINITY, " ", "abc", undefined]) {
      expect(normalizeLanguageModified(none)).toBe(0);
    }
  });

  it("returns no record unless both fields are valid", () => {
    expect(normalizeLanguageRecord({ language: "de-at", modified: 5 })).toEqual({ language: "de", modified: 5 });
    expect(normalizeLanguageRecord({ language: "it", modified: 5 })).toBeUndefined();
    expect(normalizeLanguageRecord({ language: "de" })).toBeUndefined();
    expect(normalizeLanguageRecord(null)).toBeUndefined();
  });
});
