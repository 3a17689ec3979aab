/*
 * Checks that drafts are completed from missing, stored or extracted data, and that their
 * signature follows only what influences suggestions. The stored form must survive JSON and a
 * second pass unchanged. The permitted numbers of suggestions are tested here too.
 */
import { expect, it } from "vitest";
import { normalizeAddHelperRecommendationLimit } from "../engine/suggestion-limit.ts";
import { draftFromExtractedPageData, recommendationDraftSignature, sanitizeDraft } from "./draft.ts";

it("creates a complete draft from nothing", () => {
  // Without a stored time, the draft takes the current one, so only a lower bound can be checked.
  const before = Date.now();
  const { updatedAt, ...draft } = sanitizeDraft();
  expect(updatedAt).toBeGreaterThanOrEqual(before);
  expect(draft).toEqual({
    version: 1,
    ...{ url: "", protocolOmitted: false, title: "", description: "", tags: "", notes: "", icon: "", keywords: "" },
    ...{ pageWords: [], parentId: 0, virtualFolderNames: [], newFolderName: "", newFolderCategoryId: "" },
    ...{ folderRecommendationsDismissed: false, reminder: null, customizedFields: [] },
  });
  // A default parameter doesn't replace null, so this case needs its own check.
  expect(sanitizeDraft(null).version).toBe(1);
});

it("keeps the valid parts of a stored draft, and doesn't change them when applied again", () => {
  const draft = sanitizeDraft({
    url: " example.org",
    protocolOmitted: "true",
    pageWords: "Cakes ".repeat(600),
    parentId: "42",
    virtualFolderNames: [" Altbau ", " "],
    newFolderName: "Bal ",
    reminder: { remindAt: "2031-05-01T08:00:00+02:00", note: "Call" },
    customizedFields: ["tags", "title", "tags", "url", 7],
    updatedAt: 5,
  });
  // Only a real `true` counts as a flag, so "true" becomes false. The new folder's name keeps its
  // trailing space, unlike the virtual names, and 08:00 at +02:00 is stored as 06:00 UTC.
  expect(draft).toMatchObject({
    url: " example.org",
    protocolOmitted: false,
    parentId: 42,
    virtualFolderNames: ["Altbau"],
    newFolderName: "Bal ",
    reminder: { remindAt: "2031-05-01T06:00:00.000Z", note: "Call" },
    customizedFields: ["tags", "title"],
    updatedAt: 5,
  });
  // Repeated words aren't merged: 600 are given and the first 500 remain.
  expect(draft.pageWords).toHaveLength(500);
  expect(sanitizeDraft(JSON.parse(JSON.stringify(draft)))).toEqual(draft);
  expect(sanitizeDraft({ reminder: { remindAt: "soon" } }).reminder).toBeNull();
});

it("has the same signature for drafts with the same suggestions", () => {
  const signature = (more: object) => recommendationDraftSignature({ title: "Cakes", ...more });
  // Notes, reminder and the parent's id are left out of the signature; the parent's name is part
  // of it.
  expect(signature({ notes: "a", reminder: null, parentId: 7 })).toBe(signature({}));
  expect(signature({ parentFolderName: "Recipes" })).not.toBe(signature({}));
  expect(signature({ folderRecommendationsDismissed: true })).not.toBe(signature({}));
});

it("uses the first available text of a page", () => {
  expect(
    draftFromExtractedPageData({ title: "Cakes", largestText: "All cakes", text: ["cake"] }, { parentId: 0 }),
  ).toEqual({
    ...{ url: "", title: "Cakes", description: "All cakes", tags: "", icon: "", keywords: "", pageWords: ["cake"] },
    parentId: 0,
  });
  // `toEqual` ignores undefined properties, so the absence of the key is checked separately. A
  // `parentId` of 0 is kept above.
  expect(draftFromExtractedPageData()).not.toHaveProperty("parentId");
});

it("allows two or four suggestions", () => {
  expect([undefined, "2", 4].map((limit) => normalizeAddHelperRecommendationLimit(limit))).toEqual([4, 2, 4]);
  expect(() => normalizeAddHelperRecommendationLimit(3)).toThrow(RangeError);
});
