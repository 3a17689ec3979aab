import { expect, it } from "vitest";
import { MAX_USER_THEMES } from "../../shared/protocol/index.ts";
import { TestDevice, testServer } from "../server/test-device.ts";

const page = { theme_system_enabled: 1 } as const;
const theme = {
  ...page,
  theme_id: "gruen-1",
  name: "Grün",
  theme_file: "dovenix-theme+gzip;base64,H4sIAAAA",
  preview_data_url: "data:image/webp;base64,UklGRg==",
};

it("saves themes for their owner, and sends other windows the whole list without files", async () => {
  const server = testServer();
  const device = new TestDevice(server);
  const hash = await device.register("ada");
  expect(await device.post("user_theme_list", page, hash)).toMatchObject({
    manifest: { version: 1, updatedAt: "", themes: [] },
  });
  const saved = await device.post("user_theme_save", { ...theme, sync: 0 }, hash);
  const record = { id: "gruen-1", name: "Grün", fileName: "gruen-1.dnv", previewDataUrl: theme.preview_data_url };
  expect(saved).toMatchObject({ theme: record, manifest: { themes: [record] } });
  expect(saved).toMatchObject({ updateSync: [{ table: "users", key: "user_theme_manifest" }] });
  expect(JSON.stringify(saved)).not.toContain(theme.theme_file);

  await device.post("user_theme_save", { ...theme, theme_id: "second", name: "Second" }, hash);
  await device.post("user_theme_save", { ...theme, theme_file: `${theme.theme_file}AAAA` }, hash);
  const renamed = await device.post("user_theme_rename", { ...page, theme_id: "gruen-1", name: " Moos " }, hash);
  expect(renamed).toMatchObject({
    theme: { name: "Moos" },
    manifest: { themes: [{ name: "Moos" }, { id: "second" }] },
  });
  expect(await device.post("user_theme_load", { ...page, theme_id: "gruen-1" }, hash)).toMatchObject({
    theme: { name: "Moos" },
    theme_file: `${theme.theme_file}AAAA`,
  });

  const other = new TestDevice(server);
  const otherHash = await other.register("bob");
  expect(await other.post("user_theme_load", { ...page, theme_id: "gruen-1" }, otherHash)).toHaveProperty(
    "success",
    "false",
  );
  expect(await other.post("user_theme_load", { ...page, theme_id: "gruen-1" }, hash)).not.toHaveProperty("theme_file");

  for (const _twice of [1, 2]) {
    expect(await device.post("user_theme_delete", { ...page, theme_id: "gruen-1" }, hash)).toMatchObject({
      deleted_theme_id: "gruen-1",
      manifest: { themes: [{ id: "second" }] },
    });
  }
  expect(await device.post("user_theme_rename", { ...page, theme_id: "gruen-1", name: "x" }, hash)).toMatchObject({
    code: "no_theme",
  });
});

it("accepts twelve themes, and rejects invalid ones", async () => {
  const device = new TestDevice(testServer());
  const hash = await device.register("ada");
  const save = (change: object) => device.post("user_theme_save", { ...theme, ...change }, hash);
  for (const change of [
    { theme_id: "" },
    { theme_id: "Grün" },
    { name: "  " },
    { theme_file: "{}" },
    { preview_data_url: "https://example.org/a.png" },
    { preview_data_url: "data:image/svg+xml;base64,PHN2Zz4=" },
  ]) {
    expect(await save(change), JSON.stringify(change)).toHaveProperty("success", "false");
  }
  for (let count = 0; count < MAX_USER_THEMES; count++) {
    expect(await save({ theme_id: `theme-${count}` })).toHaveProperty("success", "true");
  }
  expect(await save({ theme_id: "one-more" })).toMatchObject({ code: "too_many_themes" });
  // An existing theme can still be replaced.
  expect(await save({ theme_id: "theme-3", name: "New" })).toMatchObject({ theme: { name: "New" } });
  const { manifest } = (await device.post("user_theme_list", page, hash)) as { manifest: { themes: unknown[] } };
  expect(manifest.themes).toHaveLength(MAX_USER_THEMES);
});
