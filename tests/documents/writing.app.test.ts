/** Three windows write in one document on the real account server, while answers are late, lost or refused. */
import { randomUUID } from "node:crypto";
import type { Page } from "playwright";
import { afterAll, beforeAll, expect, it } from "vitest";
import type { Fault } from "../../local-server/server/index.ts";
import { diffDocumentRows } from "../../src/documents/model/index.ts";
import { START } from "../../src/documents/model/writing-fixture.ts";
import { randomNumbers } from "../sync/random.ts";
import { startWindows, type TestWindows } from "../sync/windows.ts";
import type {} from "./client.ts";

const SEED = Number(process.env.DOVENIX_SEED_OF_CHANGES) || 1;
const PASSWORD = "a long password";
const WORDS = 60;

let windows: TestWindows;

beforeAll(async () => {
  windows = await startWindows({}, "tests/documents/client.ts");
}, 60_000);

afterAll(() => windows?.close());

/** What goes wrong in the next moment. */
function nextFaults(random: (limit: number) => number): Fault[] {
  const proc = ["text_save", "text_save", "text_load", "sync", undefined][random(5)];
  const times = 1 + random(3);
  const choices: Fault[][] = [
    [],
    [{ kind: "lost", proc, times }],
    [{ kind: "delay", proc, times, delay: 50 + random(400) }],
    [{ kind: "refusal", proc: "text_save", times }],
  ];
  return choices[random(choices.length)]!;
}

/** Windows of one account, in which a document lies in a folder. */
async function openWindows(count: number): Promise<{ pages: Page[]; stackId: number; folder: number; email: string }> {
  const pages = await Promise.all(Array.from({ length: count }, () => windows.open()));
  const email = `${randomUUID()}@example.org`;
  const [first] = pages as [Page];
  let hash = "";
  for (const page of pages) {
    const isNew = page === first;
    hash = await page.evaluate(([email, pass, isNew]) => window.owner.signIn(email, isNew, pass), [
      email,
      PASSWORD,
      isNew,
    ] as const);
  }
  const { sections } = diffDocumentRows({ rows: [], value: { title: "", sections: [] } }, START);
  const chunks = JSON.stringify({
    sections: sections.map((entry) => ({
      ...entry,
      upsert: entry.upsert.map(({ payload, ...row }) => ({ ...row, body: JSON.stringify(payload) })),
    })),
  });
  await first.evaluate((hash) => window.owner.open(hash), hash);
  const { folder, stackId } = await first.evaluate(async (chunks) => {
    const made = await window.writer.post("new", { parent_id: 0, nickname: "Shared", value: "", is_url: "false" });
    const folder = (made as { stack_id: number }).stack_id;
    const fields = { parent_id: folder, nickname: "", chunks, ete_index: 0, creation_id: crypto.randomUUID() };
    const { stack } = (await window.writer.post("text_create", fields)) as { stack: { stack_id: number } };
    return { folder, stackId: stack.stack_id };
  }, chunks);
  for (const page of pages) await page.evaluate((hash) => window.owner.open(hash), hash);
  return { pages, stackId, folder, email };
}

/** All windows write, and agree in the end on everything that was taken. */
async function writeAndAgree(pages: Page[], random: (limit: number) => number): Promise<void> {
  let areWriting = true;
  const writing = Promise.all(
    pages.map((page, index) =>
      page.evaluate(([count, seed]) => window.writer.write(count, seed), [WORDS, SEED * 100 + index] as const),
    ),
  ).finally(() => {
    areWriting = false;
  });
  while (areWriting) {
    await windows.setFaults(...nextFaults(random));
    await new Promise((resolve) => setTimeout(resolve, 50 + random(250)));
  }
  const words = (await writing).flat();
  await windows.setFaults();
  const read = async () => {
    const values: string[] = [];
    for (const page of pages) values.push(await page.evaluate(() => window.writer.catchUp()));
    return new Set(values);
  };
  await expect.poll(async () => (await read()).size, { timeout: 40_000, interval: 500 }).toBe(1);
  const [value] = await read();
  expect(words.length).toBeGreaterThan(WORDS / 2);
  expect(words.filter((word) => value!.split(word).length !== 2)).toEqual([]);
}

it(`loses no word of three windows in the same sections (seed ${SEED})`, async () => {
  const { pages, stackId } = await openWindows(3);
  for (const page of pages) await page.evaluate((id) => window.writer.open(id), stackId);
  await writeAndAgree(pages, randomNumbers(SEED));
}, 120_000);

it(`does so where others may write, too, and one window has each section (seed ${SEED})`, async () => {
  const { folder, pages, stackId } = await openWindows(3);
  const guest = await windows.open();
  const email = `${randomUUID()}@example.org`;
  await guest.evaluate(([email, pass]) => window.owner.signIn(email, true, pass), [email, PASSWORD] as const);
  await pages[0]!.evaluate(
    async ([stack_id, email]) => {
      const { writer } = window;
      const { path } = (await writer.post("generateShareURL", { stack_id, password: "" })) as { path: string };
      await writer.post("webfeed_enabled", { stack_id, enabled: "true" });
      await writer.post("web_feed_access_add", { email, role: "write" }, `/w/${path}`);
    },
    [folder, email] as const,
  );
  for (const page of pages) await page.evaluate((id) => window.writer.open(id), stackId);
  for (const page of pages) expect(await page.evaluate(() => window.writer.isShared())).toBe(true);
  await writeAndAgree(pages, randomNumbers(SEED));
}, 120_000);
