import { expect, it, vi } from "vitest";
import { q } from "../../core/q/index.ts";
import { installServerMembers } from "./q-members.ts";
import { request } from "./request.ts";

vi.mock(import("./request.ts"), async (original) => ({ ...(await original()), request: vi.fn() }));

it("sends requests for a chain when it is their turn, with the chain as `this`", () => {
  installServerMembers();
  vi.useFakeTimers();
  const params = { url: "/x" };
  const chain = q("body").delay(10).request(params);
  expect(request).not.toHaveBeenCalled();
  vi.advanceTimersByTime(10);
  expect(vi.mocked(request).mock.calls).toEqual([[params]]);
  expect(vi.mocked(request).mock.contexts[0]).toBe(chain);
  vi.useRealTimers();
});
