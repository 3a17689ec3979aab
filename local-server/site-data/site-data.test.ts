/*
 * Tests reading web pages from end to end: a local HTTP server plays the web, and a test server
 * reads from it when a device posts. `account` sets up both the server and a registered account,
 * and returns helpers to add a link, have its page read and load the stored record. What is
 * suggested and what is stored are checked separately, because reading a page need not change the
 * link. The web server and its list of requests are shared by all tests, so a test that counts
 * requests compares with the count before.
 */
import { createServer as createHttpServer, type IncomingMessage, type Server, type ServerResponse } from "node:http";
import type { AddressInfo } from "node:net";
import { gzipSync } from "node:zlib";
import { afterAll, beforeAll, expect, it } from "vitest";
import type { StackRecord } from "../../shared/bookmarks/stack-record.ts";
import type { PostOf } from "../../shared/protocol/index.ts";
import type { ServerOptions } from "../server/server.ts";
import { TestDevice, testServer } from "../server/test-device.ts";
import { isPublicAddress, readAddress } from "./public-web.ts";

/**
 * `/icon.png` sends these bytes without a media type, so a type in an answer can't come from the
 * header.
 */
const PNG = Buffer.from(
  "iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR42mNk+M9QDwADhgGAWjR9awAAAABJRU5ErkJggg==",
  "base64",
);

/** A simulated web: the responses by path, and the number of requests */
const pages: Record<string, (response: ServerResponse, request: IncomingMessage) => unknown> = {
  "/page": (response) =>
    response
      .setHeader("Content-Type", "text/html")
      .end('<title>A page</title><meta name="description" content="About it"><link rel="icon" href="/icon.png">'),
  "/words": (response) =>
    response
      .setHeader("Content-Type", "text/html")
      .end(
        '<head><title>Tea</title><link rel="icon" href="/icon.png"></head><body><script>no("word")</script>' +
          "<p>Green <b>tea</b> brews, K&auml;se &amp; tea</p><style>p{}</style></body>",
      ),
  "/latin": (response) =>
    response
      .setHeader("Content-Type", "text/html; charset=iso-8859-1")
      .setHeader("Content-Encoding", "gzip")
      .end(gzipSync(Buffer.from("<title>Käse</title>", "latin1"))),
  "/icon.png": (response) => response.end(PNG),
  "/moved": (response) => response.writeHead(302, { Location: "/page" }).end(),
  "/in-circles": (response) => response.writeHead(302, { Location: "/in-circles" }).end(),
  "/into-the-network": (response, { headers }) =>
    response.writeHead(302, { Location: `http://127.0.0.2:${headers.host?.split(":")[1]}/page` }).end(),
  "/robots": (response) =>
    response
      .setHeader("Content-Type", "text/html")
      .end('<title>Just a moment...</title><link rel="icon" href="/icon.png">'),
  "/long": (response) =>
    response.setHeader("Content-Type", "text/html").end(`<title>Long</title>${"x".repeat(3_000_000)}`),
  "/endless": (response) => response.setHeader("Content-Type", "text/html").write("<title>End"),
  "/silent": () => {},
  "/busy": (response) => response.writeHead(429, { "Retry-After": "120" }).end(),
  "/broken": (response) => response.writeHead(500).end(),
};
/**
 * Grows through the whole run and is never cleared.
 */
const asked: string[] = [];
let web: Server;
let address: string;

beforeAll(async () => {
  web = createHttpServer((request, response) => {
    const path = request.url ?? "";
    asked.push(path);
    // Pages are looked up at each request, so a test can add one later, as `/slow` does. Paths
    // without an entry, such as `/missing` and `/favicon.ico`, get a 404.
    if (pages[path]) pages[path](response, request);
    else response.writeHead(404).end();
  });
  // Port 0 lets the system choose a free port, which is known only once the server listens.
  // Without a host, it listens on all addresses of the machine, not just the one that tests may
  // read.
  await new Promise<void>((listening) => web.listen(0, listening));
  address = `http://127.0.0.1:${(web.address() as AddressInfo).port}`;
});
afterAll(() => {
  // `/silent` and `/endless` never finish their responses, and `close` alone would wait for such
  // connections.
  web.closeAllConnections();
  web.close();
});

/**
 * The default check permits exactly one local address, so that the simulated web can be read while
 * another local address still counts as forbidden. Passing `{}` leaves the server with its own
 * check. If a server is passed, the options have no effect and the account is added to that
 * server.
 */
async function account(
  options: Partial<ServerOptions> = { mayRead: (ip) => ip === "127.0.0.1" },
  server = testServer(options),
  name = "ada",
) {
  const device = new TestDevice(server);
  const hash = await device.register(name);
  return {
    server,
    device,
    hash,
    // The address is encoded twice, so a slash is sent as `%252F`. A refusal throws with the whole
    // answer, because later steps would otherwise fail for a reason that is hard to see.
    async add(value: string, more: Partial<PostOf<"new">> = {}): Promise<StackRecord> {
      const post = {
        parent_id: 0,
        is_url: "true",
        nickname: "",
        value: encodeURIComponent(encodeURIComponent(value)),
      } as const;
      const answer = await device.post("new", { ...post, ...more }, hash);
      if (!("stack_id" in answer)) throw new Error(JSON.stringify(answer));
      return answer;
    },
    // Loads the account again, so the result shows what is stored, whatever an earlier answer
    // claimed.
    async record(id: number): Promise<StackRecord | undefined> {
      const answer = await device.post("load", {}, hash);
      return "stack" in answer ? answer.stack[0]?.[id]?.[0] : undefined;
    },
    // By default, `no_apply` asks for suggestions without changing the link. Tests that want the
    // data applied override it with `undefined`.
    async read(record: StackRecord, more: Partial<PostOf<"process_web">> = {}) {
      const { stack_id, web_data_id } = record;
      const buffer = JSON.stringify([{ stack_id, web_data_id }]);
      const answer = await device.post("process_web", { buffer, no_apply: "1", sync: 0, ...more }, hash);
      if (!("stacks" in answer)) throw new Error(JSON.stringify(answer));
      return answer.stacks[0]!;
    },
  };
}

it("suggests the data of the web page, and saves what is accepted", async () => {
  const { add, read, record, device, hash, server } = await account();
  // `/moved` redirects to `/page`, so the title and icon below also show that the redirect was
  // followed.
  const link = await add(`${address}/moved`, { description: "My own words" });
  const data = await read(link);
  expect(data).toMatchObject({
    nickname: "A page",
    description: "About it",
    _proxy_quality: { http_status: 200, has_title: true, has_icon: true, has_description: true },
  });
  // Reading alone has left the link as it was.
  expect(await record(link.stack_id)).toMatchObject({ nickname: "", icon: "", parse_date: 0 });

  const accept = { stack_id: link.stack_id, fields: "title,icon,description", missing_only: "1", sync: 0 } as const;
  // An id that differs from the link's current one stands for a suggestion made for an earlier
  // state of the link, which must not be applied.
  const stale = { ...accept, expected_value: link.value, expected_web_data_id: Number(link.web_data_id) + 1 };
  expect(await device.post("apply_proxy_suggestion", stale, hash)).toMatchObject({
    success: "false",
    code: "item_changed",
  });
  const accepted = await device.post("apply_proxy_suggestion", { ...accept, expected_value: link.value }, hash);
  // `missing_only` fills empty fields: the nickname was empty and takes the title, while the
  // description stays although `fields` lists it. `parse_date` is in seconds, the clock in
  // milliseconds.
  const applied = {
    nickname: "A page",
    title: "A page",
    icon: data.icon,
    description: "My own words",
    parse_date: server.clock.now / 1000,
  };
  expect(accepted).toMatchObject({ success: "true", applied });
  expect(await record(link.stack_id)).toMatchObject(applied);

  // The icon is now a path on the test server, which serves its stored copy with a type that the
  // web server never sent.
  const icon = await server.fetch(new Request(`http://127.0.0.1:4790${data.icon}`));
  expect(icon.headers.get("content-type")).toBe("image/png");
  expect(Buffer.from(await icon.arrayBuffer())).toEqual(PNG);
});

it("fills in a new link, but keeps a title that the user has entered, and uses none from a bot check", async () => {
  const { add, read, record, device, hash } = await account();
  // A nickname sent with the new link counts as a guess, so the title of the page may replace it.
  const guessed = await add(`${address}/page`, { nickname: "Page 127" });
  const data = await read(guessed, { no_apply: undefined });
  expect(data).toMatchObject({ nickname: "A page", _proxy_applied: { nickname: "A page" } });
  expect(await record(guessed.stack_id)).toMatchObject({
    nickname: "A page",
    description: "About it",
    icon: data.icon,
  });

  const typed = await add(`${address}/page`);
  // A nickname set by `modify` counts as the user's own. It stays, but the icon is still filled
  // in.
  await device.post("modify", { stack_id: typed.stack_id, name: "nickname", value: "Mine" }, hash);
  expect(await read(typed, { no_apply: undefined })).toMatchObject({ nickname: "Mine" });
  expect(await record(typed.stack_id)).toMatchObject({ nickname: "Mine", icon: data.icon });

  // This nickname is a guess too and would be replaced like the first one, if the title weren't
  // that of a bot check. The icon of such a page isn't used either.
  const robots = await add(`${address}/robots`, { nickname: "Guessed" });
  await read(robots, { no_apply: undefined });
  expect(await record(robots.stack_id)).toMatchObject({ nickname: "Guessed", icon: "" });
});

it("chooses an icon immediately for a details view, and prepares icons for many links", async () => {
  const { add, read, record, device, hash } = await account();
  const shown = await add(`${address}/page`);
  // `selection` stores the icon even though `no_apply` is set; the nickname stays empty.
  const first = await read(shown, { selection: "open" });
  expect(first._selected_icon).toBe(first.icon);
  expect(first).not.toHaveProperty("_selected_complete");
  expect(await record(shown.stack_id)).toMatchObject({ icon: first.icon, nickname: "" });

  const [page, bare, folder] = [
    await add(`${address}/page`),
    await add(`${address}/latin`),
    await add("x", { is_url: "false" }),
  ];
  // The last id belongs to no link. It gets a result of its own instead of failing the whole
  // request, and the results keep the order of the ids. `/latin` names no icon and there is no
  // `/favicon.ico`, hence `no_valid_icon`.
  const stack_ids = JSON.stringify([page.stack_id, bare.stack_id, folder.stack_id, 4711]);
  const answer = await device.post("prepare_proxy_icons", { source: "import", stack_ids, sync: 0 }, hash);
  expect(answer).toMatchObject({
    success: "true",
    results: [
      { stack_id: page.stack_id, status: "complete", icon: first.icon },
      { stack_id: bare.stack_id, status: "no_valid_icon" },
      { stack_id: folder.stack_id, status: "ineligible", reason: "no_web_address" },
      { stack_id: 4711, status: "ineligible", reason: "item_changed" },
    ],
  });
  await device.post("process_web_parsed", { stack_id: bare.stack_id }, hash);
  expect(await record(bare.stack_id)).toHaveProperty("parse_date", expect.any(Number));
});

// `/latin` needs both unpacking and the character set from its header. `/long` exceeds the limit
// of 2 MiB, but its title is in the part that is kept. A 404 is an answer, whereas a 500 or a
// sixth redirect leads to another attempt. `/busy` asks for 120 seconds, which are added to the
// test clock's start in 2030. `/into-the-network` starts at a permitted address and redirects to a
// forbidden one, so the check has to be repeated after a redirect.
it.each([
  ["/latin", { nickname: "Käse" }],
  ["/long", { nickname: "Long" }],
  ["/missing", { _proxy_quality: { http_status: 404 } }],
  ["/in-circles", { _proxy_pending: { status: "retrying" } }],
  ["/broken", { _proxy_pending: { status: "retrying" } }],
  ["/busy", { _proxy_pending: { status: "blocked", available_at_unix: Date.UTC(2030, 0, 1) / 1000 + 120 } }],
  ["/into-the-network", { _proxy_error: "address_refused" }],
])("reads %s as far as possible", async (path, expected) => {
  const { add, read } = await account();
  expect(await read(await add(address + path))).toMatchObject(expected);
});

it("gives up on a page that doesn't end", async () => {
  // The headers and the start of a title do arrive, so the signal must also end the reading of the
  // content, not just the wait for a response.
  await expect(readAddress(`${address}/endless`, AbortSignal.timeout(50), () => true)).rejects.toThrow();
});

it("doesn't let one account delay the pages of another", async () => {
  const { add, device, hash, server } = await account();
  const links = [];
  for (let count = 0; count < 10; count++) links.push((await add(`${address}/silent`)).stack_id);
  // Watching starts the reading without waiting for it; `read` would wait for pages that never
  // answer. The ten requests stay open while the other account reads its page on the same server.
  await device.post("sync", { sync: 0, proxy_watch: JSON.stringify(links) }, hash);
  const other = await account({}, server, "bob");
  expect(await other.read(await other.add(`${address}/page`))).toMatchObject({ nickname: "A page" });
  server.close();
});

it("sends no requests to this machine or its network", async () => {
  const { add, read } = await account({});
  const { port } = new URL(address);
  const before = asked.length;
  for (const host of ["127.0.0.1", "localhost", "[::1]", "0x7f.1", "[::ffff:127.0.0.1]"]) {
    expect(await read(await add(`http://${host}:${port}/page`)), host).toHaveProperty(
      "_proxy_error",
      "address_refused",
    );
  }
  // An error alone could also come after a request; the unchanged count shows that none arrived.
  expect(asked.length).toBe(before);
  for (const ip of [
    "10.1.2.3",
    "192.168.0.1",
    "169.254.169.254",
    "100.64.0.1",
    "0.0.0.0",
    "fd00::1",
    "fe80::1",
    "::",
    "x",
  ]) {
    expect(isPublicAddress(ip), ip).toBe(false);
  }
  for (const ip of ["8.8.8.8", "2606:4700::1111"]) expect(isPublicAddress(ip), ip).toBe(true);
});

it("reports the state of watched links to a ping, and gives up after the third attempt", async () => {
  const { add, server, device, hash } = await account();
  const [page, broken] = [await add(`${address}/page`), await add(`${address}/broken`)];
  const watched = [page, broken].map(({ stack_id, web_data_id }) => ({ stack_id, web_data_id }));
  const ping = async () =>
    (await device.post("sync", { sync: 2, proxy_watch: JSON.stringify(watched) }, hash)).proxy_progress;
  // The first ping starts the reading and answers at once, so both links are still waiting. Later
  // pings have to be repeated until the results are there.
  expect(await ping()).toMatchObject([{ status: "waiting" }, { status: "waiting" }]);
  await expect.poll(ping).toMatchObject([{ status: "complete", data: { nickname: "A page" } }, { status: "retrying" }]);
  // The first attempt has failed by now. The next one isn't due until the clock has moved, so each
  // round allows one more: the second leads to `retrying`, the third to `failed`.
  for (const status of ["retrying", "failed"]) {
    server.clock.now += 5 * 60_000;
    await expect.poll(async () => (await ping())?.[1]?.status).toBe(status);
  }
});

it("reads nothing for an account that has turned it off or is encrypted", async () => {
  const { add, device, hash, server } = await account();
  const link = await add(`${address}/page`);
  const read = () => device.post("process_web", { buffer: JSON.stringify([{ stack_id: link.stack_id }]) }, hash);
  // Written directly to the table, for the first account, whose id is 1. Values are stored as
  // JSON, hence the text `0`.
  server.database.run("INSERT INTO setting VALUES (1, 'config', 'proxy', '0', 0)");
  const before = asked.length;
  expect(await read()).toMatchObject({ proxy_disabled: "true", stacks: [{ _proxy_error: "proxy_disabled" }] });
  // The setting is still off, so the changed error below shows that encryption is reported first
  // here.
  server.database.run("UPDATE account SET key_check = 'x', ete_index = 1");
  expect(await read()).toMatchObject({ stacks: [{ _proxy_error: "account_encrypted" }] });
  expect(await device.post("proxy_icon", { url: `${address}/icon.png` }, hash)).toHaveProperty("success", "false");
  expect(asked.length).toBe(before);
});

it("stores nothing of a page that was being read when the account was encrypted", async () => {
  const { add, read, server } = await account();
  const link = await add(`${address}/slow`);
  // Encrypts the account while its page is being read: the request has been sent, and the answer
  // is still to come.
  pages["/slow"] = (response, request) => {
    server.database.run("UPDATE account SET key_check = 'x', ete_index = 1");
    pages["/page"]!(response, request);
  };
  await read(link);
  // The icon was requested after the encryption, so the reading did go on. Without this check, the
  // empty tables below could just mean that it had stopped early.
  expect(asked.slice(-2)).toEqual(["/slow", "/icon.png"]);
  const { database } = server;
  expect([database.all("SELECT * FROM site_data"), database.all("SELECT * FROM picture")]).toEqual([[], []]);
});

it("returns the picture at an address, or the icon of the web page there", async () => {
  const { device, hash } = await account();
  const icon = `data:image/png;base64,${PNG.toString("base64")}`;
  for (const path of ["/icon.png", "/page"]) {
    expect(await device.post("proxy_icon", { url: address + path }, hash)).toEqual({ success: "true", icon });
  }
  // In order: a page without an icon, a missing page, an address that the check refuses, a
  // protocol other than that of web pages, and text that isn't an address.
  for (const url of [`${address}/latin`, `${address}/missing`, "http://127.0.0.2:1/", "file:///etc/passwd", "x"]) {
    expect(await device.post("proxy_icon", { url }, hash), url).toHaveProperty("success", "false");
  }
});

it("returns the data of a page before it is saved, and stores nothing of it", async () => {
  const { device, hash, server } = await account();
  const read = (path: string, more = {}) => device.post("proxy_details", { url: address + path, ...more }, hash);
  // The words come from the body without its script and style. The second "tea" is dropped as a
  // repetition, and "Tea" from the title isn't counted because the head is skipped. The icon is
  // embedded in the answer, since no stored copy exists to refer to.
  expect(await read("/words")).toEqual({
    success: "true",
    complete: "true",
    http_status: 200,
    title: "Tea",
    description: "",
    keywords: "",
    wordcloud: "Green tea brews Käse",
    icon: `data:image/png;base64,${PNG.toString("base64")}`,
  });
  expect(await read("/missing")).toMatchObject({ success: "false", complete: "false" });
  expect(server.database.all("SELECT * FROM site_data")).toEqual([]);

  const before = asked.length;
  server.database.run("INSERT INTO setting VALUES (1, 'config', 'proxy', '0', 0)");
  expect(await read("/words")).toMatchObject({ success: "false", code: "proxy_disabled" });
  server.database.run("UPDATE account SET key_check = 'x', ete_index = 1");
  // `private` lifts the refusal for encrypted accounts, as the last line shows, but not the one
  // for accounts that have turned reading off.
  expect(await read("/words", { private: "1" })).toMatchObject({ code: "proxy_disabled" });
  server.database.run("UPDATE setting SET value = '1'");
  expect(await read("/words")).toMatchObject({ code: "account_encrypted" });
  expect(asked.length).toBe(before);
  expect(await read("/words", { private: "1" })).toMatchObject({ success: "true" });
});
