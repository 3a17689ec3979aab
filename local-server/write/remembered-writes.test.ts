import { beforeEach, expect, it } from "vitest";
import type { AnswerOf, PostOf, ProcedureName } from "../../shared/protocol/index.ts";
import { procedures } from "../../shared/protocol/procedures.ts";
import { TestDevice, type TestServer, testServer } from "../server/test-device.ts";
import { forgetAnswers, REMEMBERED_WRITE_LIFE } from "./remembered-writes.ts";

let server: TestServer;
let device: TestDevice;
let hash: string;

beforeEach(async () => {
  server = testServer();
  device = new TestDevice(server);
  hash = await device.register("ada");
});

type Accepted<Name extends ProcedureName> = Extract<AnswerOf<Name>, { success: "true" }>;

async function write<Name extends ProcedureName>(name: Name, fields: PostOf<Name>): Promise<Accepted<Name>> {
  const answer = await device.post(name, fields, hash);
  expect(answer, JSON.stringify(answer)).toHaveProperty("success", "true");
  return answer as Accepted<Name>;
}

const link = { parent_id: 0, is_url: "true", nickname: "Page", value: "https%253A%252F%252Fa.example" } as const;

async function titleOf(id: number): Promise<string | undefined> {
  const answer = await device.post("load", {}, hash);
  return "stack" in answer ? answer.stack[0]?.[id]?.[0].nickname : undefined;
}

it("performs a repeated write only once, and answers it with everything that has happened since", async () => {
  const { stack_id } = await write("new", link);
  const address = { stack_id, name: "value", value: "x%253A", sync: 1, request_id: "one" } as const;
  server.faults.set({ kind: "lost", times: 1 });
  await expect(device.post("modify", address, hash)).rejects.toThrow("lost");
  await write("modify", { stack_id, name: "value", value: "theirs%253A" });
  await write("modify", { stack_id, name: "nickname", value: "Theirs" });

  const answer = await write("modify", address);
  expect(answer).toMatchObject({ web_data_id: 2, sync_ids: [2, 3] });
  expect(answer.updateSync?.map(({ value }) => value)).toEqual(["x:", 2, "theirs:", 3, "Theirs"]);
  expect((await write("modify", { ...address, sync: 6 })).updateSync).toEqual([]);

  // A refused write was not performed, so it may be tried again.
  const move = { stack_id, parent_id: 4711, order_id: 1, request_id: "two" };
  expect(await device.post("move", move, hash)).toHaveProperty("success", "false");
  await write("move", { ...move, parent_id: -1 });
});

it("forgets most writes after a month, but never forgets an add", async () => {
  const added = await write("new", { ...link, request_id: "add" });
  const { stack_id } = added;
  const rename = { stack_id, name: "nickname", value: "Mine", request_id: "rename" } as const;
  await write("modify", rename);
  await write("modify", { stack_id, name: "nickname", value: "Theirs", request_id: "other" });
  await write("modify", rename);
  expect(await titleOf(stack_id)).toBe("Theirs");

  server.clock.now += REMEMBERED_WRITE_LIFE;
  await write("language", { value: "de", request_id: "later" });
  await write("modify", rename);
  expect(await titleOf(stack_id)).toBe("Mine");

  // The answer doesn't depend on the log or on the item.
  expect(await write("new", { ...link, request_id: "add" })).toEqual(added);
  server.database.run("DELETE FROM event");
  expect(await write("new", { ...link, request_id: "add" })).toEqual({ ...added, nickname: "Mine" });
  await write("remove", { stack_id });
  server.database.run("DELETE FROM event");
  expect(await write("new", { ...link, request_id: "add" })).toMatchObject({ stack_id, sync_id: added.sync_id });
  const kept = server.database.all("SELECT fields FROM request WHERE request_id = 'add'");
  expect(JSON.stringify(kept)).not.toMatch(/Page|a\\.example/);
});

it("never returns what another user has written", async () => {
  const folder = await write("new", { ...link, is_url: "false", nickname: "Shared" });
  const secret = await write("new", { ...link, nickname: "Secret", request_id: "same" });
  server.database.run(
    "INSERT INTO collection (account, folder, path, title, created) VALUES (1, ?, 'garden', 'Garden', 0)",
    folder.stack_id,
  );
  const visitor = new TestDevice(server);
  const visitorsHash = await visitor.register("bo");
  server.database.run("INSERT INTO collection_access VALUES (1, 2, 'write', 'approved')");
  const add = { ...link, parent_id: folder.stack_id, nickname: "Rake", request_id: "same" };
  const added = (await visitor.postTo("/w/garden", "new", add)) as Accepted<"new">;
  expect(added).toMatchObject({ nickname: "Rake", order_id: 1 });
  expect(await visitor.post("new", { ...link, request_id: "same" }, visitorsHash)).toMatchObject({ nickname: "Page" });
  expect(await write("new", { ...link, request_id: "same" })).toMatchObject({ stack_id: secret.stack_id });

  // The owner has moved the item out of the collection, and edited it since.
  const { stack_id } = added;
  await write("move", { stack_id, parent_id: 0, order_id: 1 });
  await write("modify", { stack_id, name: "nickname", value: "Private" });
  server.database.run("DELETE FROM event");
  const repeated = await visitor.postTo("/w/garden", "new", add);
  expect(repeated).toMatchObject({ success: "true", stack_id });
  expect(repeated).not.toHaveProperty("nickname");
});

it("remembers a write whose answer may not be stored, but not the answer", async () => {
  const add = { app_key: "vault", data: '{"key":"hush"}', request_id: "one" };
  const table: { forgets?: boolean } = procedures.app_data_set;
  table.forgets = true;
  try {
    expect(await write("app_data_set", add)).toEqual({ success: "true", value: { key: "hush" } });
    expect(await write("app_data_set", add)).toEqual({ success: "true" });
    expect(JSON.stringify(server.database.all("SELECT * FROM request"))).not.toContain("hush");
  } finally {
    delete table.forgets;
  }
});

it("can forget an account's answers without performing any write again", async () => {
  const { stack_id } = await write("new", { ...link, request_id: "add" });
  const data = { app_key: "vault", data: '{"key":"hush"}', request_id: "data" };
  await write("app_data_set", data);
  await write("app_data_set", { app_key: "vault", data: '{"key":"later"}' });
  await write("modify", { stack_id, name: "notes", value: "Theirs" });
  const late = { stack_id, name: "notes", value: "Mine", known: 1, request_id: "late" } as const;
  await write("modify", late);
  forgetAnswers(server.database, 1);
  expect(await write("modify", late)).toHaveProperty("is_overtaken");
  expect(JSON.stringify(server.database.all("SELECT * FROM request"))).not.toContain("hush");
  expect(await write("app_data_set", data)).toEqual({ success: "true" });
  const kept = await device.post("app_data_get", { app_key: "vault", data_keys: "key" }, hash);
  expect(kept).toMatchObject({ list: { key: "later" } });
  expect(await write("new", { ...link, request_id: "add" })).toMatchObject({ stack_id });
});
