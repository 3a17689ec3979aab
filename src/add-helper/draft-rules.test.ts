import { expect, it } from "vitest";
import { makeStackMap } from "../../shared/bookmarks/placement.ts";
import { FOLDER, LINK, type StackRecord } from "../../shared/bookmarks/stack-record.ts";
import { buildFolderLocations } from "../suggestions/index.ts";
import {
  ancestorTree,
  beginDraft,
  hasPageData,
  locateDraft,
  previewUrl,
  startFolder,
  validDraftUrl,
} from "./draft-rules.ts";

const record = (stack_id: number, parent_id: number, more: Partial<StackRecord> = {}) =>
  ({ stack_id, parent_id, order_id: 1, is_url: FOLDER, nickname: `F${stack_id}`, value: "", ...more }) as StackRecord;
const tree = makeStackMap([
  record(1, 0),
  record(2, 1),
  record(3, 2, { is_url: LINK }),
  record(4, 1, { webfeed_source: "others" }),
  record(5, 4, { webfeed_source: "others" }),
]);
const locations = buildFolderLocations(tree);
const begin = (options: Partial<Parameters<typeof beginDraft>[0]>) =>
  beginDraft({ parentId: 2, locations, scriptTitle: "Code", ...options });

it.each([
  ["example.org", "https://example.org/", "https://example.org/"],
  [" example.org:8080/a ", "https://example.org:8080/a", "https://example.org:8080/a"],
  ["http://nas:5000", "http://nas:5000/", ""],
  ["javascript:alert(1)", "javascript:alert(1)", ""],
  ["mailto:anna@example.org", "", ""],
  ["two words", "", ""],
  ["https://", "", ""],
])("converts %j to an address to save and one to read", (typed, saved, read) => {
  expect([validDraftUrl(typed), previewUrl(typed)]).toEqual([saved, read]);
});

it("starts in the open folder, or in the nearest folder of the account above it", () => {
  const starts = [0, 2, 3, 5, 99].map((id) => startFolder(id, buildFolderLocations(ancestorTree([id], tree)), tree));
  expect(starts).toEqual([0, 2, 2, 1, 0]);
});

it("recognizes which texts of a draft the user has written", () => {
  const stored = { url: "https://example.org", title: "Example", description: "Mine" };
  expect(begin({ stored }).customizedFields).toEqual(["description"]);
  expect(begin({ stored: { ...stored, title: "Page", customizedFields: [] } }).customizedFields).toEqual([]);
  const initial = begin({ initial: { url: "https://tea.example" }, stored });
  expect(initial).toMatchObject({ title: "Tea", description: "", parentId: 2, customizedFields: [] });
  expect([hasPageData(initial, 2), hasPageData(initial, 1)]).toEqual([false, true]);
});

it("leaves a folder that no longer exists, and includes the names of new folders in the location", () => {
  expect(begin({ stored: { parentId: 77 } }).parentId).toBe(2);
  const draft = begin({ stored: { virtualFolderNames: ["New"], newFolderName: "Typing" } });
  expect(locateDraft(draft, locations)).toMatchObject({ parentFolderName: "New", ancestorFolderNames: ["F1", "F2"] });
});
