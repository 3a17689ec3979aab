import { afterEach, expect, it } from "vitest";
import type { ImportedBookmarkItem } from "../../../shared/protocol/index.ts";
import { AppState, type Cipher, installCipher } from "../../server/state/index.ts";
import { makeBatch } from "./import-batch.ts";

const itemOf = (name: string, notes = ""): ImportedBookmarkItem => ({
  type: "link",
  name,
  link: "a:",
  level: 1,
  notes,
});

afterEach(() => {
  installCipher(undefined);
  AppState.bookmarks.key_check = "";
});

it("contains thirty items, or as many as fit into a request, but at least one", async () => {
  const all = Array.from({ length: 100 }, (_, index) => itemOf(`${index}`));
  expect((await makeBatch(all, 80)).items).toEqual(all.slice(80));
  expect((await makeBatch(all, 5)).items).toEqual(all.slice(5, 35));
  expect((await makeBatch(all, 5, 40)).items).toHaveLength(40);
  const large = "ä".repeat(400_000);
  expect((await makeBatch([itemOf("A", large), itemOf("B", large)], 0)).items).toHaveLength(1);
  expect((await makeBatch([itemOf("A", large.repeat(3))], 0)).items).toHaveLength(1);
});

it("encrypts every text of an encrypted account with the same key, and none without a key", async () => {
  AppState.bookmarks.key_check = "x";
  const all = [itemOf("A", "Notes"), itemOf("B")];
  await expect(makeBatch(all, 0)).rejects.toThrow("encrypt");
  const seal: Cipher["seal"] = async (values) => ({ values: values.map((value) => `sealed ${value}`), ete_index: 7 });
  installCipher({ seal } as Cipher);
  const { ete_index, items } = await makeBatch(all, 0);
  expect(ete_index).toBe(7);
  expect(items).toEqual([
    { ...all[0], name: "sealed A", link: "sealed a:", notes: "sealed Notes", encrypted: true },
    { ...all[1], name: "sealed B", link: "sealed a:", encrypted: true },
  ]);
});
