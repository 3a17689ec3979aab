import { strFromU8, unzipSync } from "fflate";
import { expect, it } from "vitest";
import { makeStackMap } from "../../../shared/bookmarks/placement.ts";
import type { StackRecord } from "../../../shared/bookmarks/stack-record.ts";
import { buildShortcutZip } from "./export-shortcut-zip.ts";
import type { ShortcutPlatform } from "./shortcut-files.ts";

let lastId = 0;

function link(nickname: string, parent_id = 0, value = "https://a.example/?a=1&b=2"): StackRecord {
  const id = ++lastId;
  return { stack_id: id, parent_id, order_id: id, is_url: 1, nickname, value } as StackRecord;
}

function folder(nickname: string, parent_id = 0): StackRecord {
  return { ...link(nickname, parent_id, ""), is_url: 0 };
}

async function unzip(platform: ShortcutPlatform, records: readonly StackRecord[]): Promise<Record<string, string>> {
  const archive = await buildShortcutZip(makeStackMap(records), platform, "Untitled");
  const files = unzipSync(new Uint8Array(await archive.arrayBuffer()));
  return Object.fromEntries(Object.entries(files).map(([name, bytes]) => [name, strFromU8(bytes)]));
}

it("gives every item a unique name that is valid on all systems", async () => {
  const deep = folder("d".repeat(90));
  const deeper = folder("e".repeat(90), deep.stack_id);
  const deepest = folder("f".repeat(90), deeper.stack_id);
  const names = ["News", "news", "News", "CON", "con.txt", " .. ", 'a/b:  "c".', `${"x".repeat(75)}😀`, "Größe"];
  const files = await unzip("windows", [
    ...names.map((name) => link(name)),
    folder("readme.txt"),
    link("", 0, "https://b.example"),
    link("", 0, ""),
    ...[deep, deeper, deepest, link("g".repeat(90), deepest.stack_id), link("Aside", -1)],
  ]);
  const way = `${"d".repeat(80)}/${"e".repeat(80)}`;
  expect(Object.keys(files)).toEqual([
    "readme.txt",
    ...[`${"d".repeat(80)}/`, `${way}/`, `${way}/${"f".repeat(58)}/`],
    `${way}/${"f".repeat(58)}/${"g".repeat(24)}.url`,
    ...["News.url", "news (2).url", "News (3).url", "_CON.url", "_con.txt.url", "Untitled.url", "a b c.url"],
    ...[`${"x".repeat(75)}.url`, "Größe.url", "readme.txt (2)/", "https b.example.url", "Untitled (2).url"],
  ]);
});

it.each<[ShortcutPlatform, string, string]>([
  ["windows", "Tab.url", "[InternetShortcut]\r\nURL=https://a.example/K%C3%A4se?a=1&b=2\r\n"],
  ["macos", "Tab.webloc", "<key>URL</key>\n<string>https://a.example/Käse?a=1&amp;b=2</string>\n</dict>\n</plist>\n"],
  ["linux", "Tab.desktop", "Type=Link\nName=Tab\\n\\\\\nURL=https://a.example/Käse?a=1&b=2\n"],
])("writes shortcuts for %s, in which titles and addresses can't add lines", async (platform, name, text) => {
  const title = platform === "linux" ? "Tab\n\\" : "Tab";
  const files = await unzip(platform, [link(title, 0, " https://a.example/Kä\r\nse?a=1&b=2")]);
  expect(files["readme.txt"]).toMatch(/^Dovenix bookmark shortcut export\n\nTarget: /);
  expect(files[name]).toContain(text);
});

it("refuses documents and unknown systems", async () => {
  await expect(unzip("linux", [{ ...folder("x"), is_url: 2 }])).rejects.toThrow("Download documents");
  await expect(unzip("constructor" as ShortcutPlatform, [])).rejects.toThrow('"constructor"');
});
