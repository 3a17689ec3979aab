import { mkdtempSync } from "node:fs";
import { join } from "node:path";
import Libsql from "libsql";
import { expect, inject, it, vi } from "vitest";
import { lockFiles } from "../../tests/locked-files.ts";
import { backupPathOf, Database } from "./database.ts";
import { MIGRATIONS } from "./schema.ts";

vi.mock("node:fs", async (importOriginal) =>
  (await import("../../tests/locked-files.ts")).withLockedFiles(importOriginal),
);

const folder = mkdtempSync(join(inject("scratchFolder"), "database-"));

it("reads a consistent state in portions while others write", async () => {
  const database = new Database(join(folder, "portions.db"));
  const write = () => database.run("INSERT INTO mail (recipient, subject, body, sent) VALUES ('', '', '', 0)");
  const count = "SELECT count(*) AS count FROM mail";
  write();
  const read = () =>
    database.readInPortions(function* (view) {
      const counts = [view.one(count)];
      for (let portion = 0; portion < 3; portion++) {
        yield;
        counts.push(view.one(count));
      }
      return counts;
    });
  const [first, second] = [read(), read()];
  setImmediate(write);
  expect(await Promise.all([first, second])).toEqual([Array(4).fill({ count: 1 }), Array(4).fill({ count: 1 })]);
  expect(await read()).toEqual(Array(4).fill({ count: 2 }));
  await expect(
    database.readInPortions(function* () {
      yield;
      throw new Error("It broke off.");
    }),
  ).rejects.toThrow("broke off");
  write();
  expect((await read())[0]).toEqual({ count: 3 });
  database.close();
});

it("still recognizes additions stored by an earlier version, and keeps its data beside its own", () => {
  const file = join(folder, "earlier.db");
  const earlier = new Libsql(file);
  for (const step of MIGRATIONS.slice(0, 4)) earlier.exec(step);
  earlier.exec(`
    PRAGMA user_version = 4;
    INSERT INTO account (id, hash, email, name, password, newsletter, created, login_count)
      VALUES (7, '', '\u200Bada@example.org\u202C', '', '', 0, 0, 0);
    INSERT INTO event (sync_id, account, seq, body) VALUES
      (11, 7, 1, '{"stack_id":1}'), (12, 7, 2, '{"stack_id":2}'), (13, 7, 3, '{"stack_id":3}'), (14, 7, 4, '{"stack_id":4}');
    INSERT INTO add_request VALUES (7, 'link', 11, 11), (7, 'chain', 12, 14);
    INSERT INTO collection (id, account, folder, path, title, created) VALUES (1, 7, 0, 'garden', 'Garden', 0);
    INSERT INTO collection_event (collection, seq, cause, body) VALUES
      (1, 1, 11, '{"event_action":"add","stack":{"stack_id":1,"nickname":"Secret"}}'),
      (1, 2, 11, '{"event_action":"edit","key":"notes","value":"Secret"}'),
      (1, 3, 11, '{"event_action":"move","key":"parent_id","value":3}');
  `);
  earlier.close();
  lockFiles(200);
  const database = new Database(file);
  const copy = new Libsql(backupPathOf(file));
  expect(copy.prepare("SELECT count(*) AS count FROM add_request").get()).toMatchObject({ count: 2 });
  copy.close();
  expect(database.all("SELECT email FROM account")).toEqual([{ email: "ada@example.org" }]);
  // Otherwise visitors could read them there permanently.
  const events = JSON.stringify(database.all("SELECT body FROM collection_event ORDER BY seq"));
  expect(events).toMatch(/stack_id.*notes.*parent_id\W+value\W+3/);
  expect(events).not.toContain("Secret");
  const rows = database.all<{ fields: string }>("SELECT * FROM request ORDER BY request_id DESC");
  expect(rows.map(({ fields, ...row }) => ({ ...row, fields: JSON.parse(fields) }))).toEqual([
    { account: 7, caller: 7, request_id: "link", events: "[11]", until: null, fields: { added: 1, sync_id: 11 } },
    {
      account: 7,
      caller: 7,
      request_id: "chain",
      events: "[12,13,14]",
      until: null,
      fields: {
        folders: [
          { added: 2, sync_id: 12 },
          { added: 3, sync_id: 13 },
        ],
        bookmark: { added: 4, sync_id: 14 },
      },
    },
  ]);
  database.close();
});
