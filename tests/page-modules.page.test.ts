/*
 * Mocks one module in part and another entirely, then calls them directly and through a module
 * that imports them.
 */
import { expect, it, vi } from "vitest";
import { greet, greetAndCount } from "./page-modules-fixture/greeting.ts";
import { weather } from "./page-modules-fixture/weather.ts";
import { welcome } from "./page-modules-fixture/welcome.ts";

vi.mock(import("./page-modules-fixture/greeting.ts"), async (original) => ({ ...(await original()), greet: vi.fn() }));
// Without a factory, its functions return undefined until the test sets a value.
vi.mock(import("./page-modules-fixture/weather.ts"));

it("replaces modules for all importers, and loads every other module once", async () => {
  vi.mocked(greet).mockReturnValue("good day");
  vi.mocked(weather).mockReturnValue("sun");
  expect(welcome()).toBe("good day sun 1");
  // The replacement uses this part of the original.
  expect(greetAndCount()).toBe("hello 2");
  // A second copy of the counter would start again at 1.
  const { next } = await import("./page-modules-fixture/counter.ts");
  expect(next()).toBe(3);
  expect(vi.mocked(greet)).toHaveBeenCalledTimes(1);
});
