import { expect, it } from "vitest";
import {
  buildAppFolderUrl,
  buildFolderLinkHash,
  decodeFolderToken,
  encodeFolderId,
  parseAppFolderUrl,
  parseFolderLinkHash,
  resolveAppFolderUrl,
} from "./folder-links.ts";
import { makeStackMap } from "./placement.ts";
import { FOLDER, LINK, type StackRecord, TEXT_DOCUMENT } from "./stack-record.ts";

const account = "a1".repeat(15);
const appUrl = "https://app.example.org";

it("encodes folder ids and decodes them", () => {
  expect([0, -1, 1.5, 4294967296, "x"].map(encodeFolderId)).toEqual(["", "", "", "", ""]);
  // Existing links depend on the order of the digits.
  expect([1, 10, 61, 62, 4294967295].map(encodeFolderId)).toEqual(["1", "a", "Z", "10", "4GFfc3"]);
  const tokens: [token: string, id: number][] = [
    ["#~/4GFfc3", 4294967295],
    ["~/0010", 62],
    ["#~/4GFfc4", 0],
    ["#~/1000000", 0],
    ["#~/0", 0],
    ["#~/", 0],
    ["~/a-b", 0],
    ["x~/a", 0],
  ];
  for (const [token, id] of tokens) expect(decodeFolderToken(token), token).toBe(id);
});

it("stores the way back in the link to a full-screen page", () => {
  const back = "#~/a?full=1&previous=%23&x";
  expect(parseFolderLinkHash(buildFolderLinkHash(62, back, "0"))).toEqual({ id: 62, previous: back, origin: 0 });
  expect(parseFolderLinkHash(buildFolderLinkHash("62", "", 10))).toEqual({ id: 62, previous: "", origin: 10 });
  expect(parseFolderLinkHash(buildFolderLinkHash(62, "https://elsewhere.example"))).toEqual({ id: 62, previous: "" });
  expect(buildFolderLinkHash(0, "")).toBe("");
  for (const hash of ["#~/10", "#~/10?", "#~/10?full=0", "#~/10?previous=%23", "#~/0?full=1", "~/10?full=1"]) {
    expect(parseFolderLinkHash(hash), hash).toBeNull();
  }
});

it("only accepts addresses of the application itself", () => {
  expect(buildAppFolderUrl(62, account, `${appUrl}/x`)).toBe(`${appUrl}/${account}#~/10`);
  expect(parseAppFolderUrl(`${appUrl}/${account}/#~/10`, appUrl)).toEqual({ account, folderId: 62 });
  const refused = [
    `https://ann:pw@app.example.org/${account}#~/10`,
    `http://app.example.org/${account}#~/10`,
    `${appUrl}/${account.slice(1)}#~/10`,
    `${appUrl}/${account}/more#~/10`,
    `${appUrl}/${account}`,
    "no address",
  ];
  for (const address of refused) expect(parseAppFolderUrl(address, appUrl), address).toBeNull();
  const message = "Cannot create a link without a valid folder and account.";
  expect(() => buildAppFolderUrl(0, account, appUrl)).toThrow(message);
  expect(() => buildAppFolderUrl(1, "ann", appUrl)).toThrow(message);
});

it("finds the folder or item that a link of the open account leads to", () => {
  const record = (stack_id: number, parent_id: number, is_url: number, more = {}) =>
    ({ stack_id, parent_id, order_id: 1, is_url, ...more }) as StackRecord;
  const stacks = makeStackMap([
    record(1, 0, FOLDER),
    record(2, 1, FOLDER),
    record(3, 2, TEXT_DOCUMENT),
    record(4, 99, FOLDER),
    // Two folders inside each other
    record(5, 6, FOLDER),
    record(6, 5, FOLDER),
    record(7, -1, LINK),
    record(8, 0, FOLDER, { webfeed: true }),
  ]);
  const resolve = (id: number, allowItems = true) => {
    const target = resolveAppFolderUrl(buildAppFolderUrl(id, account, appUrl), { appUrl, account, stacks, allowItems });
    return [target?.folder?.stack_id, target?.item?.stack_id, target?.path.map((folder) => folder.stack_id)];
  };
  expect(resolve(2)).toEqual([2, undefined, [1, 2]]);
  expect(resolve(3)).toEqual([undefined, 3, [1, 2]]);
  expect(resolve(3, false)).toEqual([undefined, undefined, []]);
  for (const id of [4, 5, 7, 8, 50]) expect(resolve(id), String(id)).toEqual([undefined, undefined, []]);
  const foreign = buildAppFolderUrl(2, "b2".repeat(15), appUrl);
  expect(resolveAppFolderUrl(foreign, { appUrl, account, stacks })).toBeNull();
});
