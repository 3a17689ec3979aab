import { expect, it } from "vitest";
import { TestDevice, testServer } from "../server/test-device.ts";
import { logEvent, MAX_MISSED_EVENTS } from "./event-log.ts";
import { eventsAfter } from "./events-after.ts";

it("numbers each account's events without gaps, and returns those after the cursor", async () => {
  const server = testServer();
  const { database } = server;
  const device = new TestDevice(server);
  const hashes = [await device.register("ada"), await device.register("bob")];
  const log = (account: number, value: string) =>
    logEvent(database, account, { event_action: "edit", table: "settings", key: "language", value });

  log(1, "de");
  expect(() =>
    database.transaction(() => {
      log(1, "fr");
      throw new Error("The rest of the change failed.");
    }),
  ).toThrow("The rest");
  log(2, "es");
  log(1, "en");

  const events = async (sync: number, hash = "") => (await device.post("sync", { sync }, hash)).updateSync;
  expect(await events(0, hashes[0])).toMatchObject([
    { seq: 1, event_action: "edit", table: "settings", key: "language", value: "de" },
    { seq: 2, value: "en" },
  ]);
  expect(await events(1, hashes[0])).toMatchObject([{ seq: 2 }]);
  expect(await events(2, hashes[0])).toEqual([]);
  expect(await device.post("load", {}, hashes[0])).toMatchObject({ sync: 2 });

  const ids = [...(await events(0, hashes[0])), ...(await events(0, hashes[1]))].map((event) => event.sync_id);
  expect(new Set(ids).size).toBe(3);
});

it("returns thousands of events in order", async () => {
  const server = testServer();
  const device = new TestDevice(server);
  const hash = await device.register("ada");
  server.database.transaction(() => {
    for (let value = 1; value <= 2500; value++) {
      logEvent(server.database, 1, { event_action: "edit", table: "settings", key: "pinnedFolder", value });
    }
  });
  const { updateSync } = await device.post("sync", { sync: 3 }, hash);
  expect(updateSync.map(({ seq }) => seq)).toEqual(Array.from({ length: 2497 }, (_, index) => index + 4));
  expect(updateSync.every(({ seq, value }) => seq === value)).toBe(true);
});

it("makes a page reload that has missed too much or follows another log, and confirms its changes", async () => {
  const server = testServer();
  const { database } = server;
  const device = new TestDevice(server);
  const hash = await device.register("ada");
  const fill = (count: number) =>
    database.transaction(() => {
      for (let value = 1; value <= count; value++) {
        logEvent(database, 1, { event_action: "edit", table: "settings", key: "pinnedFolder", value });
      }
    });
  const ping = (sync: number | string) => device.post("sync", { sync }, hash);
  const reload = { success: "true", updateSync: [], refresh_required: true };
  fill(MAX_MISSED_EVENTS);
  expect((await ping(0)).updateSync).toHaveLength(MAX_MISSED_EVENTS);
  fill(1);
  expect(await ping(0)).toEqual(reload);
  const log = { of: "account", id: 1 } as const;
  expect(await eventsAfter(database, log, 0, 1), "one of them is the page's own").toBeDefined();

  const write = (sync?: number | string) => device.post("language", { value: "de", sync }, hash);
  // The data may have been restored from a backup.
  for (const sync of [MAX_MISSED_EVENTS + 100, "NaN", "-5"]) {
    expect(await ping(sync), String(sync)).toEqual(reload);
    expect(await write(sync), String(sync)).toMatchObject(reload);
  }
  expect((await ping("")).updateSync).toEqual([]);
  expect(await write()).not.toHaveProperty("updateSync");

  // Old events are deleted, the numbering continues.
  const { seq, first } = database.one<{ seq: number; first: number }>(
    "SELECT max(seq) AS seq, min(seq) AS first FROM event",
  )!;
  expect(first).toBeGreaterThan(1);
  expect(await write(seq)).toMatchObject({ updateSync: [{ seq: seq + 1 }] });
  expect(await ping(first - 2)).toEqual(reload);
});
