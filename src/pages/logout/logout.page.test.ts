import { beforeEach, expect, it, vi } from "vitest";
import { installPagePlugins } from "../../core/page-plugins/index.ts";
import { forward } from "../../core/routing/router.ts";
import { callProcedure, ProcedureError } from "../../server/requests/call.ts";
import { registerUnsaved } from "../../server/state/unsaved.ts";
import { logout } from "./logout.ts";

installPagePlugins();

vi.mock(import("../../core/routing/router.ts"), async (original) => ({ ...(await original()), forward: vi.fn() }));
vi.mock(import("../../server/requests/call.ts"), async (original) => ({
  ...(await original()),
  callProcedure: vi.fn(),
}));

const HASH = "abcde12345".repeat(3);

beforeEach(() => {
  vi.clearAllMocks();
  localStorage.clear();
  localStorage.setItem("last_access_hash", HASH);
});

it("opens the accounts, and leaves nothing on the device that was typed in the account", async () => {
  vi.mocked(callProcedure).mockResolvedValue({ success: "true" });
  for (const hash of [HASH, "other"]) localStorage.setItem(`dovenix_kept_${hash}_words_1`, "Half a wo");
  const stored = vi.spyOn(Storage.prototype, "setItem");
  await logout({ acc: HASH });
  expect(vi.mocked(forward).mock.calls).toEqual([["/accounts"]]);
  // Other windows leave the account as well.
  await vi.waitFor(() => expect(stored).toHaveBeenCalledWith("dovenix-sync-ping", expect.stringContaining(HASH)));
  const left = { last_access_hash: "", dovenix_kept_other_words_1: "Half a wo" };
  await vi.waitFor(() => expect({ ...localStorage }).toEqual(left));
});

it("waits for unsaved changes, and doesn't sign out if the user wants to keep them", async () => {
  const unsaved = new AbortController();
  let left = 2;
  const save = async () => void left--;
  registerUnsaved({ count: () => left, kept: () => left, save, drop: () => (left = 0) }, unsaved.signal);
  const answer = async (label: string) => {
    const ended = logout({ acc: HASH });
    const button = () => [...document.querySelectorAll("button")].find(({ textContent }) => textContent === label);
    await vi.waitFor(() => expect(button()).toBeDefined());
    button()!.click();
    await ended;
  };
  await answer("Stay");
  expect([vi.mocked(forward).mock.calls, vi.mocked(callProcedure).mock.calls]).toEqual([[[`/${HASH}`]], []]);
  left = 2;
  vi.mocked(callProcedure).mockResolvedValue({ success: "true" });
  await answer("Discard Changes");
  expect(callProcedure).toHaveBeenCalledOnce();
  unsaved.abort();
});

it.each([
  [
    "the reason for signing out",
    () => Promise.resolve({ success: "false", message: "<b>Not now</b>" } as const),
    "<b>Not now</b>",
  ],
  ["that signing out has failed", () => Promise.reject(new ProcedureError("", 0, "")), "You could not be logged out."],
])("shows %s and returns to the account", async (_case, answer, text) => {
  vi.mocked(callProcedure).mockImplementation(answer);
  await logout({ acc: HASH });
  expect(document.querySelector("[role=alert]")?.textContent).toContain(text);
  expect(forward).not.toHaveBeenCalled();
  document.body.click();
  expect(forward).toHaveBeenCalledWith(`/${HASH}`);
  expect(localStorage.getItem("last_access_hash")).toBe(HASH);
});
