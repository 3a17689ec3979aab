/** For tests and benchmarks of whole imports: a window of an account that exports a random tree and imports it */
import { FOLDER, LINK, type StackMap, type StackRecord, writeTags } from "../../../shared/bookmarks/index.ts";
import type { LoadAnswer } from "../../../shared/protocol/index.ts";
import { client } from "../../../tests/sync/client.ts";
import { randomNumbers } from "../../../tests/sync/random.ts";
import { installPagePlugins } from "../../core/page-plugins/index.ts";
import { callProcedure } from "../../server/requests/index.ts";
import { startLongTask } from "../../server/state/index.ts";
import { writeBookmarkFile } from "../bookmark-file/index.ts";
import { bookmarkImport } from "./index.ts";
import { readImportFile } from "./read-import-file.ts";

declare global {
  interface Window {
    importer: typeof importer;
  }
}

installPagePlugins();

const WORDS = [
  "Käse",
  "<b>",
  "&amp;",
  '"',
  "'",
  "\n",
  "\r\n",
  "\t",
  "  ",
  "日本",
  "🧀",
  "</A>",
  "<DD>",
  "a,b",
  "%20",
  "`x`",
];

/** The same tree for the same seed */
function randomTree(seed: number, size: number): StackMap {
  const random = randomNumbers(seed);
  const text = (least: number) => Array.from({ length: least + random(4) }, () => WORDS[random(WORDS.length)]).join("");
  const tree: Record<number, Record<number, [StackRecord]>> = {};
  const folders = [0];
  for (let stack_id = 1; stack_id <= size; stack_id++) {
    const is_url = random(5) ? LINK : FOLDER;
    const parent_id = folders[Math.max(0, folders.length - 1 - random(4))]!;
    const record = {
      ...{ stack_id, parent_id, order_id: stack_id, is_url, nickname: `${text(0)}${stack_id}${text(0)}` },
      value: is_url === LINK ? `https://${stack_id}.example/?q=${encodeURIComponent(text(1))}&amp;'` : "",
      ...{ description: text(0), notes: text(0), tags: writeTags([text(0), text(0)]) },
    } as StackRecord;
    tree[parent_id] = { ...tree[parent_id], [stack_id]: [record] };
    if (is_url === FOLDER) folders.push(stack_id);
  }
  return tree;
}

const importer = {
  randomFile: (seed: number, size: number): string => writeBookmarkFile(randomTree(seed, size), ""),

  /** Imports a file, or continues its import. Resolves with whether everything was imported. */
  async importFile(text: string): Promise<boolean> {
    const thousands: number[] = [];
    let last = performance.now();
    importer.thousands = thousands;
    const ended = new AbortController();
    bookmarkImport.follow(({ progress }) => {
      if (progress.completed_items < (thousands.length + 1) * 1000) return;
      thousands.push(performance.now() - last);
      last = performance.now();
    }, ended.signal);
    const clicks = setInterval(() => document.querySelector<HTMLElement>(".promptWindowInner .primary")?.click(), 20);
    await bookmarkImport.startFileImport(new File([text], "bookmarks.html"));
    clearInterval(clicks);
    ended.abort();
    return bookmarkImport.state.phase === "complete";
  },

  /** The duration of each thousand items in the last import, in milliseconds */
  thousands: [] as number[],

  /** Reads a file like an import does, and returns the number of its items. */
  async read(bytes: Uint8Array): Promise<number> {
    return (await readImportFile(bytes, "Untitled", startLongTask())).items.length;
  },

  /** The content of the account as a file */
  async accountAsFile(): Promise<string> {
    const { stack } = (await callProcedure("load", {}, { url: client.state.url() })) as LoadAnswer;
    return writeBookmarkFile(stack, "").replaceAll(/ ADD_DATE="\d+"/g, "");
  },
};

window.importer = importer;
