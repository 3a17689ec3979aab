import { expect, it } from "vitest";
import { makeStackMap } from "./placement.ts";
import {
  applyQuickBarOriginChange,
  clearQuickBarOrigin,
  getQuickBarOrigin,
  type OriginSettings,
  resolveQuickBarOrigin,
} from "./quick-bar-origins.ts";
import { FOLDER, LINK, QUICK_BAR_ID, type StackKind, type StackRecord } from "./stack-record.ts";

const item = (stack_id: number, parent_id: number, is_url: StackKind = LINK, value = "https://example.org/a") =>
  ({ stack_id, parent_id, order_id: 1, is_url, value }) as StackRecord;

it("applies events whose two ids match, and ignores invalid stored origins", () => {
  const settings: OriginSettings = {};
  const event = { table: "settings", data_type: "quick_bar", event_action: "edit", stack_id: "9", value: "12" };
  expect(clearQuickBarOrigin(settings, 9)).toBe(false);
  expect(applyQuickBarOriginChange(settings, { ...event, key: "quick_bar_origin:8" })).toBe(false);
  expect(applyQuickBarOriginChange(settings, { ...event, key: "quick_bar_origin:9" })).toBe(true);
  expect([settings, getQuickBarOrigin(settings, "9")]).toEqual([{ quick_bar_origin: { 9: "12" } }, 12]);
  expect(applyQuickBarOriginChange(settings, { ...event, event_action: "remove", key: "quick_bar_origin:9" })).toBe(
    true,
  );
  for (const stored of ["0", "-3", "", "abc", "1.5"]) {
    expect(getQuickBarOrigin({ quick_bar_origin: { 9: stored } }, 9)).toBeNull();
  }
});

it("finds the bookmark of a shortcut, or another one with the same address", () => {
  const shortcut = item(9, QUICK_BAR_ID);
  const settings = { quick_bar_origin: { 9: "12" } };
  const resolve = (...records: StackRecord[]) =>
    resolveQuickBarOrigin(makeStackMap([shortcut, ...records]), settings, 9)?.stack_id;
  const folder = item(1, 0, FOLDER, "");
  expect(resolve(folder, item(12, 1), item(2, 1))).toBe(12);
  expect(resolve(folder, item(12, QUICK_BAR_ID), item(4, 1), item(3, 1))).toBe(3);
  expect(resolve(folder, item(12, 7), item(3, 1, LINK, "https://example.org/A"))).toBeUndefined();
  expect(resolveQuickBarOrigin(makeStackMap([shortcut, item(3, 0)]), {}, 9)).toBeNull();
});
