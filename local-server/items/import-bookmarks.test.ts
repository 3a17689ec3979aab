import { expect, it } from "vitest";
import type { StackMap } from "../../shared/bookmarks/index.ts";
import type { AnswerOf, ImportPosition, PostOf } from "../../shared/protocol/index.ts";
import { TestDevice, testServer } from "../server/test-device.ts";

const START: ImportPosition = { parents: [0], orders: [1], level: 1, last_stack: 0 };

async function account() {
  const server = testServer();
  const device = new TestDevice(server);
  const hash = await device.register("ada");
  const post = (lines: readonly string[], from: ImportPosition, more: Partial<PostOf<"import_bookmarks">> = {}) => {
    const chunk = lines.map((line) => {
      const name = line.trimStart();
      const level = (line.length - name.length) / 2 + 1;
      return name.startsWith("/")
        ? { type: "folder", name, level, description: "Of a folder" }
        : { type: "link", name, level, link: `https://${name}.example/`, notes: "Of a link" };
    });
    const fields = { ...from, parents: JSON.stringify(from.parents), orders: JSON.stringify(from.orders) };
    return device.post("import_bookmarks", { chunk: JSON.stringify(chunk), is_ete: false, ...fields, ...more }, hash);
  };
  const resultOf = (answer: AnswerOf<"import_bookmarks">) => {
    if (!("result" in answer)) throw new Error(JSON.stringify(answer));
    return answer.result;
  };
  const outline = async () => {
    const answer = await device.post("load", {}, hash);
    const tree: StackMap = "stack" in answer ? answer.stack : {};
    const below = (folder: number, indent: string): string[] =>
      Object.values(tree[folder] ?? {})
        .map((entry) => entry[0])
        .sort((one, other) => one.order_id - other.order_id)
        .flatMap(({ nickname, stack_id }) => [indent + nickname, ...below(stack_id, `${indent}  `)]);
    return below(0, "");
  };
  return { server, device, hash, post, resultOf, outline };
}

it("adds a tree in batches that end anywhere, each of them once", async () => {
  const { outline, post, resultOf, server } = await account();
  const lines = ["a", "/B", "  /C", "    c", "    d", "  e", "/F", "g", "  strayed"];
  let position = START;
  for (const [index, line] of lines.entries()) {
    const one = { request_id: `batch ${index}` };
    const answer = await post([line], position, one);
    expect(await post([line], position, one)).toEqual(answer);
    position = resultOf(answer);
  }
  expect(await outline()).toEqual([...lines.slice(0, -1), "strayed"]);
  const events = server.database.all<{ body: string }>("SELECT body FROM event");
  expect(events.filter(({ body }) => body.includes('"add"'))).toHaveLength(lines.length);
  const typed = server.database.all("SELECT nickname FROM stack WHERE titled = 1 AND notes = 'Of a link'");
  expect(typed).toHaveLength(6);
  expect(server.database.all("SELECT 1 FROM stack WHERE description = 'Of a folder'")).toHaveLength(3);
});

it("continues after its last items while users move and delete others", async () => {
  const { device, hash, outline, post, resultOf, server } = await account();
  let position = resultOf(await post(["/A", "  /B", "    b"], START));
  const [, a, b] = position.parents;
  const top = { parent_id: 0, order_id: 1, is_url: "false", nickname: "/New", value: "" } as const;
  await device.post("new", top, hash);
  await device.post("remove", { stack_id: b! }, hash);
  position = resultOf(await post(["    c", "  d", "e"], position));
  expect(await outline()).toEqual(["/New", "/A", "  c", "  d", "e"]);

  // Naming the folders of another account gives no access to it.
  const stranger = new TestDevice(server);
  const theirs = { parent_id: 0, is_url: "false", nickname: "Theirs", value: "" } as const;
  const { stack_id } = (await stranger.post("new", theirs, await stranger.register("bo"))) as { stack_id: number };
  const foreign = { ...position, parents: [0, stack_id], orders: [3, 1], last_stack: a! };
  expect(resultOf(await post(["  f"], foreign)).parents).toEqual([0, 0]);
});

it("moves the following items only once for a whole batch", async () => {
  const { outline, post, server } = await account();
  const lines = Array.from({ length: 100 }, (_, index) => `${index}`);
  for (let batch = 0; batch < 5; batch++) await post(lines, { ...START, orders: [1 + 100 * batch] });
  const written = () => server.database.one<{ rows: number }>("SELECT total_changes() AS rows")!.rows;
  const before = written();
  await post(lines, START);
  expect(written() - before).toBeLessThan(5000);
  expect((await outline()).slice(0, 101)).toEqual([...lines, "0"]);
});

it("refuses a whole batch if a link has no address, or if the account is encrypted and the batch isn't", async () => {
  const { device, hash, outline, post, server } = await account();
  const chunk = JSON.stringify([
    { type: "folder", name: "A", level: 1 },
    { type: "link", name: "B", level: 1 },
  ]);
  expect(await post([], START, { chunk })).toMatchObject({ success: "false", code: "no_address" });
  expect(await outline()).toEqual([]);
  server.database.run("UPDATE account SET key_check = 'x', ete_index = 1");
  expect(await post(["/A"], START)).toMatchObject({ code: "encryption_changed" });
  expect(await post(["/A"], START, { is_ete: true, ete_index: 1 })).toMatchObject({ code: "encryption_changed" });
  expect(await device.post("load", {}, hash)).toMatchObject({ stack: {} });
});
