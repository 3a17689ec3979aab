/*
 * Tests what a report reveals, when it counts as failed, and which settings remain for a
 * collection. The inputs sit at or just past the limits in the report code, so a change to a limit
 * or to the order of its checks shows up here.
 */
import { expect, it } from "vitest";
import type { ThemeSettingsUpdates } from "../file/index.ts";
import { restrictUpdatesToPublicDisplay } from "./public-look.ts";
import { buildThemeApplyReport, sanitizeDiagnosticValue } from "./report.ts";

const letters = (count: number) => "a".repeat(count);
/**
 * deep(2) gives { in: { in: { end: 1 } } }, so the innermost object lies as many levels down as
 * the argument says.
 */
const deep = (levels: number): unknown => (levels ? { in: deep(levels - 1) } : { end: 1 });

// "🌿 " is two code points but three UTF-16 units, so 401 repeats are reported as 802 characters.
// With deep(9), the innermost object is at depth 9, past the limit of 8, and only its size is
// shown.
it.each([
  [
    "the name of another theme",
    { user_id: "mira", list: [{ email: "a@b.c" }] },
    ["mira", "a@b.c"],
    "[redacted text(4)]",
  ],
  ["the address of a picture", { "background-image": '{"full":"/images/a.png"}' }, ["/images"], "[redacted text(24)]"],
  ["embedded data", { data: letters(256) }, [letters(256)], "[embedded data 256]"],
  ["a long text", { text: "🌿 ".repeat(401) }, ["🌿 ".repeat(401)], "...[truncated 802 chars]"],
  ["deeply nested values", deep(9), ["end"], "object(1)"],
])("leaves %s out of a report", (_, section, hidden, shown) => {
  const text = JSON.stringify(sanitizeDiagnosticValue(section));
  for (const secret of hidden) expect(text).not.toContain(secret);
  expect(text).toContain(shown);
});

// Both texts are at the edge: 255 letters are one short of embedded data, and "ä " repeated 400
// times is exactly 800 characters.
it("keeps words, numbers and short data in a report", () => {
  const section = { data: letters(255), text: "ä ".repeat(400), in: { count: 0, is: false, none: null } };
  expect(sanitizeDiagnosticValue(section)).toEqual(section);
});

// A section that is plain text can't fail, while a non-empty error list fails even beside "ok:
// true".
it.each([
  [{ apply: { ok: true, errors: [] }, export: "text" }, true],
  [{ apply: { ok: true, errors: [{}] } }, false],
  [{ apply: { ok: true }, import: { ok: false } }, false],
])("fails if any of its parts has failed: %j", (sections, ok) => {
  expect(buildThemeApplyReport(sections, { appVersion: "1" }).ok).toBe(ok);
});

it("applies only supported settings to a collection, and reports the omitted ones", () => {
  // The duplicate deletion must be merged into one, and reducedMotionAll must be dropped.
  const theme = (desktop: object) =>
    ({
      ...{ ok: true, errors: [], warnings: [] },
      updates: {
        target: "private",
        display: { set: { brightness: "dim", reducedMotionAll: "1" }, delete: ["backgroundBlur", "backgroundBlur"] },
        desktop,
        assets: {},
      },
    }) as unknown as ThemeSettingsUpdates;
  // One value set and one deleted add up to the 2 in the warning.
  const result = restrictUpdatesToPublicDisplay(
    theme({ set: { desktopBackdropBlur: true }, delete: ["desktopWindowTransparency"] }),
  );
  expect(result).toMatchObject({
    updates: { target: "public", display: { set: { brightness: "dim" }, delete: ["backgroundBlur"] } },
    warnings: [{ severity: "warning", received: "desktop values (2)" }],
  });
  // toMatchObject ignores additional keys, so the exact list is checked separately.
  expect(Object.keys(result.updates!.display.set)).toEqual(["brightness"]);
  expect(restrictUpdatesToPublicDisplay(theme({ set: {}, delete: [] })).warnings).toEqual([]);
});
