import { afterEach, beforeEach, expect, it, vi } from "vitest";
import { answers, leaveAccount, sent, startAccountTest } from "./account-fixture.ts";
import { callNow } from "./call-now.ts";

let patience: AbortController;

beforeEach(() => {
  startAccountTest();
  patience = new AbortController();
  vi.spyOn(AbortSignal, "timeout").mockReturnValue(patience.signal);
});
afterEach(() => {
  leaveAccount();
  vi.restoreAllMocks();
});

const removeAll = () => callNow("delete_all_bookmarks", {}, { sync: "stacks" }).catch((error: unknown) => error);
const never = () => new Promise<never>(() => {});

it("fails if no answer arrives in time, and isn't sent again", async () => {
  answers.push(never);
  const end = removeAll();
  await vi.waitFor(() => expect(sent).toHaveLength(1));
  patience.abort();
  expect(await end).toMatchObject({ name: "ProcedureError", status: 0, isFinal: false });

  // A change that is still waiting for another one in its queue is never sent.
  answers.push(never);
  void removeAll();
  vi.mocked(AbortSignal.timeout).mockReturnValue(AbortSignal.abort());
  expect(await removeAll()).toMatchObject({ name: "ProcedureError", status: 0 });
  expect(sent.length).toBeLessThan(3);
});
