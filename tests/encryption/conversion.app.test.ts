import { randomUUID } from "node:crypto";
import type { Page } from "playwright";
import { afterAll, beforeAll, expect, it } from "vitest";
import type { Fault } from "../../local-server/server/index.ts";
import { randomNumbers } from "../sync/random.ts";
import { startWindows, type TestWindows } from "../sync/windows.ts";
import type { Owner } from "./client.ts";

const SEED = Number(process.env.DOVENIX_SEED_OF_CHANGES) || 1;
const PASSWORD = "a long password";
const LINKS = 30;

/** The number of moments with faults during a conversion, and of those in which the other window writes */
const FAULTS = 24;
const EDITS = 8;

/** A key whose conversion is canceled halfway */
const CANCELLED = "never mind";

type Item = Awaited<ReturnType<Owner["read"]>>[number];

let windows: TestWindows;

beforeAll(async () => {
  windows = await startWindows({}, "tests/encryption/client.ts");
}, 60_000);

afterAll(() => windows?.close());

const pause = (milliseconds: number) => new Promise((resolve) => setTimeout(resolve, milliseconds));

/** Returns the faults for the next moment of a conversion. */
function nextFaults(random: (limit: number) => number): Fault[] {
  const steps = ["endToEndSwitch", "endToEndConvertChunk", "endToEndConversion", "endToEndConvertDone"];
  const proc = [...steps, "get_icon", "save_icon", "modify", "sync", undefined][random(9)];
  const choices: Fault[][] = [
    [],
    [],
    [{ kind: "lost", proc, times: 1 + random(3) }],
    [{ kind: "delay", proc, times: 5, delay: 50 + random(300) }],
    // Only refuse steps of the conversion: refused texts have nothing to do with encryption.
    [{ kind: "refusal", proc: steps[random(4)], times: 1 }],
    [{ kind: "maintenance", proc, times: 1 }],
  ];
  return choices[random(choices.length)]!;
}

/** Runs a function in a page. Returns undefined while the page is reloading. */
async function ask<Answer, Argument>(
  page: Page,
  question: (argument: Argument) => Answer | Promise<Answer>,
  argument: Argument,
): Promise<Answer | undefined> {
  try {
    return await page.evaluate(question as never, argument as never);
  } catch {
    return undefined;
  }
}

it(`changes keys without losing a word, while pages are closed, answers are lost and another window writes (seed ${SEED})`, async () => {
  const random = randomNumbers(SEED);
  const one = await windows.open();
  const email = `${randomUUID()}@example.org`;
  const hash = await one.evaluate(([email, pass]) => window.owner.signIn(email, true, pass), [
    email,
    PASSWORD,
  ] as const);
  await one.evaluate((hash) => window.owner.open(hash), hash);
  await one.evaluate(async (count) => {
    const { addWithIcon, state } = window.owner;
    const folder = await state.addBookmark("Recipes", 0, { notes: "For guests" });
    const { stack_id } = folder as { stack_id: number };
    for (let index = 0; index < count; index++) {
      const address = `https://example.org/${index}`;
      if (index % 4) await state.addBookmark(address, index % 2 && stack_id, { notes: `Note ${index}`, tags: "tea" });
      else await addWithIcon(address, index % 8 && stack_id, `hsl(${index * 5} 80% 50%)`);
    }
  }, LINKS);
  // Another window on the same device.
  const other = await one.context().newPage();
  await windows.reload(other);
  await other.evaluate((hash) => window.owner.open(hash), hash);

  const written = new Map((await one.evaluate(() => window.owner.read())).map((item) => [item.stack_id, item]));
  /** The edits of this round by item. Those whose window wasn't told that the text was safe may be missing. */
  const edits = new Map<number, { name: "nickname" | "notes" | "description"; value: string }>();
  const typed: string[] = [];
  const write = async (page: Page, word: string) => {
    // Edit each item only once: a window that doesn't show the first text yet would merge both.
    const ids = [...written.keys()].filter((id) => !edits.has(id));
    const id = ids[random(ids.length)]!;
    const name = (["nickname", "notes", "description"] as const)[random(3)]!;
    const value = `${name} ${word}`;
    edits.set(id, { name, value });
    const edit = [id, name, value] as const;
    const isSafe = await ask(page, ([id, name, value]) => window.owner.edit(id, name, value), edit);
    if (isSafe) written.get(id)![name] = value;
  };

  for (const [round, key] of ["first", "second", CANCELLED, ""].entries()) {
    const [driver, writer] = random(2) ? [one, other] : [other, one];
    if (key) await writer.evaluate((key) => window.owner.learn(key), key);
    const switching = (async () => {
      // If the request was refused or unanswered, nothing has changed and the user tries again.
      while ((await ask(driver, ([key, pass]) => window.owner.switchTo(key, pass), [key, PASSWORD] as const)) !== "") {
        await pause(100);
        if (await ask(driver, () => window.owner.state.conversion !== null && window.owner.press(), undefined)) return;
      }
    })();
    let isSwitched = false;
    void switching.then(() => {
      isSwitched = true;
    });
    for (let time = 0; ; time++) {
      await windows.setFaults(...(time < FAULTS ? nextFaults(random) : []));
      if (time < EDITS) await write(writer, `${round}-${time}`);
      if (time === 6) {
        const address = `https://typed.example/${round}`;
        if (await ask(writer, (address) => window.owner.type(address), address)) typed.push(address);
      }
      if (isSwitched && time < FAULTS && !random(12)) await windows.reload(driver).catch(() => {});
      if (time === FAULTS / 2) await windows.cutPower();
      if (key === CANCELLED && isSwitched && time > EDITS) await ask(driver, () => window.owner.cancel(), undefined);
      await pause(50 + random(200));
      const pages = [one, other];
      const areBusy = await Promise.all(
        pages.map((page) => ask(page, () => !window.owner.isOpen || window.owner.press(), undefined)),
      );
      // The page was reloaded while there was no server.
      for (const [index, page] of pages.entries()) {
        if (time % 10 === 9 && areBusy[index] === undefined) await windows.reload(page).catch(() => {});
      }
      if (isSwitched && time > EDITS && areBusy.every((isBusy) => isBusy === false)) break;
    }
    await windows.setFaults();
    await check();
  }

  /** Checks that both windows, and one that opens the account now, show everything that was written. */
  async function check(): Promise<void> {
    for (const page of [one, other, one]) {
      let items: Item[] | undefined;
      await expect
        .poll(async () => {
          items = await ask(page, () => (window.owner.isOpen ? window.owner.readSaved() : undefined), undefined);
          return items && typed.every((address) => items!.some(({ value }) => value === address));
        })
        .toBe(true);
      for (const item of items!) {
        const expected = written.get(item.stack_id);
        if (!expected) continue;
        const edit = edits.get(item.stack_id);
        if (edit && item[edit.name] === edit.value) expected[edit.name] = edit.value;
        expect(item).toEqual(expected);
      }
      expect(items!.length).toBe(written.size + typed.length);
      if (page === one) await windows.reload(page);
    }
    edits.clear();
  }
}, 240_000);
