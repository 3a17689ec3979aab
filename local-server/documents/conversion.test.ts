import { beforeEach, expect, it } from "vitest";
import type { StackRecord } from "../../shared/bookmarks/index.ts";
import type { ConvertedItem, LegacyDocument, RowDocument } from "../../shared/protocol/index.ts";
import { ConvertingPage } from "../encryption/converting-fixture.ts";
import { open, seal } from "../items/sealed-fixture.ts";
import { testServer } from "../server/test-device.ts";
import { changed, DocumentPage, payload, section } from "./document-fixture.ts";

let server: ReturnType<typeof testServer>;
let page: ConvertingPage;
let rows: DocumentPage;
let old: DocumentPage;

/** A page that also converts documents, with all of their texts, like `convertTextContent` */
class WritingPage extends ConvertingPage {
  /** What it has loaded of each document */
  readonly documents = new Map<number, RowDocument | LegacyDocument>();

  override converted(record: StackRecord): ConvertedItem {
    const document = this.documents.get(record.stack_id);
    if (!document) return super.converted(record);
    // The server's own mark, which is never encrypted
    const item = super.converted({ ...record, value: "" });
    const { ete_index, revision } = document;
    const convertText = (text: string) => {
      const plain = open(text, ete_index);
      return this.loaded.ete_index ? seal(plain, this.loaded.ete_index) : plain;
    };
    const content =
      document.format === 2
        ? { chunks: document.rows.map(({ body, id }) => ({ id, body: convertText(body) })) }
        : { body: convertText(document.body), text_content_id: document.text_content_id };
    return { ...item, text_content: { revision, ete_index, ...content } };
  }

  override async load() {
    for (const document of [rows, old]) if (document) this.documents.set(document.id, await document.load());
    return super.load();
  }
}

beforeEach(async () => {
  server = testServer();
  const { device, hash } = await ConvertingPage.register(server);
  page = new WritingPage(device, hash);
  rows = new DocumentPage(device, hash);
  old = new DocumentPage(device, hash);
  await rows.create(["Lighthouse", "Harbour"]);
  await old.create([], { nickname: "Old plan" });
  server.database.run("UPDATE document SET body = 'Ferry' WHERE stack_id = ?", old.id);
  await page.load();
});

/** All stored data of documents */
const stored = () =>
  server.database.all(
    "SELECT body FROM document UNION ALL SELECT body FROM document_row UNION ALL SELECT body FROM document_row_original",
  );

const wordsOf = async () => {
  const [document, older] = [(await rows.load()) as RowDocument, (await old.load()) as LegacyDocument];
  const texts = document.rows.map(({ body }) => open(body, document.ete_index));
  return [...texts.map((text) => JSON.parse(text).parts[0].text), open(older.body, older.ete_index)];
};
const WORDS = ["Lighthouse", "Harbour", "Ferry"];

it("encrypts documents, changes their key and decrypts them, while nobody can edit them", async () => {
  for (const key of ["a", "b", ""]) {
    await page.switchTo(key);
    const refused = { success: "false", code: "encryption_changed" };
    const { ete_index } = page.loaded;
    expect(await rows.save(1, [changed("a", "Meanwhile")], { ete_index })).toMatchObject(refused);
    expect(await rows.create(["New"], { ete_index })).toMatchObject(refused);
    expect(await page.convertAll()).toMatchObject({ conversion: { outcome: "completed" } });
    expect(await wordsOf()).toEqual(WORDS);
    if (key) expect(JSON.stringify(stored())).not.toMatch(/Lighthouse|Harbour|Ferry/);
    // A page that has missed all of this can't save plain text.
    if (key) expect(await rows.save(1, [changed("a", "In the clear")])).toMatchObject(refused);
    expect(await rows.save(99, [], { ete_index })).toMatchObject({ code: "document_conflict" });
  }
});

it("restores every document when a conversion is canceled, even one that was skipped", async () => {
  await page.switchTo("a");
  await page.chunk(page.left.filter(({ stack_id }) => stack_id === rows.id));
  await page.steer("skip_item", { stack_id: old.id, confirm_delete: "1" });
  expect(await page.steer("cancel")).toMatchObject({ success: "true", conversion: { outcome: "rolled_back" } });
  expect(await wordsOf()).toEqual(WORDS);
  // A page that has loaded it in the meantime can continue from there.
  const { revision } = await rows.load();
  expect(await rows.save(revision, [changed("a", "Beacon")])).toMatchObject({ success: "true" });
  expect(server.database.all("SELECT 1 FROM document_original")).toEqual([]);
});

it("converts no document without all of its texts", async () => {
  await page.switchTo("a");
  const record = page.left.find(({ stack_id }) => stack_id === rows.id)!;
  const item = page.converted(record);
  const content = item.text_content as { revision: number; chunks: { id: string; body: string }[] };
  const contents = [
    undefined,
    { ...content, chunks: content.chunks.slice(1) },
    { ...content, chunks: [content.chunks[0], content.chunks[0]] },
    { ...content, chunks: content.chunks.map((row) => ({ ...row, body: payload("In the clear") })) },
    { ...content, revision: 0 },
  ];
  for (const text_content of contents) {
    const chunk = JSON.stringify([{ ...item, text_content }]);
    expect(await page.chunk([], { chunk })).toMatchObject({ success: "false" });
  }
  await page.steer("cancel");
  expect(await wordsOf()).toEqual(WORDS);
});

it("encrypts copies that came into an encrypted account as plain text", async () => {
  await page.switchTo("a");
  await page.convertAll();
  // Like one from a public collection
  server.database.run("UPDATE stack SET ete_index = 0, nickname = 'Copy' WHERE stack_id = ?", rows.id);
  server.database.run("UPDATE document_row SET body = ? WHERE stack_id = ?", payload("Pier"), rows.id);
  await page.load();
  const chunk = JSON.stringify(page.left.map((record) => page.converted(record)));
  const { ete_index, sync } = page.loaded;
  expect(await page.post("encryptCopiedItems", { chunk, ete_index, sync })).toMatchObject({ saved: [rows.id] });
  expect(await wordsOf()).toEqual(["Pier", "Pier", "Ferry"]);
  expect(JSON.stringify(stored())).not.toContain("Pier");
  const sealed = section("n", "");
  const row = { ...sealed.upsert[0]!, body: seal(payload("New"), ete_index) };
  const { revision } = await rows.load();
  expect(await rows.save(revision, [{ ...sealed, upsert: [row] }], { ete_index })).toMatchObject({ success: "true" });
});
