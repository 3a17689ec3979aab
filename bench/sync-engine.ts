/** Measures what a page without lists needs to open an account with 50,000 bookmarks and to keep it up to date. */
import { SEED_ACCOUNT } from "../local-server/seed/index.ts";
import { type Figure, median } from "../scripts/bench.ts";
import type { LoadAnswer } from "../shared/protocol/index.ts";
import type { SyncEvent } from "../shared/protocol/sync-event.ts";
import { startWindows } from "../tests/sync/windows.ts";

/**
 * A page signs in to a seeded account, and one function then runs inside it, so the times exclude
 * the traffic between this process and the browser. It goes through three phases on the same
 * client state: loading the whole account repeatedly, applying batches of invented changes, and
 * adding real bookmarks. The order matters, since the changes need a filled tree and the account
 * is opened again before anything is added. The collected times come back as plain arrays and are
 * reduced to medians here.
 */
const ROUNDS = 9;

interface Times {
  /** From the request until the tree is filled */
  load: number[];
  /** `JSON.parse` of the answer */
  parse: number[];
  /** What the page does with the parsed answer */
  own: number[];
  /**
   * One entry for each batch of 1,000 events, without the time for building them
   */
  events: number[];
  add: number[];
}

/** Runs in the page */
async function measureInPage(rounds: number): Promise<Times> {
  const { client } = window;
  const { state } = client;
  const times: Times = { load: [], parse: [], own: [], events: [], add: [] };
  for (let round = 0; round < rounds; round++) {
    const start = performance.now();
    const answer = await fetch(state.url(), { method: "POST", body: new URLSearchParams({ proc: "load" }) });
    const text = await answer.text();
    const received = performance.now();
    const account = JSON.parse(text) as LoadAnswer;
    const parsed = performance.now();
    await client.takeOver(account);
    const filled = performance.now();
    times.load.push(filled - start);
    times.parse.push(parsed - received);
    times.own.push(filled - parsed);
  }

  // Changes in folders with a hundred links each, as many as others could make in a busy hour
  const folders = Object.keys(state.stack).slice(-100).map(Number);
  for (let round = 0; round < rounds; round++) {
    // Index 250 shows the pattern: it takes folder 50 and the link at position 2 there, and as 250
    // % 3 is 1, the link moves to place 51 if the folder has 100 links. Neighbouring events thus
    // hit different folders and differ in kind.
    const updateSync = Array.from({ length: 1000 }, (_, index): SyncEvent => {
      const parent_id = folders[index % folders.length]!;
      const ids = Object.keys(state.stack[parent_id]!).map(Number);
      const stack_id = ids[Math.floor(index / folders.length) % ids.length]!;
      // Numbers continue without a gap from the state's current one, which is read anew for each
      // batch.
      const seq = state.sync + index + 1;
      const event = { seq, sync_id: 1_000_000_000 + seq, table: "stack", stack_id, parent_id } as const;
      if (index % 3 === 0) return { ...event, event_action: "edit", key: "nickname", value: `Title ${seq}` };
      if (index % 3 === 1) return { ...event, event_action: "move", key: "order_id", value: 1 + (index % ids.length) };
      // Derived from seq, so no two additions in a batch share an id. The record itself is a copy
      // of an existing link.
      const id = 1_000_000 + seq;
      const stack = { ...state.stack[parent_id]![stack_id]![0], stack_id: id };
      return { ...event, event_action: "add", key: "order_id", value: 1, stack_id: id, stack };
    });
    const start = performance.now();
    await state.proc.sync.generalUpdate!({ updateSync });
    times.events.push(performance.now() - start);
  }

  // The events above were made up in the page, and the server knows nothing of them. The account
  // is opened again before bookmarks are added for real.
  await client.open(state.hash);
  for (let round = 0; round < rounds; round++) {
    const start = performance.now();
    const added = await state.addBookmark(`https://example.org/${round}`, folders[0]!, { orderId: 1 });
    if (!added) throw new Error("A bookmark could not be added.");
    times.add.push(performance.now() - start);
  }
  return times;
}

export async function measure(): Promise<Figure[]> {
  const windows = await startWindows({ DOVENIX_SEED: "50000" });
  try {
    const page = await windows.open();
    const { email, pass } = SEED_ACCOUNT;
    await page.evaluate(async ([email, pass]) => window.client.open(await window.client.signIn(email, false, pass)), [
      email,
      pass,
    ] as const);
    // Playwright sends the function to the page as source text, so it can't see this module's
    // constants and gets ROUNDS as an argument.
    const { add, events, load, own, parse } = await page.evaluate(measureInPage, ROUNDS);
    return [
      { name: "an account of 50,000 bookmarks, from the request to its filled tree", value: median(load), unit: "ms" },
      {
        name: "the page's own work on that answer",
        value: median(own) / median(parse),
        unit: `times its JSON.parse (${median(own).toFixed(1)} ms beside ${median(parse).toFixed(1)} ms)`,
      },
      { name: "1,000 changes of others applied to it", value: median(events), unit: "ms" },
      { name: "one bookmark added to it, from the call to its confirmed place", value: median(add), unit: "ms" },
    ];
  } finally {
    await windows.close();
  }
}
