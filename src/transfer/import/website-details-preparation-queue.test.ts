import { beforeEach, expect, it, vi } from "vitest";
import { type PreparationReply, WebsiteDetailsPreparationQueue } from "./website-details-preparation-queue.ts";

/** The requested ids, and the active timers */
let asked: number[][];
let delays: number[];
let next: (() => void) | undefined;
const done = (ids: number[]): PreparationReply => ({
  success: "true",
  results: ids.map((stack_id) => ({ stack_id, status: "complete" })),
});
let reply: (ids: number[]) => PreparationReply;
const onFailure = vi.fn();
const waitForIdle = vi.fn(async () => {});

const queue = () =>
  new WebsiteDetailsPreparationQueue({
    request: async (ids) => {
      asked.push(ids);
      return reply(ids);
    },
    activityGate: { waitForIdle },
    onFailure,
    setTimer(callback, delay) {
      delays.push(delay);
      next = callback;
      return callback;
    },
    clearTimer: () => {
      next = undefined;
    },
  });

async function pass(): Promise<void> {
  const run = next!;
  next = undefined;
  run();
  await new Promise((resolve) => setTimeout(resolve));
}

beforeEach(() => {
  [asked, delays, next, reply] = [[], [], undefined, done];
  vi.clearAllMocks();
});

it("requests fifty at a time, and repeats those that aren't finished", async () => {
  const details = queue();
  details.add(["1", 0, -3, 4.5, "x", ...Array.from({ length: 119 }, (_, index) => index + 2)]);
  reply = (ids) => ({ ...done(ids), results: [{ stack_id: 2, status: "retrying" }] });
  await pass();
  reply = done;
  for (let times = 0; times < 2; times++) await pass();
  expect(asked.map((ids) => ids.length)).toEqual([50, 50, 21]);
  expect(asked[2]!.at(-1)).toBe(2);
  expect(next).toBeUndefined();
  expect(delays).toEqual([0, 2000, 2000]);
  expect(waitForIdle).toHaveBeenCalledTimes(6);
});

it("runs without pauses during an import, even if the user is active", async () => {
  const details = queue();
  details.add(Array.from({ length: 200 }, (_, index) => index + 1));
  await pass();
  details.setImportRunning(true);
  reply = (ids) => ({ ...done(ids), next_delay: 100 });
  await pass();
  reply = done;
  await pass();
  details.setImportRunning(false);
  reply = (ids) => ({ ...done(ids), next_delay: 5000 });
  expect(delays).toEqual([0, 2000, 0, 250, 500]);
  expect(waitForIdle).toHaveBeenCalledTimes(2);
});

it("reports failures once, and tries again later", async () => {
  const details = queue();
  details.add([1]);
  reply = () => ({ success: "false", error: "No", results: [] });
  for (let times = 0; times < 3; times++) await pass();
  expect(onFailure).toHaveBeenCalledTimes(1);
  reply = (ids) => ({ success: "true", results: ids.map((stack_id) => ({ stack_id, status: "waiting" })) });
  await pass();
  reply = () => ({ success: "false", results: [] });
  await pass();
  expect(onFailure).toHaveBeenCalledTimes(2);
  expect(asked).toEqual(Array(5).fill([1]));
  expect(delays).toEqual([0, 10_000, 10_000, 10_000, 2000, 10_000]);
  details.clear();
  expect(next).toBeUndefined();
});
