import { afterEach, beforeEach, expect, it, vi } from "vitest";
import { answers, leaveAccount, sent } from "../../server/requests/account-fixture.ts";
import { saveSetting, sendSettings } from "../../server/state/setting-saver.ts";
import { type AnySetting, settingValue } from "../../server/state/setting-values.ts";
import { startSyncTest, state } from "../../server/sync/sync-fixture.ts";
import type { ThemeAsset, ThemeDisplayUpdates, ThemeUpdates } from "../file/index.ts";
import { pngOf } from "../file/picture-fixture.ts";
import { changeLook, lookFromSnapshot } from "./change-look.ts";
import { followCustomizing } from "./customized.ts";
import type { LookResult, NewLook } from "./look.ts";

/** Procedures and settings that the server refuses */
const refused = new Set<string>();
const names = () => sent.map(({ fields }) => (fields["scene"] ? fields["key"]! : fields["proc"]!));
const valuesOf = (...keys: AnySetting[]) => keys.map(settingValue);

function respond(): Response {
  const { key = "", proc = "" } = sent.at(-1)!.fields;
  if (refused.has(key) || refused.has(proc)) return Response.json({ success: "false", error: "No." });
  const background = { id: "1", full: "/images/icons/1.png" };
  return Response.json({ success: "true", updateSync: [], ...(proc.endsWith("import") && { background }) });
}

const asset = { type: "image", role: "background", mediaType: "image/png", data: pngOf(9, 9) } as ThemeAsset;

function lookOf(set: ThemeDisplayUpdates["set"], id: string, more: Partial<ThemeUpdates> = {}): NewLook {
  const updates = {
    target: "private",
    display: { set, delete: [] },
    desktop: { set: {}, delete: [] },
    assets: {},
  } as const;
  return { updates: { ...structuredClone(updates), ...more } as ThemeUpdates, selection: { source: "curated", id } };
}
const apply = (look: NewLook): Promise<LookResult> => changeLook({ look: () => look });

beforeEach(() => {
  startSyncTest();
  refused.clear();
  answers.push(...new Array<typeof respond>(99).fill(respond));
  state.featureFlags = { themeSystem: true };
  state.settings.display = { backgroundBlur: 4, brightness: "dim" };
  state.settings.themes = { selectedThemeSource: "curated", selectedThemeId: "vanilla" };
});
afterEach(() => {
  leaveAccount();
  vi.restoreAllMocks();
  delete globalThis.dovenixDesktop;
});

it("shows a look immediately, saves all of it together, and restores the previous one with its name", async () => {
  const steps: string[] = [];
  const look = lookOf({ backgroundBlur: "9", stackTextEnabled: "1" }, "dew");
  look.updates.display.delete = ["brightness", "mixBlendMode"];
  const result = await changeLook({
    look: () => look,
    onStep(step) {
      steps.push(step.name === "saving" ? `${step.completed}/${step.total}` : step.name);
      if (step.name === "desktop") expect(valuesOf("backgroundBlur", "brightness")).toEqual([9, ""]);
    },
  });
  expect(result).toMatchObject({ status: "changed", isSaved: true, display: { status: "persisted" } });
  // Values that already match the default aren't saved, and both parts of the name are sent together.
  expect(names()).toEqual(["brightness", "backgroundBlur", "stackTextEnabled", "theme_selection_save"]);
  expect(sent.at(-1)!.fields).toMatchObject({ theme_source: "curated", theme_id: "dew" });
  expect(steps).toEqual(["waiting", "display", "desktop", "0/4", "1/4", "2/4", "3/4", "4/4"]);

  sent.length = 0;
  expect(await apply(look)).toMatchObject({ status: "unchanged" });
  expect(sent).toEqual([]);
  if (result.status !== "changed") return;
  await apply(lookFromSnapshot(result.before));
  expect(valuesOf("backgroundBlur", "brightness", "stackTextEnabled", "selectedThemeId")).toEqual([
    4,
    "dim",
    0,
    "vanilla",
  ]);
});

it("restores everything if the server refuses one value, except what the user has changed since", async () => {
  refused.add("backgroundTextColor");
  const look = lookOf({ backgroundBlur: "9", brightness: "light", backgroundTextColor: "#123456" }, "dew");
  let slider: Promise<boolean> | undefined;
  const result = await changeLook({
    look: () => look,
    onStep(step) {
      if (step.name === "saving") slider ??= saveSetting("backgroundBlur", 20);
    },
  });
  expect(result).toMatchObject({
    status: "failed",
    before: { display: { backgroundBlur: 4 } },
    recovery: { status: "recovered", persisted: true },
  });
  expect(valuesOf("backgroundBlur", "brightness", "backgroundTextColor", "selectedThemeId")).toEqual([
    ...[20, "dim", undefined, "vanilla"],
  ]);
  expect(sent.findLast(({ fields }) => fields["proc"] === "brightness")?.fields["value"]).toBe("dim");
  expect(sent.findLast(({ fields }) => fields["theme_id"])?.fields["theme_id"]).toBe("vanilla");
  await slider;
});

it("changes nothing before a theme's picture is stored, and reverts a look that the window refuses", async () => {
  const onLine = vi.spyOn(navigator, "onLine", "get").mockReturnValue(false);
  const look = lookOf({ brightness: "light" }, "dew", { assets: { background: asset } });
  const failure = await apply(look);
  expect([failure.status, names(), settingValue("brightness")]).toEqual(["failed", [], "dim"]);
  onLine.mockRestore();
  expect(await apply(look)).toMatchObject({ status: "changed", assets: { status: "stored" } });
  delete state.settings.display["background-image"];
  // Another look was applied in between.
  expect(await apply(look)).toMatchObject({ status: "changed", assets: { status: "nothing-to-do" } });
  expect(JSON.parse(String(settingValue("background-image")))).toMatchObject({ full: "/images/icons/1.png" });

  globalThis.dovenixDesktop = {
    getSettings: async () => ({ desktopBackdropBlur: false }),
    setSettings: () => Promise.reject(new Error("The disk is full.")),
  } as never;
  const windowed = lookOf({ brightness: "dim" }, "frosted");
  windowed.updates.desktop.set = { desktopBackdropBlur: true };
  expect(await apply(windowed)).toMatchObject({ status: "failed", error: { message: "The disk is full." } });
  expect(valuesOf("brightness", "selectedThemeId")).toEqual(["light", "dew"]);
});

it("leaves out pictures on other servers", async () => {
  state.settings.display["background-image"] = '{"full":"/images/icons/2.png"}';
  await apply(lookOf({ "background-image": '{"full":"https://example.org/a.jpg"}' }, "dew"));
  expect([sent[0]?.fields["proc"], settingValue("background-image")]).toEqual(["removeUnsplashBackground", undefined]);
});

it("makes one change after the other, and only requests a look when it is its turn", async () => {
  const seen: unknown[] = [];
  const follow = (id: string, blur: string) =>
    changeLook({
      look() {
        seen.push(settingValue("selectedThemeId"));
        return lookOf({ backgroundBlur: blur }, id);
      },
    });
  const canceled = new AbortController();
  const all = [
    follow("one", "1"),
    changeLook({ look: () => lookOf({}, "never"), signal: canceled.signal }),
    follow("two", "2"),
  ];
  canceled.abort();
  expect((await Promise.all(all)).map(({ status }) => status)).toEqual(["changed", "canceled", "changed"]);
  expect([seen, settingValue("backgroundBlur")]).toEqual([["vanilla", "one"], 2]);
});

it("doesn't wait without a network, and reverts with a message what the server refuses later", async () => {
  const onLine = vi.spyOn(navigator, "onLine", "get").mockReturnValue(false);
  const server = Promise.withResolvers<void>();
  answers.unshift(
    ...new Array(3).fill(() => {
      const response = respond();
      return server.promise.then(() => response);
    }),
  );
  refused.add("brightness");
  const result = await apply(lookOf({ brightness: "light", backgroundBlur: "9" }, "dew"));
  expect([result, valuesOf("brightness", "backgroundBlur")]).toMatchObject([
    { status: "changed", isSaved: false },
    ["light", 9],
  ]);
  onLine.mockRestore();
  server.resolve();
  window.dispatchEvent(new Event("online"));
  await vi.waitFor(() =>
    expect(valuesOf("brightness", "backgroundBlur", "selectedThemeId")).toEqual(["dim", 4, "vanilla"]),
  );
  await vi.waitFor(() =>
    expect(document.querySelector("#hard_message")?.textContent).toBe(
      "Dovenix’s server did not accept all of this look.",
    ),
  );
});

it("saves a collection's look in one request, without waiting for the picture", async () => {
  Object.assign(state, { layout: "public", settings: { display: { cornerRadius: 9, backgroundBlur: 3 }, themes: {} } });
  const settings = { display: { brightness: "light" }, themes: { selectedThemeId: "dew" } };
  answers.length = 0;
  answers.push(...new Array(9).fill(() => Response.json({ success: "true", updateSync: [], settings })));
  const look = lookOf({ brightness: "light" }, "dew");
  look.updates.display.delete = ["backgroundBlur"];
  expect(await apply(look)).toMatchObject({ status: "changed", isSaved: true });
  expect(sent.map(({ fields }) => fields)).toMatchObject([
    {
      proc: "web_feed_theme_apply",
      display_set: '{"brightness":"light"}',
      display_delete: '["backgroundBlur"]',
      theme_id: "dew",
    },
  ]);
});

it("removes the theme's name only when the user has changed the look", async () => {
  const visit = new AbortController();
  followCustomizing(visit.signal);
  await apply(lookOf({ backgroundBlur: "9" }, "dew"));
  const marks = () => names().filter((name) => name === "theme_selection_save").length;
  expect([marks(), settingValue("selectedThemeId")]).toEqual([1, "dew"]);
  void saveSetting("motionPreference", 1);
  await sendSettings();
  expect(marks()).toBe(1);
  for (const blur of [10, 11]) {
    void saveSetting("backgroundBlur", blur);
    await sendSettings();
  }
  expect(sent.find(({ fields }) => fields["theme_source"] === "customized")?.fields["theme_id"]).toBe("");
  expect(valuesOf("selectedThemeSource", "selectedThemeId")).toEqual(["customized", ""]);
  expect(marks()).toBe(2);
  visit.abort();
});
