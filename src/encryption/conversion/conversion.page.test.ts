import { afterEach, beforeEach, expect, it, vi } from "vitest";
import { makeStackMap } from "../../../shared/bookmarks/placement.ts";
import {
  FOLDER,
  LINK,
  type StackKind,
  type StackRecord,
  TEXT_DOCUMENT,
} from "../../../shared/bookmarks/stack-record.ts";
import type { ConversionRecord, ConvertedItem } from "../../../shared/protocol/index.ts";
import { installFocus } from "../../core/focus/index.ts";
import { reloadPage } from "../../core/routing/reload-page.ts";
import { FIRST, startAccountTest, withoutWaiting } from "../../server/requests/account-fixture.ts";
import { ProcedureError } from "../../server/requests/index.ts";
import { item, startSyncTest, state } from "../../server/sync/sync-fixture.ts";
import { encryptionHooks } from "../encryption-hooks.ts";
import { conversionLock } from "./conversion-lock.ts";
import { ConversionQueue, ownItems } from "./conversion-queue.ts";
import { type ConversionDisplay, ConversionRun } from "./conversion-run.ts";
import { EncryptionConversionView } from "./conversion-view.ts";

vi.mock("../../core/routing/reload-page.ts", () => ({ reloadPage: vi.fn() }));

installFocus();

/** An unencrypted item that still has the previous key's generation, because the account is being decrypted */
function sealed(stack_id: number, fields: Partial<StackRecord> = {}, kind?: StackKind): StackRecord {
  return { ...item(stack_id, 0, stack_id, kind), ete_index: 3, decrypted: true, icon: "", ...fields };
}

const idsOf = (chunk: readonly ConvertedItem[]) => chunk.map(({ stack_id }) => stack_id);

beforeEach(() => {
  startAccountTest();
  startSyncTest();
  vi.mocked(reloadPage).mockClear();
});

afterEach(() => {
  conversionLock.release();
  vi.useRealTimers();
  vi.restoreAllMocks();
});

it("creates chunks of the account's own items: small enough for a request, and with each document alone", async () => {
  const notes = "n".repeat(45_000);
  const long = Array.from({ length: 120 }, (_, index) => sealed(100 + index, { notes }));
  const records = [
    // A collection of another user, open in the lists
    sealed(1, { webfeed_source: "garden" }, FOLDER),
    sealed(2, { webfeed: 1 }),
    sealed(3, { ete_index: 0 }),
    sealed(4, { icon: "i".repeat(250) }),
    sealed(5, { nickname: "Plan", value: "17" }, TEXT_DOCUMENT),
    ...long,
  ];
  const convertTextContent = async () => ({ nickname: "Plan", content: { rows: [] } });
  Object.assign(encryptionHooks, { convertTextContent });
  const dropIcon = vi.fn(async () => {});
  const queue = new ConversionQueue(ownItems(makeStackMap(records)), 0, dropIcon);
  // One of them has an icon.
  expect([queue.size, queue.units]).toEqual([123, 124]);

  const first = await queue.next(10);
  expect(idsOf(first)).toEqual([1, 4]);
  expect(first).toMatchObject([{ is_url: LINK }, { icon: "", ete_index: 3 }]);
  expect(dropIcon).toHaveBeenCalledTimes(1);
  queue.take([1]);
  // Items that the server hasn't confirmed are returned again.
  expect(idsOf(await queue.next(10))).toEqual([4]);
  queue.take([4]);
  expect(await queue.next(10)).toEqual([
    expect.objectContaining({ stack_id: 5, nickname: "Plan", text_content: { rows: [] } }),
  ]);
  queue.take([5]);
  const chunk = await queue.next(1000);
  expect(new URLSearchParams({ chunk: JSON.stringify(chunk) }).toString().length).toBeLessThanOrEqual(4_194_304);
  queue.take(idsOf(chunk));
  expect([chunk.length + idsOf(await queue.next(1000)).length, queue.size > 0]).toEqual([120, true]);
});

it("reports an item that no key decrypts before anything is sent", async () => {
  const closed = sealed(7, { decrypted: false, nickname: "sealed" }, FOLDER);
  const queue = new ConversionQueue([sealed(1), closed], 0, async () => {});
  await expect(queue.open()).rejects.toMatchObject({ item: { stack_id: 7, name: "", reason: "decrypt" } });
});

/** A server that converts items, with the test's answer for each chunk */
function serve(onChunk: (ids: number[]) => Response | undefined | Promise<undefined>): {
  chunks: number[][];
  record: ConversionRecord;
} {
  const record: ConversionRecord = {
    id: "c",
    phase: "converting",
    processed: 0,
    total: 4,
    source_ete_index: 3,
    poll_delay: 500,
    may_cancel: "true",
    may_pause: "true",
  };
  const account = { hash: FIRST, ete_index: 0, key_check: "", key_check_old: "" };
  const chunks: number[][] = [];
  vi.spyOn(globalThis, "fetch").mockImplementation(async (_address, { body } = {}) => {
    const { action, chunk, proc } = Object.fromEntries(body as FormData) as Record<string, string>;
    if (action === "pause") record.phase = "paused";
    if (action === "resume") record.phase = "converting";
    const told = { success: "true", conversion: { ...record }, account };
    if (proc === "endToEndConvertDone") Object.assign(told.conversion, { phase: "done", outcome: "completed" });
    if (proc !== "endToEndConvertChunk") return Response.json({ updateSync: [], ...told });
    const ids = idsOf(JSON.parse(chunk!));
    chunks.push(ids);
    const answer = await onChunk(ids);
    if (answer) return answer;
    record.processed += ids.length;
    return Response.json({ ...told, conversion: { ...record }, stack_ids: ids });
  });
  return { chunks, record };
}

function startRun() {
  const records = [1, 2, 3, 4].map((id) => sealed(id));
  Object.assign(state, { stack: makeStackMap(records), ete_index: 0, conversion: null });
  const log: unknown[] = [];
  const display: ConversionDisplay = {
    setDirection() {},
    showStart() {},
    showProgress() {},
    showRecord: ({ phase }) => log.push(phase),
    showFailure: (failed, maySkip) => log.push([failed?.stack_id, maySkip]),
    showCompletion: () => log.push("completed"),
  };
  vi.useFakeTimers({ toFake: ["setTimeout", "clearTimeout"] });
  vi.spyOn(console, "error").mockImplementation(() => {});
  return { log, run: new ConversionRun(display), records };
}

it("finds the only item that is refused, and converts all others", async () => {
  const { log, records, run } = startRun();
  const { chunks, record } = serve((ids) =>
    ids.includes(3) ? Response.json({ success: "false", error: "no", conversion: record }) : undefined,
  );
  await withoutWaiting(run.run());
  expect([chunks, log]).toEqual([[[1, 2, 3, 4], [1], [2], [3]], [[3, true]]]);
  expect(records.map(({ ete_index }) => ete_index)).toEqual([0, 0, 3, 3]);
});

it("doesn't blame an item for a lost connection, and continues where it was", async () => {
  const { log, run } = startRun();
  let isLost = true;
  const { chunks } = serve(() => (isLost ? Response.error() : undefined));
  await withoutWaiting(run.run());
  expect(log).toEqual([[undefined, false]]);
  isLost = false;
  await withoutWaiting(run.run());
  expect(chunks.at(-1)).toEqual([1, 2, 3, 4]);
  expect(log.at(-1)).toBe("completed");
  expect(state).toMatchObject({ ete_index: 0, conversion: { phase: "done" } });

  const lost = new ProcedureError("No answer", 0, "");
  Object.assign(encryptionHooks, { convertTextContent: () => Promise.reject(lost) });
  const queue = new ConversionQueue([sealed(5, {}, TEXT_DOCUMENT)], 0, async () => {});
  await expect(queue.next(1)).rejects.toBe(lost);
});

it("doesn't treat it as a failure if another window has paused or ended a conversion", async () => {
  for (const phase of ["paused", "done"] as const) {
    const { log, run } = startRun();
    const served = serve(() => {
      served.record.phase = phase;
      return Response.json({ success: "false", error: "no", conversion: served.record });
    });
    await withoutWaiting(run.run());
    if (phase === "paused") expect(log).toEqual(["paused"]);
    else await vi.waitFor(() => expect(reloadPage).toHaveBeenCalled());
    expect(log).not.toContainEqual([undefined, false]);
    expect(conversionLock.isHeld).toBe(false);
    vi.useRealTimers();
  }
});

it("can be paused again after it has continued", async () => {
  const { log, run } = startRun();
  const { record } = serve(() => void run.togglePause());
  record.phase = "paused";
  await withoutWaiting(run.run());
  await withoutWaiting(run.togglePause());
  await vi.waitFor(() => expect(log).toEqual(["paused", "paused"]));
});

it("stays paused after a double click, and keeps the focus on the button", async () => {
  startRun();
  serve(async () => {
    // The dialog takes the focus once more after it has opened.
    await vi.advanceTimersByTimeAsync(1000);
    const button = document.querySelector<HTMLElement>(".pauseConversion")!;
    button.focus();
    button.click();
    // The browser takes the focus from a disabled button before the next frame.
    await vi.waitFor(() => expect(document.activeElement).toBe(document.body));
    return undefined;
  });
  await EncryptionConversionView.open();
  await vi.waitFor(() => expect(document.activeElement?.textContent).toBe("Continue"));
  const button = document.querySelector<HTMLButtonElement>(".pauseConversion")!;
  button.dispatchEvent(new MouseEvent("click", { bubbles: true, detail: 2 }));
  expect(button.disabled).toBe(false);
  const bar = document.querySelector("[role=progressbar]")!;
  expect(bar.ariaLabelledByElements?.[0]?.textContent).toBe("Conversion paused");
  document.body.dispatchEvent(new Event("unload"));
});

it("tells screen readers when everything is converted", async () => {
  startRun();
  serve(() => undefined);
  await EncryptionConversionView.open();
  await vi.waitFor(() => expect(document.activeElement?.textContent).toBe("Open bookmarks"));
  const [dialog, button] = [document.querySelector("[role=dialog]")!, document.activeElement!];
  const texts = [dialog.ariaLabelledByElements, button.ariaDescribedByElements].map((found) => found?.[0]?.textContent);
  expect(texts).toEqual(["Everything is decrypted", "Everything is decrypted"]);
  document.body.dispatchEvent(new Event("unload"));
});
