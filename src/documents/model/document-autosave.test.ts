import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { documentCodes } from "../../../shared/protocol/index.ts";
import { DocumentAutosave, type LoadDocument, type SaveDocument } from "./document-autosave.ts";
import { splitDocumentRows, storedRowThresholds } from "./document-rows.ts";
import { applyDocumentResponse, type DocumentSnapshot, diffDocumentRows } from "./document-snapshot.ts";
import type { DocumentSection, DocumentValue } from "./document-value.ts";

beforeEach(() => {
  vi.useFakeTimers();
});
afterEach(() => {
  vi.useRealTimers();
});

const documentOf = (...texts: string[]): DocumentValue => ({
  title: "t",
  sections: texts.map((text): DocumentSection => ({ id: text[0]!, type: "paragraph", text })),
});

function snapshotOf(value: DocumentValue, revision = 1): DocumentSnapshot {
  const rows = splitDocumentRows(value, [], storedRowThresholds, () => `r${revision}-${Math.random()}`);
  return { rows, value, revision, ete_index: 0, legacy: false };
}

function open(snapshot = snapshotOf(documentOf("a"))) {
  const save = vi.fn<SaveDocument>(async (before, patch) => {
    const rows = patch.sections.flatMap((section) => section.upsert);
    const title = patch.title ?? before.value.title;
    const order = [...before.rows.map((row) => row.id), ...rows.map((row) => row.id)];
    const answer = { rows, title, order: [...new Set(order)], ete_index: 0, structure_revision: 1, metadata: "" };
    return applyDocumentResponse(before, { ...answer, revision: before.revision + 1 });
  });
  const load = vi.fn<LoadDocument>(async () => snapshot);
  const states: string[] = [];
  const onValue = vi.fn<(value: DocumentValue) => void>();
  const queue = new DocumentAutosave({ snapshot, save, load, onValue, onState: (state) => states.push(state) });
  return { queue, save, load, states, onValue };
}

const refusal = (code: string) => Object.assign(new Error(code), { code });

test("a patch contains what has changed, and the position of new sections", () => {
  const snapshot = snapshotOf(documentOf("a", "b", "c"));
  const [a, b, c] = snapshot.rows;
  expect(diffDocumentRows(snapshot, documentOf("a", "b", "c"))).toEqual({ sections: [] });
  expect(diffDocumentRows(snapshot, { ...documentOf("a", "b", "c"), title: "new" })).toEqual({
    sections: [],
    title: "new",
  });
  const upsert = [expect.objectContaining({ sectionId: "n" })];
  expect(diffDocumentRows(snapshot, documentOf("a", "n", "b!"))).toEqual({
    sections: [
      { id: "n", base: [], order: [expect.any(String)], upsert, after: "a", before: "b" },
      {
        id: "b",
        base: [b!.id],
        order: [b!.id],
        upsert: [expect.objectContaining({ id: b!.id })],
        after: "n",
        before: null,
      },
      { id: "c", base: [c!.id], order: [], upsert: [], delete: true },
    ],
  });
  const response = { rows: [], title: "t", revision: 1, ete_index: 0, structure_revision: 1, metadata: "" };
  expect(applyDocumentResponse(snapshot, response).value.sections[1]).toBe(snapshot.value.sections[1]);
  expect(applyDocumentResponse(snapshot, { ...response, order: [a!.id] }).value).toEqual(documentOf("a"));
  expect(() => applyDocumentResponse(snapshot, { ...response, order: ["x"] })).toThrow();
  expect(() => applyDocumentResponse(snapshot, { ...response, revision: 0 })).toThrow(
    "Document response moved backwards.",
  );
});

test("saves when the user pauses, and then immediately what was written meanwhile", async () => {
  const { queue, save, states } = open();
  queue.change(documentOf("a1"));
  await vi.advanceTimersByTimeAsync(300);
  queue.change(documentOf("a12"));
  await vi.advanceTimersByTimeAsync(649);
  expect(save).not.toHaveBeenCalled();
  const saving = queue.flush();
  queue.change(documentOf("a123"));
  expect(await saving).toBe(true);
  expect(save).toHaveBeenCalledTimes(2);
  expect(queue.snapshot.value).toEqual(documentOf("a123"));
  expect(states).toEqual(["pending", "pending", "saving", "pending", "saving", "saved"]);
});

test("repeats a save without an answer unchanged, and rebuilds a refused one", async () => {
  const { queue, save, states } = open();
  save.mockRejectedValueOnce(new Error("No network."));
  queue.change(documentOf("a1"));
  expect(await queue.flush()).toBe(false);
  expect(states.at(-1)).toBe("failed");
  queue.change(documentOf("a12"));
  save.mockRejectedValueOnce(refusal(documentCodes.tooLarge));
  expect(await queue.flush()).toBe(false);
  expect(save.mock.calls[1]![1]).toBe(save.mock.calls[0]![1]);
  expect(await queue.flush()).toBe(true);
  expect(save).toHaveBeenCalledTimes(3);
  expect(queue.snapshot.value).toEqual(documentOf("a12"));
});

test("after a conflict, both changes are there", async () => {
  const { load, onValue, queue, save } = open(snapshotOf(documentOf("a", "b")));
  save.mockRejectedValueOnce(refusal(documentCodes.conflict));
  load.mockResolvedValueOnce(snapshotOf(documentOf("a", "b2"), 5));
  queue.change(documentOf("a1", "b"));
  expect(await queue.flush()).toBe(true);
  expect(load).toHaveBeenCalledWith();
  expect(save.mock.calls[1]![1].sections.map((section) => section.id)).toEqual(["a"]);
  expect(onValue).toHaveBeenLastCalledWith(documentOf("a1", "b2"));
});

test("without access, sends nothing until the text is discarded", async () => {
  const { queue, save, states } = open();
  save.mockRejectedValueOnce(refusal(documentCodes.readOnly));
  queue.change(documentOf("a1"));
  expect(await queue.flush()).toBe(false);
  expect(await queue.refresh()).toBe(false);
  expect(save).toHaveBeenCalledTimes(1);
  queue.discard();
  expect(states.at(-1)).toBe("saved");
  expect(queue.value).toEqual(documentOf("a"));
});

test("reports that others' changes can't be loaded, and tries again", async () => {
  const { load, queue, states } = open();
  load.mockRejectedValueOnce(new Error("No network."));
  expect(await queue.refresh()).toBe(false);
  expect(states).toEqual(["stale"]);
  load.mockResolvedValueOnce(snapshotOf(documentOf("a2"), 2));
  expect(await queue.flush()).toBe(true);
  expect(queue.value).toEqual(documentOf("a2"));
});

test("converts a document in the old format, and reports nothing after it is closed", async () => {
  const { onValue, queue, save, states } = open({ ...snapshotOf(documentOf("a")), rows: [], legacy: true });
  expect(await queue.flush()).toBe(true);
  expect(save.mock.calls[0]![1].sections).toHaveLength(1);
  queue.change(documentOf("a1"));
  const saving = queue.flush();
  states.length = 0;
  onValue.mockClear();
  queue.destroy();
  expect(await saving).toBe(false);
  queue.change(documentOf("a12"));
  expect(await queue.flush()).toBe(true);
  expect(save).toHaveBeenCalledTimes(2);
  expect(states).toEqual([]);
  expect(onValue).not.toHaveBeenCalled();
});
