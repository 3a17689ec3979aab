import { expect, it } from "vitest";
import { wordsFromValue } from "./words.ts";

it.each<[value: unknown, ...words: string[]]>([
  [undefined],
  [["", ""]],
  [["Web", "Design"], "web", "design"],
  ["Café Menus", "cafe", "menu"],
  ["AI UX ok r on com", "ai", "ux", "r"],
  ["Rezepte für den Ofen, pour les enfants", "rezepte", "ofen", "enfant"],
  [
    "glasses churches boxes berries monkeys women windows",
    "glass",
    "church",
    "boxe",
    "berry",
    "monkey",
    "woman",
    "windows",
  ],
  ["news analytics status movies bus", "news", "analytics", "status", "movie", "bus"],
  ["two two_three", "two", "two", "three"],
])("%j", (value, ...words) => {
  expect(wordsFromValue(value)).toEqual(words);
});
