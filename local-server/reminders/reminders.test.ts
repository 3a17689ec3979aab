import { beforeEach, expect, it } from "vitest";
import type { StoredReminder } from "../../shared/protocol/index.ts";
import { ConvertingPage } from "../encryption/converting-fixture.ts";
import { seal } from "../items/sealed-fixture.ts";
import { TestDevice, type TestServer, testServer } from "../server/test-device.ts";

let server: TestServer;
let page: ConvertingPage;
let link: number;

const MONDAY = "2030-01-07T09:00:00.000Z";
const TUESDAY = "2030-01-08T09:00:00.000Z";

beforeEach(async () => {
  server = testServer();
  page = await ConvertingPage.register(server);
  link = await add(0);
});

async function add(parent_id: number, is_url: "true" | "false" = "true"): Promise<number> {
  const value = encodeURIComponent(encodeURIComponent("https://a.example"));
  const answer = await page.post("new", { parent_id, nickname: "Flat", is_url, value });
  return "stack_id" in answer ? answer.stack_id : 0;
}

const set = (remind_at = MONDAY, more = {}) =>
  page.post("reminder_set", { stack_id: link, remind_at, label: "Flat", sync: 0, ...more });

async function list(device = page.device, path = `/bookmarks/index/acc/${page.hash}`): Promise<StoredReminder[]> {
  return (await device.postTo(path, "reminder_list", { sync: "" })).reminders;
}

it("keeps one reminder per item until it is dismissed or canceled", async () => {
  await set(MONDAY, { note: "Ask about the cellar" });
  expect(await set(TUESDAY, { note: "Ask about the cellar" })).toMatchObject({
    remind_at: "2030-01-08 09:00:00",
    notification_hash: expect.stringMatching(/^[\da-f]{64}$/),
  });
  server.clock.now = Date.parse("2030-02-01T00:00:00Z");
  expect(await list()).toEqual([
    {
      ...{ stack_id: link, remind_at: "2030-01-08 09:00:00", created: "2030-01-01 00:00:00", status: "pending" },
      ...{ label: "Flat", note: "Ask about the cellar", note_ete_index: 0, notification_hash: null },
      reminder_id: expect.any(Number),
    },
  ]);
  // The alert for Monday was open while the reminder was snoozed elsewhere.
  await page.post("reminder_dismiss", { stack_id: link, remind_at: MONDAY });
  expect(await list()).toHaveLength(1);
  const answer = await page.post("reminder_dismiss", { stack_id: link, remind_at: "2030-01-08 09:00:00", sync: 0 });
  expect(await list()).toEqual([]);
  expect("updateSync" in answer && answer.updateSync?.at(-1)).toMatchObject({
    ...{ event_action: "reminder", key: "dismiss", stack_id: link, sync_id: "sync_id" in answer && answer.sync_id },
  });

  await set();
  const [{ reminder_id } = { reminder_id: 0 }] = await list();
  await page.post("cancel_reminder", { reminder_id });
  expect(await list()).toEqual([]);
});

it("sends a notification that opens the alert", async () => {
  const answer = await set();
  const notification_hash = "notification_hash" in answer ? answer.notification_hash! : "";
  const [remindAt, created] = [Date.parse(MONDAY) / 1000, server.clock.now / 1000];
  expect(await page.device.post("notify_get", { notification_hash })).toMatchObject({
    target: `#task/r/${link}/${remindAt}/${created}`,
  });
  await page.post("remove", { stack_id: link, sync: 0 });
  expect(await list()).toEqual([]);
  expect(await page.device.post("notify_get", { notification_hash })).toMatchObject({ gone: "true" });
});

it("gives visitors of a collection their own reminders", async () => {
  const garden = await add(0, "false");
  const shared = await add(garden);
  server.database.run(
    "INSERT INTO collection (account, folder, path, title, created, published) VALUES (1, ?, 'garden', 'Garden', 0, 1)",
    garden,
  );
  const visitor = new TestDevice(server);
  const hash = await visitor.register("bob");
  const post = { stack_id: shared, remind_at: MONDAY, label: "Flat", sync: 0 };
  const answer = await visitor.postTo("/w/garden", "reminder_set", post);
  expect(answer).toMatchObject({ success: "true", updateSync: [] });
  expect(answer).not.toHaveProperty("sync_id");
  expect(await list(visitor, "/w/garden")).toMatchObject([{ stack_id: shared }]);
  expect(await list(visitor, `/bookmarks/index/acc/${hash}`)).toEqual([]);
  expect(await list()).toEqual([]);
  expect(await visitor.postTo("/w/garden", "reminder_set", { ...post, stack_id: link })).toMatchObject({
    code: "no_right",
  });
});

it("converts notes together with their items, and restores them", async () => {
  await set(MONDAY, { note: "Ask about the cellar" });
  const before = await list();
  await page.load();
  await page.switchTo("a");
  const [record] = page.left;
  const generation = page.loaded.ete_index;
  const convert = (more: object) =>
    page.chunk([], { chunk: JSON.stringify([{ ...page.converted(record!), ...more }]) });
  expect(await convert({})).toMatchObject({ success: "false" });
  expect(await convert({ reminder_note: "Ask about the cellar" })).toMatchObject({ success: "false" });
  const note = seal("Ask about the cellar", generation);
  expect(await convert({ reminder_note: note })).toMatchObject({ success: "true" });
  expect(await list()).toMatchObject([{ note, note_ete_index: generation, label: "" }]);
  await page.steer("cancel");
  expect(await list()).toEqual(before);
});

it("deletes a browser's push subscription as soon as its account is signed out there", async () => {
  const subscription = { endpoint: "https://push.example/1", p256dh: "key", auth: "secret" };
  await page.post("save_push_subscription", subscription);
  const stored = () => server.database.all("SELECT account FROM push_subscription");
  expect(stored()).toEqual([{ account: 1 }]);
  // Signing in again starts a new session on the same device.
  const other = await page.device.register("bob");
  await page.device.post("save_push_subscription", subscription, other);
  expect(stored()).toHaveLength(2);
  await page.device.send("logout", {}, page.hash, "logout");
  expect(stored()).toEqual([{ account: 2 }]);
});
