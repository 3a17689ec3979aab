import { mkdirSync, readdirSync, readFileSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import { beforeEach, describe, expect, it, vi } from "vitest";
import { normalizeSettings } from "../../shared/desktop/settings-rules.ts";

vi.mock("electron", () => import("../testing/electron.ts"));

const { freshUserData } = (await import("electron")) as unknown as typeof import("../testing/electron.ts");

describe("settings rules", () => {
  it.each([
    [{ desktopBackdropBlurAmount: "55" }, { desktopBackdropBlurAmount: 40 }],
    [{ desktopBackdropBlurAmount: "abc" }, { desktopBackdropBlurAmount: 20 }],
    [{ desktopBackdropBlurAmount: -3 }, { desktopBackdropBlurAmount: 0 }],
    [{ desktopBackdropBlurAmount: "12.9" }, { desktopBackdropBlurAmount: 12 }],
    [{ desktopWindowTransparency: "150" }, { desktopWindowTransparency: 100 }],
    [{ desktopAppearanceMode: "blur" }, { desktopBackdropBlur: true }],
    [{ desktopAppearanceMode: "transparent" }, { desktopBackdropBlur: false }],
    [{ desktopAppearanceMode: "blur", desktopBackdropBlur: 0 }, { desktopBackdropBlur: false }],
    [{ desktopOverlaySize: "huge" }, { desktopOverlaySize: "default" }],
    [{ desktopVibrancyMaterial: "glass" }, { desktopVibrancyMaterial: "hud" }],
    [{ autoInstallUpdates: true }, { autoInstallUpdates: false }],
    [
      { autoUpdateChecks: true, autoInstallUpdates: true },
      { autoDownloadUpdates: true, autoInstallUpdates: true },
    ],
    [{ autoUpdateChecks: true, autoDownloadUpdates: false }, { autoDownloadUpdates: false }],
    [{ language: "DE-at" }, { language: "de" }],
    [{ language: "it" }, { language: "" }],
    [{ languageModified: "abc" }, { languageModified: 0 }],
    [{ languageModified: Number.POSITIVE_INFINITY }, { languageModified: 0 }],
    [{ hotkey: 7 }, { hotkey: "CommandOrControl+Shift+Space" }],
    [{ hotkey: "" }, { hotkey: "" }],
  ])("changes %j to %j", (record, expected) => {
    expect(normalizeSettings(record)).toMatchObject(expected);
  });
});

describe("settings file", () => {
  let folder: string;
  let file: string;
  let settings: typeof import("./settings.ts");

  /** Restarts the application with the same folder. */
  async function restart(): Promise<void> {
    vi.resetModules();
    settings = await import("./settings.ts");
  }

  beforeEach(async () => {
    folder = freshUserData();
    file = join(folder, "desktop-settings.json");
    await restart();
  });

  it("keeps values of other versions and of the player, but removes the old key for updates", async () => {
    const placement = { x: 1, y: 2, width: 3, height: 4 };
    writeFileSync(file, JSON.stringify({ mediaPlayerPlacement: placement, autoUpdateChecks: true, later: [1] }));
    settings.saveSettings({ ...settings.loadSettings(), desktopBackdropBlurAmount: 55 });
    const written = readFileSync(file, "utf8");
    expect(JSON.parse(written)).toMatchObject({
      mediaPlayerPlacement: placement,
      later: [1],
      autoDownloadUpdates: true,
      desktopBackdropBlurAmount: 40,
    });
    expect(written).not.toContain("autoUpdateChecks");
    expect(written).toMatch(/^\{\n {2}"hotkey": [\s\S]*\n\}$/);
    await restart();
    expect(settings.loadSettings().mediaPlayerPlacement).toEqual(placement);
  });

  it.each(["{ half a rec", "null", "[1]"])(
    "uses the defaults if the file contains %j, and keeps a copy of the file",
    (broken) => {
      const warning = vi.spyOn(console, "warn").mockImplementation(() => {});
      writeFileSync(file, broken);
      expect(settings.loadSettings()).toEqual(normalizeSettings());
      expect(warning).toHaveBeenCalledWith("Could not read desktop settings. Using defaults.", expect.anything());
      expect(readdirSync(folder)).toEqual(["desktop-settings.json"]);

      settings.saveSettings({ ...settings.loadSettings(), hotkey: "F9" });
      settings.saveSettings({ ...settings.loadSettings(), hotkey: "F10" });
      const copies = readdirSync(folder).filter((name) => name !== "desktop-settings.json");
      expect(copies.map((name) => readFileSync(join(folder, name), "utf8"))).toEqual([broken]);
      expect(JSON.parse(readFileSync(file, "utf8")).hotkey).toBe("F10");
      warning.mockRestore();
    },
  );

  it("keeps new values in memory if the file can't be written, and throws", () => {
    settings.loadSettings();
    mkdirSync(join(file, "not a file"), { recursive: true });
    expect(() => settings.saveSettings({ hotkey: "F9" })).toThrow();
    expect(settings.loadSettings().hotkey).toBe("F9");
    expect(readdirSync(folder)).toEqual(["desktop-settings.json"]);
  });

  it("returns the language that was chosen on the device", () => {
    expect(settings.desktopLanguageRecordSnapshot()).toBeUndefined();
    expect(settings.desktopLanguageRecordSnapshot({ language: "fr" })).toEqual({ language: "fr", modified: 1 });
    settings.saveSettings({ language: "de", languageModified: 5 });
    expect(settings.desktopLanguageRecordSnapshot()).toEqual({ language: "de", modified: 5 });
  });
});
