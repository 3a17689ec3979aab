import { beforeEach, expect, it } from "vitest";
import { makeStackMap } from "../../../shared/bookmarks/placement.ts";
import { FOLDER, LINK, type StackRecord, TEXT_DOCUMENT } from "../../../shared/bookmarks/stack-record.ts";
import { AppState } from "./app-state.ts";
import { incomingItems } from "./incoming-items.ts";
import { type Cipher, installCipher } from "./sealing.ts";

const { decorateWebFeedSource, decryptStack, decryptStacks, decryptValueForStack, hydrateIncomingStack } =
  incomingItems;

function item(fields: Record<string, unknown>): StackRecord {
  return { stack_id: 1, parent_id: 0, is_url: LINK, ...fields } as unknown as StackRecord;
}

beforeEach(() => {
  AppState.bookmarks = { webFeedBase: "https://app.example.org/", ete_index: 0 };
});

it("converts the numeric fields of an item to numbers", async () => {
  AppState.bookmarks.ete_index = 3;
  const sent = { stack_id: "7", order_id: "12", is_url: "1", web_data_id: "abc", parent_id: "", value: "5" };
  expect(incomingItems.normalizeIncomingStack(sent)).toEqual({
    stack_id: 7,
    order_id: 12,
    is_url: 1,
    web_data_id: "abc",
    parent_id: "",
    value: "5",
    ete_index: 3,
  });
  expect(incomingItems.normalizeIncomingStack("none")).toBe("none");
});

it("marks unencrypted items as decrypted, and leaves encrypted ones unchanged", async () => {
  const plain = item({ stack_id: 1, ete_index: "0", nickname: "plain" });
  const sealed = item({ stack_id: 2, ete_index: 3, nickname: "T:xyz" });
  expect([await decryptStack(plain), await decryptStack(sealed)]).toEqual([true, false]);
  expect([plain.decrypted, sealed.decrypted, sealed.nickname]).toEqual([true, undefined, "T:xyz"]);
  expect(await decryptStacks(makeStackMap([sealed, item({ stack_id: 3 })]))).toBe(false);
  expect(await decryptStacks(makeStackMap([item({ stack_id: 3 })]))).toBe(true);
  expect([await decryptValueForStack("x", plain), await decryptValueForStack("x", sealed)]).toEqual(["x", null]);
  expect(await decryptValueForStack("", sealed)).toBe("");
});

it("decrypts either all texts of an item or none", async () => {
  const open: Cipher["open"] = async (values, eteIndex) =>
    values.every((value) => value.startsWith(`${eteIndex}:`)) ? values.map((value) => value.slice(2)) : null;
  installCipher({ open } as Cipher);
  const sealed = { ete_index: 3, nickname: "3:Tea", value: "3:https://example.org/", notes: "", order_id: 1 };
  const link = item({ ...sealed, stack_id: 2, web_data_id: 7 });
  const document = item({ ...sealed, stack_id: 3, is_url: TEXT_DOCUMENT, value: "17" });
  const halfOpen = item({ ...sealed, stack_id: 4, description: "plain" });
  expect(await decryptStacks(makeStackMap([link, document, halfOpen]))).toBe(false);
  expect(link).toMatchObject({ nickname: "Tea", value: "https://example.org/", notes: "", web_data_id: 7 });
  expect(document).toMatchObject({ nickname: "Tea", value: "17", decrypted: true });
  expect(halfOpen).toMatchObject({ nickname: "3:Tea", value: "3:https://example.org/" });
  expect(halfOpen.decrypted).toBeUndefined();
  expect(await decryptValueForStack("3:Coffee", link)).toBe("Coffee");

  // An item may be edited elsewhere while it is being decrypted.
  const late = item({ ...sealed, stack_id: 5 });
  const opening = decryptStack(late);
  Object.assign(late, { decrypted: true, nickname: "Newer", value: "" });
  expect([await opening, late.nickname]).toEqual([true, "Newer"]);
  installCipher(undefined);
});

it("recognizes links to public collections", async () => {
  const cases: [address: unknown, slug: string][] = [
    ["/W/My_Feed-1?x", "myfeed-1"],
    ["w/abc", "abc"],
    ["HTTPS://app.example.org/w/Recipes#top", "recipes"],
    ["https://app.example.org.evil.example/w/abc", ""],
    ["https://elsewhere.example/w/abc", ""],
    ["https://app.example.org/x/w/abc", ""],
    ["https://app.example.org/", ""],
    [7, ""],
  ];
  for (const [address, slug] of cases) expect(incomingItems.resolveWebFeedSource(address), String(address)).toBe(slug);

  const link = await hydrateIncomingStack(item({ value: "/w/abc", objWebFeed: { path: "kept" } }));
  expect(link).toMatchObject({ webfeed_source: "abc", objWebFeed: { path: "kept", thumbnail: "/" } });
  expect(decorateWebFeedSource(item({ is_url: FOLDER, value: "/w/abc" }))).not.toHaveProperty("objWebFeed");
});
