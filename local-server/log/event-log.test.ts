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
