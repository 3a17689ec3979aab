import { afterEach, beforeEach, expect, it, vi } from "vitest";
import { answers, leaveAccount, sent, startAccountTest } from "../../server/requests/account-fixture.ts";
import { announceAccountChange } from "../../server/state/index.ts";
import {
  deleteUserTheme,
  followUserThemes,
  listUserThemes,
  loadUserTheme,
  normalizeUserThemeManifest,
  saveUserTheme,
  type UserThemeManifest,
} from "./user-themes.ts";

beforeEach(startAccountTest);
afterEach(() => {
  leaveAccount();
  vi.restoreAllMocks();
});

const record = { id: "Gruen 1", name: "Grün", previewDataUrl: "data:image/png;base64,AAAA" };
const answer = (fields: object) => answers.push(() => Response.json({ success: "true", ...fields }));

it("completes whatever list the server sends", () => {
  expect(normalizeUserThemeManifest()).toEqual({ version: 1, updatedAt: "", themes: [] });
  const { themes, version } = normalizeUserThemeManifest({
    version: 2,
    themes: [record, { id: " " }, null, { id: "!" }],
  });
  expect([version, themes.length]).toEqual([2, 1]);
  expect(themes[0]).toMatchObject({ id: "gruen-1", state: "saved", themeFile: "", privacy: { storage: "account" } });
});

it("saves and loads a theme, and rejects with the reason if that fails", async () => {
  answer({ theme: record });
  const { manifest, theme } = await saveUserTheme({ id: "gruen-1", name: "Grün", themeFile: "file" });
  expect([theme?.name, manifest.themes]).toEqual(["Grün", []]);
  expect(sent[0]!.fields).toMatchObject({ proc: "user_theme_save", theme_id: "gruen-1", theme_file: "file" });
  answer({ theme: record, theme_file: "file" });
  expect((await loadUserTheme("gruen-1")).theme?.themeFile).toBe("file");
  answer({});
  expect((await deleteUserTheme("gruen-1")).deletedThemeId).toBe("gruen-1");

  const refuse = () => answers.push(() => Response.json({ success: "false", error: "Twelve are enough." }));
  refuse();
  await expect(saveUserTheme({ id: "a", name: "a", themeFile: "" })).rejects.toThrow("Twelve are enough.");
  refuse();
  await expect(listUserThemes()).rejects.toThrow("Twelve are enough.");
  answers.push(() => Promise.reject(new TypeError("Failed to fetch")));
  await expect(listUserThemes()).rejects.toThrow("Your themes can’t be loaded");
});

it("receives lists from other windows until the signal ends it", async () => {
  vi.spyOn(console, "warn").mockReturnValue();
  const heard: UserThemeManifest[] = [];
  const visit = new AbortController();
  followUserThemes((manifest) => heard.push(manifest), visit.signal);
  const tell = (value: unknown, key: "user_theme_manifest" | "theme_schedule" = "user_theme_manifest") =>
    announceAccountChange("themes", { key, value }, false);
  const text = JSON.stringify({ themes: [record] });
  for (const value of [text, { themes: [] }, "[]", '{"themes', 5, null]) await tell(value);
  await tell(text, "theme_schedule");
  visit.abort();
  await tell(text);
  expect(heard.map(({ themes }) => themes.length)).toEqual([1, 0]);
});
