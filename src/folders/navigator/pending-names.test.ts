import { expect, it } from "vitest";
import { cleanFolderNames, moveFolderName, moveTargetIndex } from "./pending-names.ts";
import { formatPositionAnnouncement } from "./position-announcement.ts";

it("removes spaces around names, and empty names", () => {
  expect(cleanFolderNames([" Altbau ", "", "  ", null, 7, "Altbau"])).toEqual(["Altbau", "7", "Altbau"]);
  expect(cleanFolderNames("Altbau")).toEqual([]);
});

it.each([
  [0, 2, ["b", "c", "a"]],
  [2, 0, ["c", "a", "b"]],
  [0, 3, ["a", "b", "c"]],
  [1, 1, ["a", "b", "c"]],
  [-1, 0, ["a", "b", "c"]],
  [0.5, 0, ["a", "b", "c"]],
])("moves the name at %d to %d", (from, to, names) => {
  expect(moveFolderName(["a", " ", "b", "c"], from, to)).toEqual(names);
});

it.each([
  [1, 3, 4, 2],
  [1, 1, 4, 1],
  [1, 2, 4, 1],
  [1, 0, 4, 0],
  [0, 4, 4, 3],
  [1, 5, 4, 1],
  [4, 0, 4, 4],
])("drops %d into slot %d of %d", (from, slot, count, target) => {
  expect(moveTargetIndex(from, slot, count)).toBe(target);
});

it("announces the new position of a name, showing it as it is", () => {
  const template = "{name}: {position} of {count}";
  expect(formatPositionAnnouncement(" $& {count} ", 0, 2, template)).toBe("$& {count}: 1 of 2");
  expect(formatPositionAnnouncement(" ", 0, 2, template)).toBe("");
  expect(formatPositionAnnouncement("a", 0, 0, template)).toBe("");
});
