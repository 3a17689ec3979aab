import { expect, test } from "vitest";
import { createBookmarkSeal } from "./bookmark-seal.ts";

const sealOf = async (fill: number) => (await createBookmarkSeal(btoa(String.fromCharCode(...Array(32).fill(fill)))))!;

test("only the document's key decrypts a reference", async () => {
  const seal = await sealOf(1);
  const [one, two] = await Promise.all([seal.seal(42), seal.seal(42)]);
  expect(one).toMatch(/^[\w-]{48}$/);
  expect(one).not.toBe(two);
  expect(await (await sealOf(1)).open(one)).toBe(42);
  expect(await seal.open(two)).toBe(42);
  expect(await (await sealOf(2)).open(one)).toBeNull();
  const altered = (one.startsWith("A") ? "B" : "A") + one.slice(1);
  for (const wrong of [altered, one.slice(1), `${one}A`, `+${one.slice(1)}`, ""])
    expect(await seal.open(wrong)).toBeNull();
  expect(await seal.open(await seal.seal(0))).toBeNull();
  expect(await seal.open(await seal.seal(2 ** 53))).toBeNull();
  expect(await createBookmarkSeal("")).toBeNull();
});
