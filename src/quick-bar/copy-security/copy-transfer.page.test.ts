/*
 * Runs the encryption of copied items against a simulated server and checks what is sent, what is
 * counted and what ends up in the tree. `copy` puts plain items into the tree, `serve` prepares
 * the answers, and `secure` queues the items and moves the fake clock until the run has ended.
 * Requests collect in `sent`, from which `batches` and `idsOf` read the encrypted batches. The
 * setup before each test gives the account key number 3 and a cipher whose output names the key it
 * used.
 */
import { afterEach, beforeEach, expect, it, vi } from "vitest";
import { insertItem } from "../../../shared/bookmarks/placement.ts";
import type { StackRecord } from "../../../shared/bookmarks/stack-record.ts";
import { answers, leaveAccount, openAccount, SECOND, sent } from "../../server/requests/account-fixture.ts";
import { type Cipher, installCipher } from "../../server/state/sealing.ts";
import { event, item, startSyncTest, state } from "../../server/sync/sync-fixture.ts";
import { startCopySecurity } from "../feature.ts";
import { CopyTransfer, copyTransfer } from "./copy-transfer.ts";
import { makeTransferStrip } from "./transfer-strip.ts";

const BATCH = "encryptCopiedItems";
/**
 * Kept before the fake timers replace the global function, because `secure` also has to wait in
 * real time.
 */
const realTimeout = setTimeout;
let transfer: CopyTransfer;

/** Adds a copy to the tree as it arrives from a public collection. */
function copy(id: number, fields: Partial<StackRecord> = {}): StackRecord {
  // `fields` comes last, so that a test can mark a copy as encrypted with `ete_index: 3`, or give
  // it an icon and thereby a second unit of work.
  const record = { ...item(id, 2, id), value: "https://plain.example", webfeed_source: "garden", icon: "", ...fields };
  insertItem(state.stack, record);
  return record;
}

const batches = () => sent.filter(({ fields }) => fields["proc"] === BATCH).map(({ fields }) => fields);
const idsOf = (fields: Record<string, string>): number[] =>
  JSON.parse(fields["chunk"]!).map((each: StackRecord) => each.stack_id);

/** A server that stores all copies except these */
function serve(...refused: number[]): void {
  // Decides by the latest request, so it relies on requests being sent one at a time.
  const answer = () => {
    const fields = sent.at(-1)!.fields;
    if (fields["proc"] === "get_icon") return new Response("picture", { headers: { "content-type": "image/png" } });
    if (fields["proc"] === "save_icon") return Response.json({ success: "true", icon: "/images/icons/sealed.png" });
    if (fields["proc"] !== BATCH) return Response.json({ success: "true" });
    const saved = idsOf(fields).filter((id) => !refused.includes(id));
    // A batch of which nothing is stored fails as a whole. With 51 refused, [50, 51, 52] saves 50
    // and 52, but [51] alone gets the error.
    return Response.json(saved.length ? { success: "true", saved } : { success: "false", error: "No." });
  };
  answers.push(...Array.from({ length: 100 }, () => answer));
}

beforeEach(() => {
  startSyncTest();
  Object.assign(state, { key_check: "check", ete_index: 3 });
  // The items that are already in the tree count as encrypted and have no icon, so that a run
  // finds only the copies that a test adds.
  for (const folder of Object.values(state.stack)) {
    for (const { 0: record } of Object.values(folder)) Object.assign(record, { ete_index: 3, icon: "" });
  }
  // Reads the key number at the time of the call and hides the text: "Item 50" becomes "sealed 3
  // 7", where 7 is its length.
  const seal = async (values: readonly unknown[]) => ({
    values: values.map((value) => `sealed ${state.ete_index} ${String(value).length}`),
    ete_index: state.ete_index,
  });
  installCipher({ seal, open: async () => null } as unknown as Cipher);
  vi.useFakeTimers({ toFake: ["setTimeout", "clearTimeout"] });
  vi.spyOn(console, "error").mockImplementation(() => {});
  transfer = new CopyTransfer();
});

afterEach(() => {
  // Must come before the real timers return, because the pending timers of the transfer are fake
  // ones.
  transfer.end();
  leaveAccount();
  installCipher(undefined);
  vi.useRealTimers();
  vi.restoreAllMocks();
});

/** Queues copies, and resolves when the run has ended. */
async function secure(...copies: StackRecord[]): Promise<void> {
  // Sets `processing` before it returns if there is anything to encrypt, so the loop below can't
  // miss the run.
  transfer.queueCopyTransfer(copies);
  while (transfer.state.processing) {
    // Response bodies are read in real time.
    await new Promise((resolve) => realTimeout(resolve, 2));
    await vi.advanceTimersByTimeAsync(100);
  }
}

it("encrypts the copies, then their icons, and counts both", async () => {
  serve();
  const strip = makeTransferStrip();
  const shown: string[] = [];
  const remove = vi.fn();
  transfer.display = {
    renderCopyTransferState(now) {
      strip.show(now);
      const bar = strip.element.querySelector<HTMLElement>(".multiSelectTransferFill")!;
      shown.push(`${strip.element.textContent} ${bar.style.width}`);
    },
    remove,
  };
  // Four units of work: the texts of 50, 51 and 52, and the icon of 51. 53 already has the current
  // key and no icon, so it isn't queued.
  const copies = [copy(50), copy(51, { icon: "/images/icons/plain.png" }), copy(52), copy(53, { ete_index: 3 })];
  await secure(...copies);
  expect(shown).toContain("Encrypting copies 3/4 75%");
  expect(shown.at(-1)).toBe("The copies are encrypted. 100%");
  expect(sent.map(({ fields }) => fields["proc"])).toEqual([BATCH, "get_icon", "save_icon"]);
  expect([idsOf(batches()[0]!), batches()[0]!["ete_index"]]).toEqual([[50, 51, 52], "3"]);
  // Neither their texts nor their origin
  expect(batches()[0]!["chunk"]).not.toMatch(/Item|plain\.example|garden/);
  expect(copies.map(({ ete_index, icon }) => [ete_index, icon])).toEqual([
    [3, ""],
    [3, "/images/icons/sealed.png"],
    [3, ""],
    [3, ""],
  ]);
  expect(transfer.isBusy).toBe(false);
  // The final message stays for 5000 ms. Then the transfer is reset, which removes the display
  // once and hides the strip.
  await vi.advanceTimersByTimeAsync(5000);
  expect([remove.mock.calls.length, strip.element.className]).toEqual([1, "multiSelectTransfer hidden"]);
});

it("gives up on copies that are refused seven times or can't be decrypted, but on nothing else", async () => {
  serve(51);
  const closed = copy(53, { ete_index: 2, nickname: "cipher" });
  await secure(copy(50), copy(51, { icon: "/images/icons/plain.png" }), copy(52), closed);
  // The first refusal comes with the others, and six retries follow alone. The seventh refusal
  // exceeds the limit of six retries. 53 is never sent, because its encryption already fails.
  expect(batches().map(idsOf)).toEqual([[50, 51, 52], ...Array.from({ length: 6 }, () => [51])]);
  // The text and the icon of 51, and the text of 53, which has no icon.
  expect(transfer.state.message).toBe("Copy security finished with 3 issues.");
  expect(closed).toMatchObject({ ete_index: 2, nickname: "cipher" });
});

it("tries again if the server doesn't answer", async () => {
  // The first request gets a signal that has already timed out, and later ones get signals that
  // never abort. The first batch therefore doesn't appear in `sent`.
  const signals = [AbortSignal.abort(new DOMException("Too long.", "TimeoutError"))];
  vi.spyOn(AbortSignal, "timeout").mockImplementation(() => signals.shift() ?? new AbortController().signal);
  serve();
  await secure(copy(50), copy(51));
  // After a failure, each copy is sent alone.
  expect([batches().map(idsOf), transfer.state.failedUnits]).toEqual([[[50], [51]], 0]);
});

it("keeps decrypted texts in windows that receive the encrypted ones", async () => {
  const place = { parent_id: 2, stack_id: 50 };
  const stack = { ...item(50, 2, 1), icon: "/images/icons/plain.png" };
  // The later events bring only the key number and the new icon, so the readable name from the
  // first one has to survive them.
  await state.proc!.sync.generalUpdate!({
    updateSync: [
      event(11, { ...place, event_action: "add", key: "order_id", value: 1, stack }),
      event(12, { ...place, key: "ete_index", value: 3 }),
      event(13, { ...place, key: "icon", value: "/images/icons/sealed.png" }),
    ],
  });
  const record = state.stack[2]![50]![0];
  expect(record).toMatchObject({ nickname: "Item 50", ete_index: 3, icon: "/images/icons/sealed.png" });
});

it("sends nothing that was encrypted with two different keys", async () => {
  serve();
  const copies = [copy(50), copy(51)];
  // Copied before the getter is defined, which would otherwise call itself.
  const change = { ...copies[1]! };
  Object.defineProperty(copies[1], "nickname", {
    get() {
      // The key changes while the batch is being encrypted: 50 is already sealed with key 3 when
      // 51 is read. Both go back to the queue and are sealed again with key 4.
      state.ete_index = 4;
      return change.nickname;
    },
  });
  await secure(...copies);
  expect(batches().map((fields) => [fields["ete_index"], fields["chunk"]!.includes("sealed 3")])).toEqual([
    ["4", false],
  ]);
});

it("stops with its account, and encrypts the copies of the next one", async () => {
  serve();
  // One more than fits into a batch, so 54 is still queued when the account closes and must never
  // be sent.
  transfer.queueCopyTransfer([50, 51, 52, 53, 54].map((id) => copy(id)));
  await vi.waitFor(() => expect(batches()).toHaveLength(1));
  leaveAccount();
  state.unloading = false;
  openAccount(SECOND);
  await secure(copy(60));
  // Longer than the 120,000 ms after which a stalled run is ended, so that anything left of the
  // first run would have shown itself.
  await vi.advanceTimersByTimeAsync(200_000);
  expect(
    sent.filter(({ fields }) => fields["proc"] === BATCH).map(({ account, fields }) => [account, idsOf(fields)]),
  ).toEqual([
    ["a", [50, 51, 52, 53]],
    ["b", [60]],
  ]);
});

it("continues what an earlier window has left, unless a conversion does that", async () => {
  serve();
  copy(50);
  // Its texts have the current key, so only its icon is left to do, and it appears in no batch.
  copy(51, { ete_index: 3, icon: "!/images/icons/plain.png" });
  copy(52, { webfeed: true });
  const visit = new AbortController();
  state.conversion = { id: "c", phase: "converting" } as typeof state.conversion;
  startCopySecurity(visit.signal);
  await vi.advanceTimersByTimeAsync(1000);
  expect(sent).toEqual([]);
  state.conversion = null as unknown as typeof state.conversion;
  startCopySecurity(visit.signal);
  await vi.waitFor(() => expect(batches().map(idsOf)).toEqual([[50]]));
  await vi.waitFor(() => expect(sent.at(-1)!.fields).toMatchObject({ proc: "save_icon", stack_id: "51" }));
  visit.abort();
  // This is the page's shared instance, not `transfer`, so the cleanup after each test doesn't end
  // it.
  copyTransfer().end();
});
