import { expect, it } from "vitest";
import { TestDevice, testServer } from "../server/test-device.ts";
import { logEvent } from "./event-log.ts";

it("numbers each account's events without gaps and answers those after the cursor", async () => {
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

it("hands out thousands of events in their order", async () => {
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
