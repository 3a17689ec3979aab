import { afterEach, beforeEach, expect, it, vi } from "vitest";
import { ActivityTracker, POINTER_MOVEMENT } from "./activity-tracker.ts";

beforeEach(() => {
  vi.useFakeTimers();
});
afterEach(() => {
  vi.useRealTimers();
});

it("counts every second pointer movement if there is one every 100 ms, and every key", () => {
  const onActivity = vi.fn();
  const tracker = new ActivityTracker({ onActivity });
  const record = (kind: string) => {
    const isCounted = tracker.recordActivity(kind);
    vi.advanceTimersByTime(100);
    return isCounted;
  };
  expect([1, 2, 3, 4].map(() => record(POINTER_MOVEMENT))).toEqual([true, false, true, false]);
  expect([1, 2].map(() => record("key"))).toEqual([true, true]);
  expect(onActivity).toHaveBeenCalledTimes(4);
});

it("is idle 1200 ms after the last activity, and notifies its owner and all waiting code", async () => {
  const order: string[] = [];
  const tracker = new ActivityTracker({ onIdle: () => order.push("owner") });
  await tracker.waitForIdle();
  tracker.recordActivity();
  for (const name of ["first", "second"]) void tracker.waitForIdle().then(() => order.push(name));
  await vi.advanceTimersByTimeAsync(1000);
  tracker.recordActivity();
  await vi.advanceTimersByTimeAsync(1199);
  expect([tracker.isIdle(), order]).toEqual([false, []]);
  await vi.advanceTimersByTimeAsync(1);
  expect([tracker.isIdle(), order]).toEqual([true, ["owner", "first", "second"]]);
  expect(vi.getTimerCount()).toBe(0);
});

it("isn't idle while lists are moving", async () => {
  let isMoving = true;
  const onIdle = vi.fn();
  const tracker = new ActivityTracker({ isMenuMoving: () => isMoving, onIdle });
  const idle = vi.fn();
  void tracker.waitForIdle().then(idle);
  await vi.advanceTimersByTimeAsync(5000);
  expect(idle).not.toHaveBeenCalled();
  isMoving = false;
  await vi.advanceTimersByTimeAsync(150);
  expect(idle).toHaveBeenCalledOnce();
  expect(onIdle).toHaveBeenCalledOnce();
});
