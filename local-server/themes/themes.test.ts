import { createHash } from "node:crypto";
import { expect, it } from "vitest";
import { TEST_ADDRESS, TestDevice, testServer } from "../server/test-device.ts";

const page = { theme_system_enabled: 1 } as const;

/** Returns a PNG file whose header gives this size */
function picture(width: number, height: number, bytes = 60): Buffer {
  const content = Buffer.alloc(bytes);
  content.write("\x89PNG\r\n\x1a\n\0\0\0\rIHDR", "latin1");
  content.writeUInt32BE(width, 16);
  content.writeUInt32BE(height, 20);
  return content;
}

function assetOf(content: Buffer): string {
  return JSON.stringify({ type: "image", role: "background", width: 1, height: 1, data: content.toString("base64") });
}

async function openAccount() {
  const server = testServer();
  const device = new TestDevice(server);
  return { server, device, hash: await device.register("ada") };
}

it("stores where the look comes from, and tells other windows both values", async () => {
  const { device, hash } = await openAccount();
  const save = (theme_source: "curated" | "customized", theme_id: string) =>
    device.post("theme_selection_save", { ...page, sync: 0, theme_source, theme_id }, hash);
  expect(await save("curated", "space-suit")).toMatchObject({
    updateSync: [
      { table: "settings", key: "selectedThemeSource", value: "curated" },
      { table: "settings", key: "selectedThemeId", value: "space-suit" },
    ],
  });
  for (const [source, id] of [
    ["curated", ""],
    ["curated", "Space_Suit"],
    ["curated", "a".repeat(81)],
    ["customized", "space-suit"],
  ] as const) {
    expect(await save(source, id), `${source}: ${id}`).toHaveProperty("success", "false");
  }
  await save("customized", "");
  const loaded = await device.post("load", {}, hash);
  expect(loaded).toMatchObject({ settings: { themes: { selectedThemeSource: "customized", selectedThemeId: "" } } });
});

it("stores a theme's picture by its digest until the account is deleted", async () => {
  const { device, hash, server } = await openAccount();
  const store = (content: Buffer) =>
    device.post("theme_background_import", { ...page, asset: assetOf(content) }, hash) as Promise<{
      background?: { id: string; full: string };
      code?: string;
    }>;
  const large = picture(8000, 8000, 5 * 1024 * 1024);
  const { background } = await store(large);
  expect(background?.id).toBe(createHash("sha256").update(large).digest("hex"));
  expect(await store(large)).toMatchObject({ background });

  const image = { scene: "display", key: "background-image" } as const;
  await device.post("background_image", { ...image, value: JSON.stringify(background) }, hash);
  await device.post("removeUnsplashBackground", image, hash);
  const load = async () => (await server.fetch(new Request(TEST_ADDRESS + background!.full))).status;
  expect(await load()).toBe(200);
  await device.post("terminate", { pass: "ada's password" }, hash);
  expect(await load()).toBe(404);
});

it("rejects pictures that browsers can't show", async () => {
  const { device, hash } = await openAccount();
  for (const [asset, code] of [
    [assetOf(picture(8001, 8000)), "no_picture"],
    [assetOf(picture(100, 100, 5 * 1024 * 1024 + 1)), "too_large"],
    [assetOf(Buffer.from("GIF89a\x01\0\x01\0\0\0\0", "latin1")), "no_picture"],
    [assetOf(Buffer.from("<svg/>")), "no_picture"],
    ['{"data":"a b="}', "no_picture"],
    ["[]", "no_picture"],
  ] as const) {
    const answer = await device.post("theme_background_import", { ...page, asset }, hash);
    expect(answer, asset.slice(0, 99)).toHaveProperty("code", code);
  }
});

it("applies a look to a collection in one step, and resets only the look", async () => {
  const { device, hash } = await openAccount();
  await device.post("checkShareURL", { stack_id: 0, path: "garden", web_feed_name: "", password: "" }, hash);
  const post = (...[name, fields]: Parameters<TestDevice["postTo"]> extends [unknown, ...infer Rest] ? Rest : never) =>
    device.postTo("/w/garden", name, fields);
  const choose = (key: string, value: string) => post("web_feed_setting", { scene: "display", key, value });
  const apply = (display_set: object, display_delete: string[] = []) =>
    post("web_feed_theme_apply", {
      ...page,
      display_set: JSON.stringify(display_set),
      display_delete: JSON.stringify(display_delete),
      theme_source: "curated",
      theme_id: "dew",
    });
  await choose("cornerRadius", "12");
  await choose("backgroundBlur", "9");
  expect(await apply({ brightness: "light", stackTextColor: "#ABCDEF" }, ["backgroundBlur"])).toMatchObject({
    settings: {
      display: { brightness: "light", stackTextColor: "#abcdef", cornerRadius: 12 },
      themes: { selectedThemeId: "dew" },
    },
  });
  for (const [set, dropped] of [
    [{ brightness: "dim", stackTextColor: "red" }, []],
    [{ cornerRadius: 1 }, []],
    [{ "background-image": "{}" }, []],
    [{}, ["cornerRadius"]],
  ] as const) {
    expect(await apply(set, [...dropped])).toHaveProperty("code", "malformed");
  }
  const { settings } = (await post("web_feed_theme_reset", page)) as { settings: { display: object } };
  expect(settings.display).toEqual({ cornerRadius: 12 });
});

it("returns all settings after saving the schedule and after finishing the first choice of a theme", async () => {
  const { device, hash } = await openAccount();
  const schedule = '{"version":1,"enabled":true,"rules":[]}';
  expect(await device.post("theme_schedule_save", { ...page, schedule, sync: 0 }, hash)).toMatchObject({
    updateSync: [{ table: "users", key: "theme_schedule", value: schedule }],
    settings: { themes: { themeSchedule: schedule } },
  });
  expect(await device.post("theme_schedule_save", { ...page, schedule: "[]" }, hash)).toHaveProperty("code");
  const answer = await device.post("theme_first_run_complete", { ...page, theme_id: "", status: "skipped" }, hash);
  expect(answer).toMatchObject({ settings: { themes: { firstRunCompleted: 1 } } });
});
