import { mkdtempSync, rmSync, writeFileSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { expect, it, onTestFinished } from "vitest";
import { SEEN_FEATURES } from "../../shared/protocol/index.ts";
import { TestDevice, testServer } from "../server/test-device.ts";

const DAY = 24 * 60 * 60 * 1000;

it("stores the progress of the onboarding, and notifies other windows", async () => {
  const device = new TestDevice(testServer());
  const hash = await device.register("ada");
  expect(await device.post("onboarding_status", {}, hash)).toEqual({ success: "true", onboarded: false });
  const keep = (key: string, value: string) =>
    device.post("onboarding_progress", { key: key as "onboarding_step", value, sync: 0 }, hash);
  expect(await keep("onboarding_step", "privacy")).toMatchObject({
    success: "true",
    updateSync: [{ table: "settings", key: "onboarding_step", value: "privacy" }],
  });
  for (const [key, value] of [
    ["onboarding_step", "elsewhere"],
    ["onboarding_privacy_proxy", "2"],
    ["onboarded", "1"],
    ["twoFactor", "0"],
  ] as const) {
    expect(await keep(key, value), key).toHaveProperty("code", "malformed");
  }
  await device.post("onboarded", { value: 1 }, hash);
  expect(await device.post("onboarding_status", {}, hash)).toEqual({ success: "true", onboarded: true });
});

it("asks for feedback at increasing intervals, and never again after an answer", async () => {
  const server = testServer();
  const device = new TestDevice(server);
  const hash = await device.register("ada");
  const record = async () => {
    const answer = await device.post("load", {}, hash);
    return "settings" in answer && answer.settings.onboard;
  };
  const time = () => server.clock.now / 1000;
  expect(await record()).toEqual({});
  // Two windows may have asked.
  for (const dismissal_count of [0, 0]) await device.post("send_feedback_not_now", { dismissal_count }, hash);
  expect(await record()).toEqual({ step: 1, time: time() });
  server.clock.now += DAY;
  await device.post("send_feedback_not_now", { dismissal_count: 5 }, hash);
  expect(await record()).toEqual({ step: 5, time: time() });
  server.clock.now += DAY;
  await device.post("send_feedback_restart", {}, hash);
  expect(await record()).toEqual({ step: 5, time: time() });

  await device.post("send_feedback", { stars: 5, reason: "" }, hash);
  await device.post("send_feedback_not_now", { dismissal_count: 0, engaged: "g2" }, hash);
  expect(await record()).toEqual({ step: 5, time: time(), done: 1, declined: 1 });
});

it("shows an account once what is new since it was created, unless it doesn't want that", async () => {
  const folder = mkdtempSync(join(tmpdir(), "new-features-"));
  onTestFinished(() => rmSync(folder, { recursive: true }));
  const newFeatures = join(folder, "new.json");
  const feature = (title: string, created: string) => ({ title, text: "More of it.", created });
  const list = [
    feature("Later", "2030-02-02 10:00"),
    feature("Soon", "2030-02-01 10:00"),
    feature("Old", "2029-12-31 10:00"),
  ];
  writeFileSync(newFeatures, JSON.stringify(list));
  const device = new TestDevice(testServer({ newFeatures }));
  const hash = await device.register("ada");
  const told = async () => {
    const answer = await device.post("load", {}, hash);
    return "new_features" in answer && answer.new_features?.map(({ title }) => title);
  };
  expect(await told()).toEqual(["Soon", "Later"]);
  const { app_key, data_key } = SEEN_FEATURES;
  await device.post("app_data_set", { app_key, data: JSON.stringify({ [data_key]: "2030-02-01 10:00" }) }, hash);
  expect(await told()).toEqual(["Later"]);
  await device.post("never_show_new_features", { on: 1 }, hash);
  expect(await told()).toBe(false);
});
