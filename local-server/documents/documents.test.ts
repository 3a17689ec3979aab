import { beforeEach, expect, it } from "vitest";
import type { LegacyDocument, PostOf, RowDocument } from "../../shared/protocol/index.ts";
import { validateDocumentBlocks, withSectionIds } from "../../src/documents/model/document-blocks.ts";
import { joinDocumentRows } from "../../src/documents/model/document-rows.ts";
import {
  type DocumentResponse,
  diffDocumentRows,
  type SectionPatch,
} from "../../src/documents/model/document-snapshot.ts";
import { START, writeTogether } from "../../src/documents/model/writing-fixture.ts";
import { accountById } from "../access/index.ts";
import { Refusal } from "../call/index.ts";
import { seedDocument } from "../seed/seed-documents.ts";
import { TestDevice, type TestServer, testServer } from "../server/test-device.ts";
import { changed, DocumentPage, payload, removed, section, textsOf } from "./document-fixture.ts";
import { readPatch } from "./document-patch.ts";

let server: TestServer;
let device: TestDevice;
let hash: string;
let page: DocumentPage;

beforeEach(async () => {
  server = testServer();
  device = new TestDevice(server);
  hash = await device.register("ada");
  page = new DocumentPage(device, hash);
});

it("saves text based on an earlier version, unless others have changed the same place", async () => {
  await page.create(["One", "Two", "Three"]);
  expect(await page.save(1, [changed("a", "One, here")])).toMatchObject({ success: "true", document: { revision: 2 } });
  const saved = await page.save(1, [changed("b", "Two, there")], { title: "New plan", sync: 0 });
  // Returns everything that the page hasn't seen, but not the order, which it already knows.
  expect(saved).toMatchObject({ document: { revision: 3, nickname: "New plan", structure_revision: 1, value: "3" } });
  expect((saved as { document: RowDocument }).document.rows.map(({ id }) => id)).toEqual(["row-a", "row-b"]);
  expect(saved).not.toHaveProperty("document.order");
  expect(saved).toMatchObject({
    updateSync: [
      { event_action: "add", data_type: "document" },
      { event_action: "edit", key: "value", value: "2" },
      { event_action: "edit", key: "value", value: "3" },
      { event_action: "edit", key: "nickname", value: "New plan" },
    ],
  });

  const conflict = { success: "false", code: "document_conflict" };
  expect(await page.save(1, [changed("a", "One, elsewhere")])).toMatchObject(conflict);
  expect(await page.save(1, [removed("b")])).toMatchObject(conflict);
  expect(await page.save(1, [changed("c", "Three, and")], { title: "Old plan" })).toMatchObject(conflict);
  expect(await page.save(9, [changed("c", "From a lost backup")])).toMatchObject(conflict);
  expect(textsOf(await page.load())).toEqual(["One, here", "Two, there", "Three"]);

  // Renaming it in the list has the same effect.
  await device.post("modify", { stack_id: page.id, name: "nickname", value: "Renamed" }, hash);
  expect(await page.save(3, [], { title: "Typed over it" })).toMatchObject(conflict);
  expect(await page.load(3)).toMatchObject({ nickname: "Renamed", revision: 4, rows: [] });
});

it("inserts new sections beside their neighbors, and keeps the others where they are", async () => {
  await page.create(["One", "Two", "Three"]);
  await page.save(1, [section("x", "Behind two", { after: "b", before: "c" })]);
  await page.save(1, [
    section("p", "First", { after: null, before: "q" }),
    section("q", "Second", { after: "p", before: "a" }),
    { ...changed("a", "One more"), after: "b", before: null },
    section("r", "Behind what has gone", { after: "gone", before: "c" }),
    section("s", "Last", { after: "gone", before: "gone" }),
    removed("b"),
  ]);
  const texts = ["First", "Second", "One more", "Behind two", "Behind what has gone", "Three", "Last"];
  expect(textsOf(await page.load())).toEqual(texts);
});

it("applies a repeated save once, whatever others have saved since, and stores none of its text", async () => {
  const creation_id = "0123456789abcdef".repeat(2);
  const first = await page.create(["One", "Two"], { creation_id });
  expect(await page.create(["One", "Two"], { creation_id })).toMatchObject({
    stack: (first as { stack: object }).stack,
  });
  const post = [1, [changed("a", "Tide table")], { request_id: "lost" }] as const;
  await page.save(...post);
  await page.save(2, [changed("a", "Tide tables"), changed("b", "Others")]);
  const again = (await page.save(...post)) as { document: RowDocument };
  expect(again).toMatchObject({ success: "true", document: { revision: 3 } });
  expect(again.document.rows.map(({ body }) => JSON.parse(body).parts[0].text)).toEqual(["Tide tables", "Others"]);
  const { database } = server;
  const kept = [database.all("SELECT * FROM request"), database.all("SELECT * FROM event")];
  expect(JSON.stringify(kept)).not.toContain("Tide");
});

it("tells pages which of their open documents were saved", async () => {
  await page.create(["One"]);
  const other = new DocumentPage(device, hash);
  await other.create(["Two"]);
  const ping = { document_watch: JSON.stringify([page.id, other.id]) };
  const { sync } = (await device.post("load", {}, hash)) as { sync: number };
  expect(await device.post("sync", { sync, ...ping }, hash)).not.toHaveProperty("changed_documents");
  await other.save(1, [changed("a", "Two and a half")]);
  expect(await device.post("sync", { sync, ...ping }, hash)).toMatchObject({ changed_documents: [other.id] });
});

const part = (id: string, text: string) => ({ id, text, checked: false, end: true });
const CARD = [part("title", "Tides"), part("url", "https://tides.example")];

/** A new section with rows for these payloads */
function sectionOf(id: string, ...payloads: object[]) {
  const upsert = payloads.map((each, index) => ({
    id: `row-${id}${index}`,
    sectionId: id,
    body: JSON.stringify(each),
  }));
  return section(id, "", { upsert, order: upsert.map((row) => row.id) });
}

it.each([
  ["a missing list of sections", {}, "document_patch_rejected"],
  ["a duplicate section", { sections: [changed("a", "1"), changed("a", "2")] }, "document_patch_rejected"],
  [
    "rows of another section",
    { sections: [{ ...section("x", "1"), order: ["row-b"], upsert: [] }] },
    "document_patch_rejected",
  ],
  [
    "a row that another section already contains",
    {
      sections: [
        section("x", "1", { order: ["row-b"], upsert: [{ id: "row-b", sectionId: "x", body: payload("1") }] }),
      ],
    },
    "document_patch_rejected",
  ],
  [
    "a row that no page could read",
    { sections: [section("x", "1", { upsert: [{ id: "row-x", sectionId: "x", body: "{}" }] })] },
    "document_patch_rejected",
  ],
  [
    "a list without a style",
    { sections: [sectionOf("x", { type: "list", parts: [part("1", "Rake")] })] },
    "document_patch_rejected",
  ],
  [
    "a card without a bookmark",
    { sections: [sectionOf("x", { type: "bookmark", parts: CARD })] },
    "document_patch_rejected",
  ],
  [
    "a card without an address",
    { sections: [sectionOf("x", { type: "bookmark", bookmarkId: 1, parts: CARD.slice(0, 1) })] },
    "document_patch_rejected",
  ],
  [
    "a card whose rows refer to different bookmarks",
    {
      sections: [
        sectionOf(
          "x",
          { type: "bookmark", bookmarkId: 1, parts: CARD },
          { type: "bookmark", bookmarkId: 2, parts: CARD },
        ),
      ],
    },
    "document_patch_rejected",
  ],
  [
    "a section with the same name as the title's lock",
    { sections: [section("title", "1")] },
    "document_patch_rejected",
  ],
  [
    "a row that is too long once it is encrypted",
    { sections: [section("x", "ä".repeat(24_560))] },
    "document_too_large",
  ],
  [
    "too many sections",
    { sections: Array.from({ length: 9999 }, (_, index) => section(`x${index}`, "")) },
    "document_too_large",
  ],
  [
    "too much text",
    { sections: Array.from({ length: 70 }, (_, index) => section(`x${index}`, "y".repeat(48_000))) },
    "document_too_large",
  ],
])("refuses %s, and changes nothing", async (_, patch, code) => {
  await page.create(["One", "Two"]);
  const before = await page.load();
  expect(await page.save(1, [], { chunks: JSON.stringify(patch) })).toMatchObject({ success: "false", code });
  expect(await page.load()).toEqual(before);
});

it("handles a section with very many rows quickly", () => {
  const rows = sectionOf("x", ...Array.from({ length: 80_000 }, () => JSON.parse(payload(""))));
  expect(() => readPatch({ sections: [rows] }, false)).toThrow(Refusal);
  // Searching all of them for each would take much longer.
}, 5000);

it("refuses a change after which the other rows of a section would be invalid", async () => {
  await page.create([]);
  const card = (text: string) => ({ type: "bookmark", bookmarkId: 1, parts: [...CARD, part("url", text)] });
  const whole = sectionOf("x", card("/a"), card("/b"));
  expect(await page.save(1, [whole])).toMatchObject({ success: "true" });
  const [first, second] = whole.upsert;
  const broken = { ...whole, base: whole.order, upsert: [{ ...second!, body: payload("No card") }] };
  expect(await page.save(2, [broken])).toMatchObject({ success: "false", code: "document_patch_rejected" });
  const shorter = { ...whole, base: whole.order, order: [first!.id], upsert: [] };
  expect(await page.save(2, [shorter])).toMatchObject({ success: "true" });
});

it("copies the text together with a document, and deletes it with the document", async () => {
  await page.create(["One", "Two"]);
  const add = (parent_id: number) =>
    device.post("new", { parent_id, is_url: "false", nickname: "Folder", value: "" }, hash) as Promise<{
      stack_id: number;
    }>;
  const { stack_id: folder } = await add(0);
  await device.post("move", { stack_id: page.id, parent_id: folder, order_id: 1 }, hash);
  const copy: PostOf<"duplicate"> = { parent_id: 0, stack_ids: String(folder), order_id: 1 };
  const { stacks } = (await device.post("duplicate", copy, hash)) as { stacks: { stack_id: number }[] };
  const copied = new DocumentPage(device, hash).open(stacks[1]!.stack_id);
  await copied.save(1, [changed("a", "One, copied")]);
  expect(textsOf(await copied.load())).toEqual(["One, copied", "Two"]);
  expect(textsOf(await page.load())).toEqual(["One", "Two"]);

  // Another document can't read what was copied from this one.
  const keyOf = async (each: DocumentPage) => (await each.load(0, { document_clipboard: "1" })).clipboard_key;
  expect(await keyOf(page)).toMatch(/^[\w+/]{43}=$/);
  expect(await keyOf(page)).toBe(await keyOf(page));
  expect(await keyOf(copied)).not.toBe(await keyOf(page));

  await device.post("remove", { stack_id: `${folder},${stacks[0]!.stack_id}` }, hash);
  expect(server.database.all("SELECT id FROM document_row UNION ALL SELECT stack_id FROM document")).toEqual([]);
  // A page that has it open learns that it can stop saving.
  expect(await page.save(1, [changed("a", "Too late")])).toMatchObject({ success: "false", code: "document_access" });
});

/** A page's patch as it is sent from an account without encryption */
function sealed(patch: SectionPatch["sections"], more: object = {}): string {
  const sections = patch.map((entry) => ({
    ...entry,
    upsert: entry.upsert.map(({ payload, ...row }) => ({ ...row, body: JSON.stringify(payload) })),
  }));
  return JSON.stringify({ sections, ...more });
}

function opened({ nickname, rows, value, ...document }: RowDocument): DocumentResponse {
  const read = rows.map(({ body, ...row }) => ({ ...row, payload: JSON.parse(body) }));
  return { ...document, title: nickname, metadata: value, rows: read };
}

it("replaces a document's old format with rows", async () => {
  const { database } = server;
  seedDocument({ database, account: accountById(database, 1)!, now: server.clock.now, log: () => 0 });
  page.open(1);
  const { body, title } = (await page.load()) as LegacyDocument;
  const value = { title, sections: withSectionIds(validateDocumentBlocks(body).blocks) };
  const { sections } = diffDocumentRows({ rows: [], value: { title, sections: [] } }, value);
  const conflict = { success: "false", code: "document_conflict" };
  expect(await page.save(1, [], { chunks: sealed(sections) })).toMatchObject(conflict);
  const chunks = sealed(sections, { legacy: true });
  const saved = (await page.save(1, [], { chunks })) as { document: RowDocument };
  expect(joinDocumentRows(title, opened(saved.document).rows)).toEqual(value);
  // Another window was slower.
  expect(await page.save(1, [], { chunks })).toMatchObject(conflict);
});

it("has the same text as three windows that write at once, and loses no word", async () => {
  for (let seed = 1; seed <= 8; seed++) {
    const { sections } = diffDocumentRows({ rows: [], value: { title: "", sections: [] } }, START);
    await page.create([], { nickname: "", chunks: sealed(sections) });
    const names = new Map<object, string>();
    const windows = {
      answer: async (since: number) => opened((await page.load(since)) as RowDocument),
      async save(since: number, patch: SectionPatch) {
        const request_id = names.get(patch) ?? crypto.randomUUID();
        names.set(patch, request_id);
        const { title } = patch;
        const more = { request_id, chunks: sealed(patch.sections), ...(title !== undefined && { title }) };
        const answer = await page.save(since, [], more);
        if ("document" in answer) return opened(answer.document);
        throw Object.assign(new Error(answer.error), { code: answer.code });
      },
    };
    await writeTogether(windows, seed, { mayDelete: seed % 2 === 0 });
  }
});
