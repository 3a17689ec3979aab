import { existsSync, mkdtempSync, readdirSync, readFileSync } from "node:fs";
import { join } from "node:path";
import Libsql from "libsql";
import { beforeEach, expect, inject, it } from "vitest";
import type { StackRecord } from "../../shared/bookmarks/index.ts";
import type { SyncAnswer } from "../../shared/protocol/index.ts";
import { accountById } from "../access/index.ts";
import type { AccountCall } from "../call/index.ts";
import { backupPathOf, Database } from "../database/index.ts";
import { MIGRATIONS } from "../database/schema.ts";
import { seal } from "../items/sealed-fixture.ts";
import { TestDevice, type TestServer, testServer } from "../server/test-device.ts";
import type { AttachedTexts } from "./attached-texts.ts";
import { ConvertingPage, keyCheck, PASSWORD, readable, recordsOf } from "./converting-fixture.ts";
import { encryptionProcedures } from "./encryption.ts";

const folder = mkdtempSync(join(inject("scratchFolder"), "encryption-"));

const picture = (word: string) => `GIF89a\x01\0\x01\0\0\0\0;${word}`;

let server: TestServer;
let page: ConvertingPage;

async function add(nickname: string, more: object = {}): Promise<StackRecord> {
  const link = { parent_id: 0, is_url: "true", nickname, value: `https%253A%252F%252F${nickname}.example` } as const;
  const answer = await page.post("new", { ...link, ...more });
  if (!("stack_id" in answer)) throw new Error(JSON.stringify(answer));
  return answer;
}

const withIcon = (word: string) => ({
  faviconBase64: Buffer.from(picture(word)).toString("base64"),
  faviconFormat: "gif",
});

const storedItems = () => server.database.all("SELECT * FROM stack ORDER BY stack_id");

beforeEach(async () => {
  server = testServer();
  page = await ConvertingPage.register(server);
});

/** Two folders and four links, two of them with icons */
async function fill(): Promise<void> {
  const { stack_id } = await add("Recipes", { is_url: "false" });
  await add("Soup", { parent_id: stack_id, notes: "Less salt", ...withIcon("Ladle") });
  await add("Bread", { parent_id: stack_id, tags: "baking" });
  await add("Garden", { is_url: "false" });
  await add("Plums", withIcon("Plum"));
  await add("Seeds", { description: "For April" });
  await page.load();
}

/** What users see of their items, however they are stored */
async function owned() {
  const kept = ["stack_id", "parent_id", "order_id", "nickname", "value", "description", "tags", "notes"] as const;
  return (await page.read()).map((record) => [...kept.map((field) => record[field]), record.icon !== ""]);
}

it("encrypts an account, changes its key and decrypts it, keeping every text and icon", async () => {
  await fill();
  const before = await owned();
  const late = await page.another();
  const generations = [];
  for (const key of ["a", "b", "", "c"]) {
    const { sync } = page.loaded;
    const old = page.loaded.key_check;
    const switched = await page.switchTo(key, { sync });
    const keys = { key_check: key && keyCheck(key), key_check_old: old, ete_index: page.loaded.ete_index };
    expect(switched).toMatchObject({ success: "true", ...keys, updateSync: [{ table: "users", key: "encryption" }] });
    expect(switched).not.toHaveProperty("conversion");
    const mark = key ? "endToEndEncrypting" : "endToEndDecrypting";
    expect(page.loaded).toMatchObject({ ...keys, conversion: { phase: "converting", processed: 0, total: 8 } });
    expect(page.loaded.settings.security).toEqual({ [mark]: 1 });
    // Half way through, every item still reads as before.
    await page.chunk(page.left.slice(0, 3));
    expect(await owned()).toEqual(before);

    const done = await page.convertAll();
    expect(done).toMatchObject({ conversion: { phase: "done", outcome: "completed", processed: 8 } });
    expect((done as SyncAnswer).updateSync).toMatchObject([{ key: "encryption", value: "done" }]);
    expect(await owned()).toEqual(before);
    expect(page.loaded).toMatchObject({ key_check: keys.key_check, key_check_old: "" });
    expect([page.loaded.conversion, page.loaded.settings.security]).toEqual([undefined, {}]);
    expect(page.loaded.key_changed).toBe(key ? server.clock.now / 1000 : undefined);
    const records = recordsOf(page.loaded.stack);
    expect(records.every(({ ete_index }) => ete_index === page.loaded.ete_index)).toBe(true);
    generations.push(page.loaded.ete_index);
  }
  expect(generations).toEqual([1, 2, 0, 3]);
  // Nobody can continue from before the change, and everyone from its event on.
  expect(await late.post("sync", { sync: late.loaded.sync })).toHaveProperty("refresh_required", true);
  expect(await late.post("sync", { sync: page.loaded.sync - 1 })).toMatchObject({ updateSync: [{ value: "done" }] });
});

it("has the web pages of links read that were added while the account was encrypted", async () => {
  await fill();
  await page.switchTo("a");
  await page.convertAll();
  const [nickname, value] = ["Late", "https://late.example"].map((text) => seal(text, 1));
  const sealed = { nickname, value: encodeURIComponent(encodeURIComponent(value!)), is_ete: "true", ete_index: 1 };
  expect(await add("", sealed)).toMatchObject({ web_data_id: 0, ete_index: 1 });
  await page.switchTo("");
  await page.convertAll();
  expect((await page.read()).find((record) => record.nickname === "Late")).toMatchObject({ web_data_id: 1 });
});

it("restores the previous state when a conversion is canceled at any point", async () => {
  await fill();
  const gone = [await add("Lost"), await add("Late"), await add("Last")].map((item) => item.stack_id);
  const { stack_id } = await add("Plain copy", withIcon("Copy"));
  for (const key of ["a", "b", ""]) {
    await page.load();
    const before = storedItems();
    const keys = [page.loaded.key_check, page.loaded.ete_index];
    for (const progress of [0, 1, 5, 8]) {
      await page.switchTo(key);
      const [first, ...rest] = page.left.filter((record) => ![...gone, stack_id].includes(record.stack_id));
      if (progress) await page.chunk([first!, ...rest].slice(0, progress));
      if (progress > 1) {
        for (const id of [gone[0], gone[2], gone[1], gone[1]]) {
          const skipped = await page.steer("skip_item", { stack_id: id, confirm_delete: "1" });
          expect(skipped).toMatchObject({ success: "true" });
        }
        const { icon } = recordsOf(page.loaded.stack).find((record) => record.stack_id === stack_id)!;
        expect(await page.steer("skip_icon", { stack_id, expected_icon: icon })).toMatchObject({ icon: "" });
        await page.load();
        for (const record of recordsOf(page.loaded.stack)) if (record.icon.startsWith("!")) await page.icon(record);
      }
      const cancelled = await page.steer("cancel");
      expect(cancelled).toMatchObject({ conversion: { phase: "done", outcome: "rolled_back" } });
      expect(await page.steer("cancel")).toEqual(cancelled);
      expect(storedItems(), `${key} after ${progress}`).toEqual(before);
      await page.load();
      expect([page.loaded.key_check, page.loaded.ete_index, page.loaded.conversion]).toEqual([...keys, undefined]);
      for (const { icon, stack_id: id } of recordsOf(page.loaded.stack)) {
        const answer = icon && (await (await page.device.send("get_icon", { stack_id: id }, page.hash)).text());
        expect(answer).not.toContain('"icon":""');
      }
    }
    await page.switchTo(key);
    await page.convertAll();
  }
  expect(server.database.all("SELECT * FROM original")).toEqual([]);
});

it("leaves no plain text in the files of an encrypted account", async () => {
  const file = join(folder, "traces.db");
  // An earlier version has deleted texts without erasing them.
  const earlier = new Libsql(file);
  for (const step of MIGRATIONS.slice(0, 9)) earlier.exec(step);
  earlier.exec("PRAGMA user_version = 9; CREATE TABLE gone (word TEXT)");
  const insert = earlier.prepare("INSERT INTO gone VALUES (?)");
  for (let count = 0; count < 500; count++) insert.run([`Saffron ${count}`]);
  earlier.exec("DELETE FROM gone");
  earlier.close();
  const words = /Saffron|Nutmeg|Cardamom|saffron|nutmeg|cardamom/g;
  const found = () =>
    readdirSync(folder).flatMap((name) => readFileSync(join(folder, name), "latin1").match(words) ?? []).length;

  const database = new Database(file);
  expect(existsSync(backupPathOf(file))).toBe(true);
  const output: string[] = [];
  const report = (line: string) => output.push(line);
  server = testServer({ database, report, print: report });
  page = await ConvertingPage.register(server);
  const { stack_id } = await add("Nutmeg", { request_id: "add", ...withIcon("Nutmeg") });
  await page.post("modify", { stack_id, name: "notes", value: "Cardamom", request_id: "edit" });
  for (const word of ["Cardamom", "Saffron"]) {
    const upload = { stack_id, file_type: "gif", file: new File([picture(word)], "") };
    await page.device.send("stack_icon", upload, page.hash);
  }
  database.run("INSERT INTO request VALUES (1, 1, 'page', '[]', '{\"title\":\"Saffron\"}', 9e15)");
  database.run("INSERT INTO site_data VALUES (?, 1, 'complete', '', 0, 0, 200, 'Saffron', '', '', '')", stack_id);
  database.run(
    `INSERT INTO collection (account, folder, path, title, description, published, created)
     VALUES (1, ?, 'nutmeg', 'Nutmeg', 'Saffron', 0, 0)`,
    stack_id,
  );
  database.run(
    "INSERT INTO collection_setting VALUES (1, 'branding', 'wordmark', '\"Cardamom\"'), (1, 'display', 'brightness', '\"dim\"')",
  );
  // A visitor has set a reminder for it.
  await new TestDevice(server).register("bob");
  database.run("INSERT INTO reminder VALUES (1, 2, ?, '2030-01-01', '2030-01-01', 'Nutmeg', '', 0)", stack_id);
  for (let count = 0; count < 300; count++) await add(`Nutmeg${count}`, { notes: "Saffron ".repeat(count % 40) });
  for (let count = 0; count < 20; count++) await page.post("remove", { stack_id: stack_id + 1 + count * 3 });
  // The backup of an earlier version, created while the texts were still plain
  const again = new Libsql(backupPathOf(file));
  again.exec("CREATE TABLE plain (word TEXT); INSERT INTO plain VALUES ('Nutmeg')");
  again.close();
  expect(found()).toBeGreaterThan(500);

  await page.load();
  await page.switchTo("a");
  // A running load keeps a snapshot of the data it reads.
  const reading = page.another();
  await page.convertAll();
  await reading;
  expect(found()).toBe(0);
  expect(output.join()).not.toMatch(words);
  expect(database.all("SELECT name FROM collection_setting")).toEqual([{ name: "brightness" }]);
  expect((await page.read())[0]).toMatchObject({ nickname: "Nutmeg", notes: "Cardamom" });
  // Late repetitions change nothing and restore nothing.
  expect(await add("Nutmeg", { request_id: "add" })).toMatchObject({ stack_id, ete_index: 1 });
  const late = { stack_id, name: "notes", value: "Cardamom", request_id: "edit" } as const;
  expect(await page.post("modify", late)).toMatchObject({ success: "true" });

  // Half way through decrypting, texts are plain. Canceling encrypts them again.
  await page.load();
  await page.switchTo("");
  await page.chunk(page.left);
  expect(found()).toBeGreaterThan(0);
  await page.steer("cancel");
  expect(found()).toBe(0);
  server.close();
  database.close();
});

it("erases at the next start what a killed server has left", async () => {
  const file = join(folder, "killed.db");
  const database = new Database(file);
  server = testServer({ database });
  page = await ConvertingPage.register(server);
  await add("Vanilla");
  await page.load();
  await page.switchTo("a");
  database.eraseDeletedData = () => Promise.reject(new Error("Killed"));
  await page.convertAll();
  const holds = () => ["", "-wal"].some((end) => readFileSync(file + end, "latin1").includes("Vanilla"));
  expect(holds()).toBe(true);
  Reflect.deleteProperty(database, "eraseDeletedData");
  testServer({ database });
  await expect.poll(holds).toBe(false);
  database.close();
});

it("refuses all other changes to items while an account is being converted", async () => {
  await fill();
  const [link] = recordsOf(page.loaded.stack).filter((record) => record.nickname === "Seeds");
  const { stack_id } = link!;
  await page.switchTo("a");
  const before = storedItems();
  const stackIds = JSON.stringify([stack_id]);
  const answers = await Promise.all([
    page.post("new", { parent_id: 0, is_url: "true", nickname: "New", value: "x%253A" }),
    page.post("new", {
      parent_id: 0,
      is_url: "true",
      nickname: seal("New", 1),
      value: seal("x", 1),
      is_ete: "true",
      ete_index: 1,
    }),
    page.post("modify", { stack_id, name: "notes", value: "New" }),
    page.post("modify", { stack_id, name: "notes", value: seal("New", 1), ete_index: 1 }),
    page.post("move", { stack_id, parent_id: 0, order_id: 1 }),
    page.post("remove", { stack_id }),
    page.post("save_order", { orders: `1:${stack_id}` }),
    page.post("process_web_parsed", { stack_id }),
    page.post("encryptCopiedItems", { ete_index: 1, chunk: JSON.stringify([page.converted(link!)]) }),
  ]);
  for (const answer of answers) expect(answer).toMatchObject({ success: "false", code: "encryption_changed" });
  expect(await page.post("prepare_proxy_icons", { stack_ids: stackIds, source: "import" })).toMatchObject({
    results: [{ status: "ineligible" }],
  });
  expect(storedItems()).toEqual(before);
  // Changes that don't concern items still work, and their events are sent at the end.
  expect(await page.post("sticky_toggle", { value: 0 })).toMatchObject({ success: "true" });
  const other = await page.another();
  expect(await other.post("sync", { sync: other.loaded.sync })).toMatchObject({ conversion: { phase: "converting" } });
  const done = (await page.convertAll()) as SyncAnswer;
  expect(done.updateSync!.map(({ key }) => key)).toEqual(["encryption"]);
  expect(await page.post("modify", { stack_id, name: "notes", value: seal("New", 1), ete_index: 1 })).toMatchObject({
    success: "true",
  });
});

it("refuses plain text for an encrypted item, and text encrypted with another key", async () => {
  await fill();
  await page.switchTo("a");
  await page.convertAll();
  const [item] = recordsOf((await page.load()).stack);
  const { stack_id } = item!;
  const edit = (value: string, ete_index?: number) =>
    page.post("modify", {
      stack_id,
      name: "nickname",
      value: encodeURIComponent(encodeURIComponent(value)),
      ete_index,
    });
  const refused = { success: "false", code: "encryption_changed" };
  for (const [value, generation] of [
    ["Plain", undefined],
    ["Plain", 1],
    ["Plain words that are long enough for it, and more", 1],
    [seal("Old", 2), 2],
    [seal("No generation", 1), undefined],
  ] as const) {
    expect(await edit(value, generation), value).toMatchObject(refused);
  }
  expect(await edit(seal("x".repeat(60_000), 1), 1)).toMatchObject({
    code: "encrypted_capacity_invariant",
    capacity: { field: "nickname", scope: "field", actual_bytes: 80_004, limit_bytes: 65_535 },
  });
  const file = new File([picture("Plain")], "");
  const icon = await page.device.send("stack_icon", { stack_id, file_type: "gif", ete_index: 1, file }, page.hash);
  expect(await icon.json()).toMatchObject(refused);
  expect(await page.post("process_web_parsed", { stack_id, ete_index: 1, private_proxy: 1 })).toMatchObject({
    success: "true",
  });
  expect(await edit(seal("New", 1), 1)).toMatchObject({ success: "true" });
  expect(readable(recordsOf((await page.load()).stack)[0]!).nickname).toBe("New");
});

it("encrypts copies that arrived as plain text, in every window", async () => {
  await fill();
  await page.switchTo("a");
  await page.convertAll();
  const name = `/images/icons/${"0".repeat(32)}.gif`;
  server.database.run("INSERT INTO picture VALUES (?, 'digest', 0, CAST(? AS BLOB))", name.slice(14), picture("Copy"));
  await page.load();
  const [sealed] = page.loaded.stack[0] ? recordsOf(page.loaded.stack) : [];
  // Like a copy from a public collection
  const plain = { nickname: "Copied", value: "https://copied.example", ete_index: 0, icon: name };
  server.database.run(
    `UPDATE stack SET nickname = ?, value = ?, notes = '', description = '', tags = '', ete_index = 0, icon = ? WHERE stack_id = ?`,
    plain.nickname,
    plain.value,
    plain.icon,
    sealed!.stack_id,
  );
  const record = recordsOf((await page.load()).stack).find(({ ete_index }) => !ete_index)!;
  const event = {
    table: "stack",
    event_action: "add",
    key: "order_id",
    value: 1,
    stack_id: record.stack_id,
    stack: record,
  };
  server.database.run(
    "INSERT INTO event (account, seq, body) VALUES (1, ?, ?)",
    page.loaded.sync + 1,
    JSON.stringify(event),
  );
  const edit = { stack_id: record.stack_id, name: "notes", value: "Plain", ete_index: 0 } as const;
  expect(await page.post("modify", edit)).toMatchObject({ code: "encryption_changed" });

  const chunk = JSON.stringify([page.converted(record)]);
  const answer = await page.post("encryptCopiedItems", { chunk, ete_index: 1, sync: page.loaded.sync });
  expect(answer).toMatchObject({ success: "true", saved: [record.stack_id] });
  const { updateSync = [] } = answer as SyncAnswer;
  expect(JSON.stringify(updateSync)).not.toMatch(/Copied|copied/);
  expect(updateSync).toMatchObject([{ stack: { ete_index: 1 } }, { key: "ete_index", value: 1 }]);
  const [copy] = recordsOf((await page.load()).stack).filter(({ icon }) => icon.startsWith("!"));
  expect(readable(copy!)).toMatchObject({ nickname: "Copied", value: "https://copied.example" });
  const { icon } = (await page.icon(copy!)) as { icon: string };
  expect(icon).toMatch(/^[0-9a-f]{32}\.gif$/);
  expect(await page.icon(copy!)).toMatchObject({ success: "true", icon });
  expect(server.database.one("SELECT 1 FROM picture WHERE digest = 'digest'")).toBeUndefined();
});

it("only changes the key with the password, and if nothing prevents it", async () => {
  await fill();
  const refused = (post: object) => page.switchTo("a", post);
  expect(await refused({ password: "wrong" })).toMatchObject({ success: "false", password_incorrect: "true" });
  expect(await refused({ password: undefined })).toHaveProperty("code", "malformed");
  expect(await refused({ key_check: "plain" })).toHaveProperty("code", "malformed");
  server.database.run(
    "INSERT INTO collection (account, folder, path, title, created) VALUES (1, ?, 'garden', 'Garden', 0)",
    recordsOf(page.loaded.stack)[0]!.stack_id,
  );
  expect(await refused({})).toHaveProperty("code", "folder_published");
  server.database.run("UPDATE collection SET published = 0");
  expect(page.loaded).toMatchObject({ key_check: "", ete_index: 0 });

  // The answer is lost, and the page repeats the request.
  const first = await page.switchTo("a", { request_id: "switch", sync: page.loaded.sync });
  expect(await page.switchTo("a", { request_id: "switch", sync: page.loaded.sync - 1 })).toEqual(first);
  expect(await page.switchTo("b")).toMatchObject({ code: "converting", conversion: { phase: "converting" } });
  await page.convertAll();
  expect((await page.device.sendTo("/w/garden", "load", {})).status).toBe(200);
  expect(await page.device.postTo("/w/garden", "load", {})).toMatchObject({ not_found: "true" });

  expect(await page.post("endToEndSwitch", {})).toHaveProperty("code", "password_needed");
  for (let guess = 0; guess < 9; guess++) await page.post("endToEndPassword", { password: "wrong" });
  const tired = await page.post("endToEndPassword", { password: PASSWORD });
  expect(tired).toMatchObject({ success: "false", failure: expect.stringContaining("Wait") });
  expect(tired).not.toHaveProperty("password_incorrect");
});

it("can be reverted without a password while nothing is encrypted", async () => {
  await page.load();
  expect(await page.post("endToEndSwitch", { sync: 0 })).toMatchObject({ success: "true", ete_index: 0 });
  await page.switchTo("a");
  expect(await page.post("endToEndSwitch", {})).toHaveProperty("code", "converting");
  await page.done();
  const other = await page.another();
  expect(await page.post("endToEndSwitch", {})).toMatchObject({ success: "true", key_check: "", ete_index: 0 });
  expect(await page.load()).toMatchObject({ key_check: "", ete_index: 0 });
  expect(await other.post("sync", { sync: other.loaded.sync })).toMatchObject({ updateSync: [{ value: "reload" }] });
  await page.switchTo("b");
  expect(page.loaded.ete_index).toBe(2);
});

it("lets several devices convert, pause and end, each knowing the progress of the others", async () => {
  await fill();
  const old = await page.another();
  await page.switchTo("a");
  const other = await page.another();
  const [first, second, third] = page.left;

  const behind = { conversion_id: page.conversion!.id, ete_index: 1 };
  expect(await old.chunk([first!], behind)).toMatchObject({ code: "encryption_changed", refresh_required: true });
  expect(await page.chunk([first!, second!])).toMatchObject({
    stack_ids: [first!.stack_id, second!.stack_id],
    conversion: { processed: 2, total: 8 },
  });
  const [stored] = storedItems();
  // A page that has loaded earlier sends it again with a different ciphertext. The first one stays.
  const same = { ...other.converted(first!), nickname: seal("Different", 1) };
  const repeat = await other.chunk([], { chunk: JSON.stringify([same, other.converted(third!)]) });
  expect(repeat).toMatchObject({ stack_ids: [first!.stack_id, third!.stack_id], conversion: { processed: 3 } });
  expect(storedItems()[0]).toEqual(stored);
  expect(await page.done()).toMatchObject({
    success: "false",
    code: "items_left",
    conversion: { phase: "converting" },
  });

  expect(await other.steer("pause")).toMatchObject({ conversion: { phase: "paused" } });
  const paused = { success: "false", code: "not_converting", conversion: { phase: "paused" } };
  expect(await page.chunk([page.left[3]!])).toMatchObject(paused);
  expect(await page.done()).toMatchObject(paused);
  expect(await page.steer("resume")).toMatchObject({ conversion: { phase: "converting" } });

  // Texts that were lost on the way don't count as empty, and plain text doesn't count as encrypted.
  const next = page.left.find(({ nickname }) => nickname === "Seeds")!;
  for (const fault of [{ nickname: "" }, { nickname: undefined }, { description: "For April" }]) {
    const chunk = JSON.stringify([{ ...page.converted(next), ...fault }]);
    expect(await page.chunk([], { chunk })).toHaveProperty("success", "false");
  }
  const folderItem = page.left.find(({ is_url }) => !is_url && is_url !== undefined)!;
  const ofFolder = { stack_id: folderItem.stack_id, confirm_delete: "1" } as const;
  expect(await page.steer("skip_item", ofFolder)).toHaveProperty("success", "false");
  expect(await page.steer("skip_item", { stack_id: next.stack_id })).toHaveProperty("success", "false");

  await page.convertAll();
  const done = { phase: "done", outcome: "completed" };
  expect(await other.done()).toMatchObject({ success: "true", conversion: done });
  expect(await other.chunk([third!])).toMatchObject({ success: "false", conversion: done });
  expect(await other.steer("cancel")).toMatchObject({ success: "false", conversion: done });
  expect(await other.steer("status")).toMatchObject({ success: "true", conversion: done, account: { ete_index: 1 } });
});

it("converts additional data of items, and restores it", async () => {
  await fill();
  const { database } = server;
  const notes = new Map([[2, { text: "Stir", generation: 0 }]]);
  const originals = new Map<number, { text: string; generation: number }>();
  const attached: AttachedTexts = {
    countRemaining: (_database, _account, generation) =>
      [...notes.values()].filter((note) => note.generation !== generation).length,
    keepOriginal(_database, id) {
      const note = notes.get(id);
      if (note && !originals.has(id)) originals.set(id, note);
    },
    convert(_database, { reminder_note, stack_id }, generation) {
      if (notes.has(stack_id) && reminder_note) notes.set(stack_id, { text: reminder_note, generation });
    },
    end(_database, _account, outcome) {
      if (outcome === "rolled_back") for (const [id, note] of originals) notes.set(id, note);
      originals.clear();
    },
  };
  const procedures = encryptionProcedures([attached]);
  const entry = () => ({ account: accountById(database, 1)!, caller: 1, log: { of: "account", id: 1 } }) as const;
  const call = { database, now: 0, requestId: "", ...entry(), recheckRights: entry } as unknown as AccountCall;
  for (const outcome of ["rolled_back", "completed"]) {
    await page.switchTo("a");
    const { ete_index } = page.loaded;
    const more = { conversion_id: page.conversion!.id, boolEncrypt: true };
    const chunk = (reminder_note?: string) =>
      page.left.map((record) => ({ ...page.converted(record), ...(record.stack_id === 2 && { reminder_note }) }));
    const post = { ...more, ete_index, sync: page.loaded.sync };
    const rest = chunk().filter((item) => item.stack_id !== 2);
    await procedures.endToEndConvertChunk({ ...post, chunk: rest }, call);
    await procedures.endToEndConvertChunk({ ...post, chunk: chunk("Sealed") }, call);
    expect(notes.get(2)).toEqual({ text: "Sealed", generation: ete_index });
    await page.load();
    for (const record of recordsOf(page.loaded.stack)) if (record.icon.startsWith("!")) await page.icon(record);
    if (outcome === "completed") {
      notes.set(3, { text: "Plain", generation: 0 });
      await expect(procedures.endToEndConvertDone(more, call)).rejects.toMatchObject({
        answer: { code: "items_left" },
      });
      notes.delete(3);
      await procedures.endToEndConvertDone(more, call);
    } else {
      const steer = { action: "cancel", conversion_id: more.conversion_id } as Parameters<
        typeof procedures.endToEndConversion
      >[0];
      await procedures.endToEndConversion(steer, call);
      expect(notes.get(2)).toEqual({ text: "Stir", generation: 0 });
    }
    expect(originals.size).toBe(0);
  }
  expect(notes.get(2)?.text).toBe("Sealed");
});
