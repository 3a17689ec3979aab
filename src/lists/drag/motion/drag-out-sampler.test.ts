import { expect, it } from "vitest";
import { DragOutSampler } from "./drag-out-sampler.ts";

/** Holds the pointer outside of the lists for a while, and returns when that arms the removal. */
function hold(sampler: DragOutSampler, from: number, to: number, x = 300): number | undefined {
  for (let time = from; time <= to; time += 100) {
    sampler.trackPointer(x + (time % 200) / 100, 300, time, 1000, 800);
    if (sampler.sample(true, time)) return time;
  }
  return undefined;
}

it("arms after a second outside, but not while the pointer crosses the lists or they move away below it", () => {
  const sampler = new DragOutSampler();
  expect(hold(sampler, 0, 900)).toBeUndefined();
  expect(sampler.sample(false, 950)).toBe(false);
  expect(hold(sampler, 1000, 3000)).toBeUndefined();
  expect(hold(sampler, 3100, 5000, 340)).toBe(4100);
  expect([sampler.armed(4150), sampler.sample(false, 4200), sampler.armed(4250)]).toEqual([true, false, false]);
});

it.each<[string, number, (sampler: DragOutSampler, place: number) => void]>([
  ["jumps", 616, (sampler, place) => sampler.trackPointer(place, 300, 1000, 1000, 800)],
  ["pauses and then appears elsewhere", 330, (sampler, place) => sampler.trackPointer(place, 300, 1151, 1000, 800)],
  ["touches the window's edge", 300, (sampler) => sampler.trackPointer(3, 300, 950, 1000, 800)],
  ["leaves the window", 300, (sampler) => sampler.disarm()],
  ["hasn't sent any events for a while", 300, (sampler) => void sampler.sample(true, 1151)],
])("starts counting again when the pointer %s", (_name, place, happen) => {
  const sampler = new DragOutSampler();
  hold(sampler, 0, 900);
  happen(sampler, place);
  // A pointer that doesn't move may have been left behind.
  expect(hold(sampler, 1200, 3500, place)).toBeUndefined();
  sampler.trackPointer(place + 30, 300, 3600, 1000, 800);
  expect(hold(sampler, 3700, 5000, place + 30)).toBe(4700);
});
