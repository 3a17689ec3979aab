import { beforeEach, expect, it } from "vitest";
import { LOCK_LIFE, type SectionLock } from "../../shared/protocol/index.ts";
import { TestDevice, type TestServer, testServer } from "../server/test-device.ts";
import { changed, DocumentPage, section, textsOf } from "./document-fixture.ts";

let server: TestServer;
/** The owner in their own account, and two users on the collection's page */
let ada: DocumentPage;
let ben: DocumentPage;
let eve: DocumentPage;
let folder: number;

const share = (role: string, account: number) =>
  server.database.run("INSERT OR REPLACE INTO collection_access VALUES (1, ?, ?, 'approved')", account, role);

beforeEach(async () => {
  server = testServer();
  const devices = ["ada", "ben", "eve"].map((name) => ({ name, device: new TestDevice(server) }));
  const hashes: string[] = [];
  for (const { device, name } of devices) hashes.push(await device.register(name));
  const { device } = devices[0]!;
  const posted = { parent_id: 0, is_url: "false", nickname: "Garden", value: "" } as const;
  ({ stack_id: folder } = (await device.post("new", posted, hashes[0])) as { stack_id: number });
  server.database.run(
    "INSERT INTO collection (account, folder, path, title, created) VALUES (1, ?, 'garden', 'Garden', 0)",
    folder,
  );
  ada = new DocumentPage(device, hashes[0]!);
  await ada.create(["One", "Two"], { parent_id: folder });
  [ben, eve] = devices.slice(1).map((each) => new DocumentPage(each.device, "garden").open(ada.id)) as [
    DocumentPage,
    DocumentPage,
  ];
  share("write", 2);
});

const locksOf = async (page: DocumentPage): Promise<Readonly<Record<string, SectionLock>>> =>
  (await page.exchange("poll")).collaboration!.locks;

it("lets users write where they hold the lock", async () => {
  expect(await ada.load()).toMatchObject({ collaboration: true });
  // Eve has read access, and Ben can't pretend to be someone else.
  expect(await eve.load(0, { document_viewer: "ben" })).not.toHaveProperty("collaboration");
  const readOnly = { success: "false", code: "document_read_only" };
  expect(await eve.exchange("claim", { sections: ["a"] })).toMatchObject(readOnly);
  expect(await eve.save(1, [changed("a", "Mine")])).toMatchObject(readOnly);
  // Her page was opened before Ben had access.
  expect(await ada.save(1, [changed("a", "One!")])).toMatchObject({ code: "document_lock_required" });

  const proofs = await ben.claim("a", "title");
  expect(Object.keys(proofs)).toEqual(["a", "title"]);
  expect(await ada.claim("b", "a")).toEqual({});
  const own = await ada.claim("b", "new");
  expect(await ben.save(1, [changed("a", "Ben’s")], { title: "Ours", ...ben.lease(proofs) })).toMatchObject({
    document: { collaboration: true },
  });
  const rejected = { success: "false", code: "document_patch_rejected" };
  expect(await ada.save(1, [changed("a", "Ada’s")], ada.lease({ ...own, a: proofs["a"]! }))).toMatchObject(rejected);
  expect(await ada.save(1, [changed("b", "Ada’s")], { title: "Mine", ...ada.lease(own) })).toMatchObject(rejected);
  const sections = [changed("b", "Ada’s"), section("new", "Three", { after: "b" })];
  expect(await ada.save(1, sections, ada.lease(own))).toMatchObject({ success: "true" });
  expect(textsOf(await eve.load())).toEqual(["Ben’s", "Ada’s", "Three"]);

  const caret = { key: "a", offset: 3, section: "a" };
  await ben.exchange("poll", { caret, revision: 2 });
  expect(await locksOf(ada)).toMatchObject({ a: { name: "ben", caret: { key: "a", offset: 3, revision: 2 } } });
  expect(JSON.stringify(await locksOf(ada))).not.toContain(proofs["a"]);
});

it("passes a lock to the user who has requested it", async () => {
  share("admin", 3);
  const proofs = await ben.claim("a");
  const { version } = (await locksOf(ada))["a"]!;
  await ada.exchange("takeover", { sections: ["a"], version: version - 1 });
  expect(await locksOf(ada)).not.toHaveProperty("a.requested");
  await ada.exchange("takeover", { sections: ["a"], version });
  expect(await locksOf(ada)).toMatchObject({ a: { name: "ben", requested: true } });
  expect(await locksOf(ben)).toMatchObject({ a: { requestedBy: "ada" } });
  // She requested it second, and can't get in between.
  const { collaboration } = await eve.exchange("takeover", { sections: ["a"], version });
  expect(collaboration!.locks["a"]).not.toHaveProperty("requested");
  await ben.exchange("release", { proofs });
  expect(await eve.claim("a")).toEqual({});
  expect(await locksOf(ada)).toMatchObject({ a: { name: "ada", token: expect.any(String) } });

  // A withdrawn request, and one from a closed page, no longer count.
  const next = (await locksOf(ben))["a"]!.version;
  await ben.exchange("takeover", { sections: ["a"], version: next });
  await ben.exchange("release", { cancel: { section: "a", version: next } });
  expect(await locksOf(ada)).not.toHaveProperty("a.requestedBy");
});

it("ends the locks of unresponsive pages, and keeps those of a closing page for its last save", async () => {
  const proofs = await ben.claim("a", "b");
  server.clock.now += LOCK_LIFE - 1;
  expect(await ada.claim("a")).toEqual({});
  await ben.exchange("release", { proofs, finish: true });
  expect(await ada.claim("a")).toEqual({});
  expect(await ben.save(1, [changed("a", "Last words")], ben.lease(proofs))).toMatchObject({ success: "true" });
  expect(await ben.save(2, [changed("a", "And more")], ben.lease(proofs))).toMatchObject({
    code: "document_patch_rejected",
  });
  expect(Object.keys(await ada.claim("a", "b"))).toEqual(["a", "b"]);
  server.clock.now += LOCK_LIFE;
  expect(Object.keys(await ben.claim("a"))).toEqual(["a"]);
});

it("doesn't trust what pages say about their user", async () => {
  share("write", 3);
  const proofs = await ben.claim("a");
  const stolen = { document_editor: ben.lease(proofs).document_editor };
  const refused = { success: "false", code: "document_access" };
  expect(await eve.save(1, [changed("a", "Eve’s")], { ...stolen, document_viewer: "ben" })).toMatchObject(refused);
  expect(await eve.exchange("release", { client: ben.client, proofs })).toMatchObject(refused);
  expect(await locksOf(ben)).toHaveProperty("a.token");
});

it("tells pages when their permission has ended", async () => {
  const proofs = await ben.claim("a");
  const post = () => ben.save(1, [changed("a", "Ben’s")], ben.lease(proofs));
  share("read", 2);
  server.database.run("DELETE FROM collection_access WHERE role = 'write'");
  expect(await post()).toMatchObject({ success: "false", code: "document_read_only" });
  // Nobody else can write there now.
  expect(await ada.exchange("poll")).toMatchObject({ collaboration: { enabled: false, locks: {} } });
  expect(await ada.save(1, [changed("a", "Ada’s")])).toMatchObject({ success: "true" });
  share("write", 2);
  await ada.device.postTo(ada.path, "move", { stack_id: ada.id, parent_id: 0, order_id: 1 });
  const refused = { success: "false", code: "document_access" };
  expect(await post()).toMatchObject(refused);
  expect(await ben.exchange("poll")).toMatchObject(refused);
  await expect(ben.load()).rejects.toThrow("document_access");
  await ada.device.postTo(ada.path, "move", { stack_id: ada.id, parent_id: folder, order_id: 1 });
  server.database.run("UPDATE collection SET published = 0");
  expect(await post()).toMatchObject(refused);
  expect(await ben.exchange("poll")).toMatchObject(refused);
});
