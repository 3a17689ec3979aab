import { expect, it, vi } from "vitest";
import type { StackRecord } from "../../../shared/bookmarks/stack-record.ts";
import { WebDataWatchQueue } from "./web-data-watch-queue.ts";

function link(stack_id: number): StackRecord {
  return { stack_id, web_data_id: 1, value: `https://${stack_id}.example` } as StackRecord;
}

function start(count: number) {
  const records = new Map(Array.from({ length: count }, (_, index) => [index + 1, link(index + 1)]));
  const apply = vi.fn(async (_record: StackRecord, _progress: unknown, _isCurrent: () => boolean) => {});
  const clock = { now: 5000 };
  const queue = new WebDataWatchQueue({ current: (id) => records.get(id), apply, now: () => clock.now });
  for (const record of records.values()) queue.watch(record, {});
  return { queue, records, apply, clock, dueIds: () => queue.due().map(({ stack_id }) => stack_id) };
}

it("asks about at most 50 links at a time, and starts with the others the next time", () => {
  const { dueIds } = start(60);
  expect(dueIds()).toHaveLength(50);
  expect(dueIds().slice(0, 11)).toEqual([51, 52, 53, 54, 55, 56, 57, 58, 59, 60, 1]);
});

it("asks about a link when it is due, and forgets links whose address has changed", () => {
  const { queue, records, clock, dueIds } = start(2);
  expect(queue.watch({ ...link(3), web_data_id: 0 }, {})).toBe(false);
  records.set(3, link(3));
  expect(queue.watch(link(3), { available_at_unix: 9 })).toBe(true);
  // The first due time is kept.
  expect(queue.watch(link(3), {})).toBe(true);
  records.get(1)!.value = "https://elsewhere.example";
  expect(dueIds()).toEqual([2]);
  clock.now = 9000;
  expect(dueIds()).toEqual([3, 2]);
});

it("applies the data that was found, and asks again for data that could not be applied", async () => {
  const { queue, records, apply, dueIds } = start(4);
  apply.mockRejectedValueOnce(new Error("No room"));
  const progress = [1, 2, 3].map((stack_id) => ({ stack_id, web_data_id: 1, status: "complete" as const }));
  const list = [
    ...progress,
    { stack_id: 4, web_data_id: 1, status: "retrying" as const, available_at_unix: 60 },
    { stack_id: 2, web_data_id: 2, status: "complete" as const },
  ];
  await expect(queue.applyProgress(list)).rejects.toThrow("No room");
  expect(apply).toHaveBeenCalledTimes(3);
  expect(records.get(4)!._proxyPending).toMatchObject({ status: "retrying", value: "https://4.example" });
  expect(dueIds()).toEqual([1]);
});
