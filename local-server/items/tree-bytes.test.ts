/*
 * Builds one tree whose folder sizes fall on both sides of the limits in `treeBytes`, and compares
 * what the generator returns for several starting folders with the rows of the table.
 */
import { expect, it } from "vitest";
import type { StackMap } from "../../shared/bookmarks/index.ts";
import { TestDevice, testServer } from "../server/test-device.ts";
import { treeBytes } from "./tree-bytes.ts";

it("reads every item once, however the tree is split into portions", async () => {
  const server = testServer();
  const { database } = server;
  await new TestDevice(server).register("ada");
  // 3000 and 1500 items exceed a portion of 1000, 999 just fits, and 1205 folders need more than
  // one slice of 500.
  const sizes = [1, 3000, 0, 999, ...Array(1200).fill(1), 1500];
  const folders: number[] = [];
  database.transaction(() => {
    // The quotation marks in the title would break the JSON if they weren't escaped.
    const add = (parent: number, place: number, kind: 0 | 1) =>
      database.run(
        `INSERT INTO stack (account, parent_id, order_id, is_url, nickname, value, description, tags, notes, ete_index,
           web_data_id, created) VALUES (1, ?, ?, ?, ?, '', '', '', '', 0, 0, '')`,
        parent,
        place,
        kind,
        `"${place}"`,
      ).id;
    // Folders with an odd index go into the first folder, the others into the root.
    for (const [index] of sizes.entries()) folders.push(add(index % 2 ? folders[0]! : 0, index + 1, 0));
    sizes.forEach((size, index) => {
      for (let place = 1; place <= size; place++) add(folders[index]!, place + 5000, 1);
    });
    // An item on the quick bar, which `read(0)` must leave out.
    add(-1, 1, 1);
  });

  const read = (top?: number) => {
    const portions = treeBytes(database, 1, top);
    // The pieces are the generator's return value, so it has to run to its end.
    let next = portions.next();
    while (!next.done) next = portions.next();
    const tree = JSON.parse(Buffer.concat(next.value).toString()) as StackMap;
    return Object.entries(tree).flatMap(([parent, children]) =>
      Object.values(children).map((entry) => `${parent}:${(entry as { 0: { stack_id: number } })[0].stack_id}`),
    );
  };
  const rows = database
    .all<{ place: string; parent_id: number }>("SELECT parent_id || ':' || stack_id AS place, parent_id FROM stack")
    .map(({ parent_id, place }) => ({ parent: parent_id, place }));
  const places = (isWanted: (parent: number) => boolean) =>
    rows.filter(({ parent }) => isWanted(parent)).map(({ place }) => place);
  expect(read().sort()).toEqual(places(() => true).sort());
  expect(read(0).sort()).toEqual(places((parent) => parent !== -1).sort());
  // The first folder and those inside it.
  const below = folders.filter((_, index) => !index || index % 2);
  expect(read(folders[0]).sort()).toEqual(places((parent) => below.includes(parent)).sort());
  expect(read(folders[2])).toEqual([]);
});
