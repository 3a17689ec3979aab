/**
 * Calls every procedure with fields generated from its declaration, as users without permission. New procedures are
 * included as soon as they are in their table.
 */
import { beforeEach, expect, it } from "vitest";
import {
  type Caller,
  type CollectionScene,
  collectionField,
  type Field,
  type FieldKind,
  type Procedure,
  type ProcedureName,
  SETTINGS,
  type SettingName,
} from "../../shared/protocol/index.ts";
import { procedures } from "../../shared/protocol/procedures.ts";
import { TestDevice, type TestServer, testServer } from "./test-device.ts";

/** Contained in all private data of the owner */
const SECRET = "Nobody else's business";

type Name = "nobody" | "another" | "reader" | "writer" | "owner";
/** The callers for each role, at a public collection's address */
const ROLES: Record<Exclude<Name, "owner">, Caller[]> = {
  nobody: [],
  another: ["visitor", "signedIn"],
  reader: ["visitor", "signedIn", "reader"],
  writer: ["visitor", "signedIn", "reader", "writer"],
};

let server: TestServer;
let hash: string;
/** The published folder, and a folder and a link outside it */
let ids: { shared: number; folder: number; secret: number };
let callers: Record<Name, TestDevice>;

async function add(parent_id: number, nickname: string, is_url: "true" | "false" = "false"): Promise<number> {
  const item = { parent_id, nickname, is_url, notes: nickname, value: "https%253A%252F%252Fa.example" };
  const answer = await callers.owner.post("new", item, hash);
  return "stack_id" in answer ? answer.stack_id : 0;
}

beforeEach(async () => {
  server = testServer({ mayRead: () => false });
  const device = () => new TestDevice(server);
  callers = { owner: device(), another: device(), reader: device(), writer: device(), nobody: device() };
  hash = await callers.owner.register("owner");
  for (const name of ["another", "reader", "writer"] as const) await callers[name].register(name);
  const folder = await add(0, SECRET);
  ids = { shared: await add(0, "Shared"), folder, secret: await add(folder, SECRET, "true") };
  server.database.run(
    "INSERT INTO collection (account, folder, path, title, created) VALUES (1, ?, 'garden', 'Garden', 0)",
    ids.shared,
  );
  // Only these two have access.
  server.database.run("INSERT INTO collection_setting VALUES (1, 'access', 'mode', '\"restricted\"')");
  server.database.run("INSERT INTO collection_access VALUES (1, 3, 'read', 'approved'), (1, 4, 'write', 'approved')");
});

/** A value that a page might send for a field about this item or folder */
function sample({ kind, words }: Field, item: number, folder: number): unknown {
  const samples: Record<FieldKind, unknown> = {
    color: "#123456",
    converted: JSON.stringify([{ stack_id: item, is_url: 1, ete_index: 0, icon: "", nickname: "changed" }]),
    cursor: 0,
    encoded: "changed",
    file: new File(["GIF89a\x01\0\x01\0\0\0\0"], "picture.gif"),
    flag: 1,
    folder,
    imported: '[{"type":"folder","name":"changed","level":1}]',
    item,
    itemOrNone: item,
    items: item,
    json: '{"changed":1}',
    language: "de",
    links: JSON.stringify([item]),
    moment: "2030-01-01T00:00:00.000Z",
    names: '["changed"]',
    onOff: 0,
    orders: `1:${item}`,
    place: 1,
    text: "changed",
    whole: 0,
    wholes: `[${folder}]`,
    word: words?.[0],
    words: words?.[0],
  };
  return samples[kind];
}

/** These fields identify the subject of a request. Others may be omitted if that is allowed. */
const ABOUT: readonly FieldKind[] = ["folder", "item", "itemOrNone", "items", "links", "orders"];

async function post(who: Name, path: string, name: ProcedureName, item: number, folder: number): Promise<string> {
  const { fields: declared }: Procedure = procedures[name];
  const [scene, key] = [declared["scene"]?.words?.[0], declared["key"]?.words?.[0]];
  // The possible values depend on the setting named in another field.
  const value = collectionField(scene as CollectionScene, key!) ?? SETTINGS[key as SettingName]?.value;
  const fields = value && declared["value"] ? { ...declared, value } : declared;
  const posted = Object.entries(fields)
    .filter(([, { kind, optional }]) => !optional || ABOUT.includes(kind))
    .map(([field, declared]) => [field, sample(declared, item, folder)]);
  const answer = await callers[who].sendTo(path, name, { sync: 0, request_id: name, ...Object.fromEntries(posted) });
  return answer.text();
}

/** All stored rows of the owner in all tables. Of items and their events, only those that aren't published. */
function ownersRows(): unknown {
  const { database } = server;
  const tables = database.all<{ name: string }>(
    `SELECT DISTINCT item.name FROM sqlite_schema AS item, pragma_table_info(item.name) AS part
     WHERE item.type = 'table' AND part.name = 'account'
       AND item.name NOT IN ('collection_access', 'event', 'request', 'stack')`,
  );
  return [
    database.all("SELECT * FROM stack WHERE account = 1 AND parent_id IN (0, ?)", ids.folder),
    database.all("SELECT * FROM account WHERE id = 1"),
    database.all("SELECT * FROM collection_setting"),
    ...tables.map(({ name }) => database.all(`SELECT * FROM ${name} WHERE account = 1`)),
  ];
}

const names = Object.keys(procedures) as ProcedureName[];
const isFor = (name: ProcedureName, callers: readonly Caller[]) =>
  (procedures[name].by as readonly Caller[]).some((caller) => callers.includes(caller));
const REFUSED =
  /"(?:redirect_to_login|access_restricted)":"true"|"code":"(?:no_right|unknown_collection|document_access|document_read_only)"|"refresh_required"/;

it("gives nobody but its owner access to an account", async () => {
  // This one would delete everything that the others need.
  for (const name of names.filter((name) => isFor(name, ["owner"]) && name !== "delete_all_bookmarks")) {
    // Proves that the requests below are only refused because of missing permission, not because of their fields.
    const answer = await post("owner", `/bookmarks/index/acc/${hash}`, name, await add(0, "Link", "true"), ids.folder);
    expect(answer, `${name}: ${answer}`).not.toMatch(/malformed|no_right|unknown_item|encryption_changed/);
    if (!procedures[name].writes || !answer.startsWith('{"success":"true"')) continue;
    expect(server.database.one("SELECT 1 FROM request WHERE request_id = ?", name), `${name} once`).toBeDefined();
  }
  const before = ownersRows();
  for (const name of names) {
    for (const who of ["nobody", "another"] as const) {
      const answer = await post(who, `/bookmarks/index/acc/${hash}`, name, ids.secret, ids.folder);
      const of = `${name} by ${who}: ${answer}`;
      expect(answer, of).not.toContain(SECRET);
      expect(ownersRows(), of).toEqual(before);
      if (!isFor(name, ["anybody", "signedIn"])) expect(answer, of).toMatch(REFUSED);
    }
  }
});

it("lets visitors of a collection do what they may, and nothing outside it", async () => {
  for (const name of names) {
    for (const [who, roles] of Object.entries(ROLES) as [keyof typeof ROLES, Caller[]][]) {
      const link = await add(ids.shared, "Link", "true");
      const [before, items] = [ownersRows(), server.database.all("SELECT * FROM stack")];
      const outside = await post(who, "/w/garden", name, ids.secret, ids.folder);
      const inside = await post(who, "/w/garden", name, link, ids.shared);
      const of = `${name} by ${who}: ${outside} ${inside}`;
      expect(outside + inside, of).not.toContain(SECRET);
      expect(ownersRows(), of).toEqual(before);
      if (!roles.includes("writer")) expect(server.database.all("SELECT * FROM stack"), of).toEqual(items);
      if (!isFor(name, ["anybody"])) expect(!REFUSED.test(inside), of).toBe(isFor(name, roles));
    }
  }
});
