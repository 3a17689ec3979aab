import { afterEach, beforeEach, expect, it, vi } from "vitest";
import { answers, FIRST, leaveAccount, SECOND, sent } from "../requests/account-fixture.ts";
import type { SyncEngine } from "../state/sync-types.ts";
import { answerNext, edited, startSyncTest, state } from "./sync-fixture.ts";

let sync: SyncEngine;
let isInFront = true;

beforeEach(() => {
  vi.useFakeTimers();
  vi.spyOn(document, "hasFocus").mockImplementation(() => isInFront);
  isInFront = true;
  sync = startSyncTest();
  sync.init();
});

afterEach(() => {
  leaveAccount();
  vi.useRealTimers();
  vi.restoreAllMocks();
});

/** Lets time pass, and returns the number of pings that were sent meanwhile. */
async function pingsIn(seconds: number): Promise<number> {
  const before = sent.length;
  await vi.advanceTimersByTimeAsync(seconds * 1000);
  // Answers are read in real time; then the next ping is scheduled.
  await vi.waitFor(() => expect(vi.getTimerCount()).toBe(1));
  return sent.length - before;
}

it("pings every 30 seconds in the front window, and less often behind other windows", async () => {
  expect([await pingsIn(29), await pingsIn(2)]).toEqual([0, 1]);
  expect(sent[0]!.fields).toMatchObject({ proc: "sync", sync: "10", ping: "true" });
  isInFront = false;
  window.dispatchEvent(new Event("blur"));
  expect([await pingsIn(299), await pingsIn(2)]).toEqual([0, 1]);
  await sync.generalUpdate({ updateSync: [edited(11, 11, "Theirs")] });
  window.dispatchEvent(new Event("blur"));
  expect([await pingsIn(59), await pingsIn(2)]).toEqual([0, 1]);
});

it("keeps pinging after maintenance, refusals and answers without events", async () => {
  answerNext({ code: "maintenance" }, 503);
  expect(await pingsIn(31)).toBe(1);
  answerNext({ success: "false", error: "No." });
  expect(await pingsIn(31)).toBe(1);
  answers.push(() => Promise.reject(new TypeError("No network")));
  expect([await pingsIn(31), await pingsIn(31)]).toEqual([1, 1]);
});

it("repeats a ping whose answer gets lost, and waits for an answer that arrives slowly", async () => {
  const ask = async (answer: Response | Promise<Response>) => {
    const patience = new AbortController();
    vi.spyOn(AbortSignal, "timeout").mockReturnValueOnce(patience.signal);
    answers.push(() => answer);
    void sync.pingUpdate({ force: true });
    await vi.waitFor(() => expect(answers).toHaveLength(0));
    await vi.advanceTimersByTimeAsync(0);
    patience.abort(new DOMException("", "TimeoutError"));
    return sent.at(-1)!.init.signal!.aborted;
  };
  expect(await ask(new Promise(() => {}))).toBe(true);
  expect(await pingsIn(31)).toBe(1);
  expect(await ask(new Response(new ReadableStream()))).toBe(false);
});

it("pings once more if the window receives the focus during a ping", async () => {
  let answer = (_: Response) => {};
  answers.push(() => new Promise((resolve) => (answer = resolve)));
  void sync.pingUpdate({ force: true });
  await vi.waitFor(() => expect(sent).toHaveLength(1));
  void sync.pingUpdate({ force: true, from_focus: true });
  void sync.pingUpdate({ force: true, from_focus: true });
  void sync.pingUpdate();
  answer(Response.json({ success: "true", updateSync: [] }));
  await vi.waitFor(() => expect(sent).toHaveLength(2));
  expect(sent[1]!.fields["from_focus"]).toBe("1");
  await vi.advanceTimersByTimeAsync(1000);
  await sync.pingUpdate();
  expect(sent).toHaveLength(2);
});

it("waits with a ping until a move has ended", async () => {
  const ticket = await sync.beginMove([]);
  void sync.pingUpdate({ force: true });
  expect(await pingsIn(40)).toBe(0);
  await sync.finishMove({ success: true }, ticket);
  await vi.waitFor(() => expect(sent).toHaveLength(1));
});

it("only listens to other windows of the same account", async () => {
  const warn = vi.spyOn(console, "warn").mockImplementation(() => {});
  const say = (newValue: string) =>
    window.dispatchEvent(new StorageEvent("storage", { key: "dovenix-sync-ping", newValue }));
  say("{");
  say(JSON.stringify({ hash: SECOND }));
  expect([await pingsIn(1), warn.mock.calls.length]).toEqual([0, 1]);
  say(JSON.stringify({ hash: FIRST }));
  expect(await pingsIn(1)).toBe(1);
});

it("tells other windows about its own changes, at most once a second and including the last one", async () => {
  const told = vi.spyOn(Storage.prototype, "setItem");
  const change = (id: number) => sync.generalUpdate({ sync_id: 100 + id, updateSync: [edited(id, 11, `Mine ${id}`)] });
  await change(11);
  await vi.advanceTimersByTimeAsync(0);
  expect(told).toHaveBeenCalledExactlyOnceWith("dovenix-sync-ping", expect.stringContaining(FIRST));
  for (const id of [12, 13, 14]) await change(id);
  await vi.advanceTimersByTimeAsync(900);
  expect(told).toHaveBeenCalledOnce();
  await vi.advanceTimersByTimeAsync(100);
  expect(told).toHaveBeenCalledTimes(2);
  await sync.generalUpdate({ updateSync: [edited(15, 11, "Theirs")] }, true);
  await vi.advanceTimersByTimeAsync(2000);
  expect(told).toHaveBeenCalledTimes(2);
});

it("does nothing after the account was closed", async () => {
  const isCanceled = { code: "bookmark_request_canceled" };
  const ticket = await sync.beginMove([]);
  const [next, settled] = [sync.beginMove([]), sync.settled()];
  leaveAccount();
  await expect(next).rejects.toMatchObject(isCanceled);
  await expect(settled).rejects.toMatchObject(isCanceled);
  // By now the next account is open.
  state.unloading = false;
  sync.init();
  await sync.pingUpdate({ force: true });
  await sync.generalUpdate({ updateSync: [edited(11, 11, "Theirs")] });
  await sync.finishMove({ success: true }, ticket);
  await expect(sync.beforeSave()).rejects.toMatchObject(isCanceled);
  await vi.advanceTimersByTimeAsync(400_000);
  expect([sent.length, state.sync]).toEqual([0, 10]);
});
