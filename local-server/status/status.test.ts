import { mkdtempSync, rmSync, writeFileSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { expect, it, onTestFinished } from "vitest";
import { TestDevice, testServer } from "../server/test-device.ts";

it("returns the releases page by page, newest first, as soon as they are in the file", async () => {
  const folder = mkdtempSync(join(tmpdir(), "releases-"));
  onTestFinished(() => rmSync(folder, { recursive: true }));
  const file = join(folder, "releases.json");
  const publish = (...releases: object[]) => writeFileSync(file, JSON.stringify(releases));
  const notes = { message: "-New- Tags.", translations: { de: "-Neu- Tags." } };
  publish({ version: "6.0.2", created: "2026-12-12 10:00", ...notes, draft: "hidden" });
  const server = testServer({ releases: file });
  const device = new TestDevice(server);
  const hash = await device.register("ada");
  const read = (offset: number, limit: number) => device.post("version_log", { offset, limit }, hash);
  expect(await read(0, 5)).toEqual({
    0: { version: "6.0.2", created: "2026-12-12 10:00", ...notes },
    more: "false",
    success: "true",
  });
  publish({ version: "6.0.2" }, { version: "6.0.10", launch_name: "Winter" }, { version: "5.9" });
  expect(await read(0, 2)).toEqual({
    0: { version: "6.0.10", launch: "true", launch_name: "Winter" },
    1: { version: "6.0.2" },
    more: "true",
    success: "true",
  });
  expect(await read(2, 2)).toEqual({ 0: { version: "5.9" }, more: "false", success: "true" });
  // Visitors of a collection can read them too.
  expect(await new TestDevice(server).postTo("/w/garden", "version_log", { offset: 2, limit: 2 })).toHaveProperty("0");
});

it("counts the requests of the command line in windows aligned with the clock", async () => {
  const server = testServer();
  const device = new TestDevice(server);
  const hash = await device.register("ada");
  server.clock.now += 30_000;
  const { now } = server.clock;
  const call = (writes: 0 | 1, at: number, times = 1) => {
    const statement = "INSERT INTO command_line_call (account, writes, at) VALUES (1, ?, ?)";
    for (let count = 0; count < times; count++) server.database.run(statement, writes, at);
  };
  const usage = async () => (await device.post("account_usage", {}, hash)).cli_usage;
  call(0, now, 2);
  call(0, now - 31_000);
  expect(await usage()).toMatchObject({
    exhausted: false,
    reading: [
      { window: "minute", remaining: 58, allowed: 60, resets_at: "2030-01-01 00:01:00" },
      { window: "hour", remaining: 998, resets_at: "2030-01-01 01:00:00" },
      { window: "day", remaining: 9998, resets_at: "2030-01-02 00:00:00" },
    ],
    writing: [{ remaining: 30 }, { remaining: 300 }, { remaining: 2000 }],
  });
  call(1, now, 31);
  expect(await usage()).toMatchObject({ exhausted: true, writing: [{ remaining: 0 }, {}, {}] });
});
