import { beforeEach, expect, it, vi } from "vitest";
import { installPagePlugins } from "../../core/page-plugins/index.ts";
import { forward } from "../../core/routing/router.ts";
import { callProcedure, ProcedureError } from "../../server/requests/call.ts";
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
  localStorage.setItem("last_access_hash", HASH);
});

it("leads to the accounts, and the next start asks for one", async () => {
  vi.mocked(callProcedure).mockResolvedValue({ success: "true" });
  await logout({ acc: HASH });
  expect(vi.mocked(forward).mock.calls).toEqual([["/accounts"]]);
  expect(localStorage.getItem("last_access_hash")).toBe("");
});

it.each([
  ["its reason", () => Promise.resolve({ success: "false", message: "<b>Not now</b>" } as const), "<b>Not now</b>"],
  ["that it failed", () => Promise.reject(new ProcedureError("", 0, "")), "You could not be logged out."],
])("tells %s and goes back to the account", async (_case, answer, text) => {
  vi.mocked(callProcedure).mockImplementation(answer);
  await logout({ acc: HASH });
  expect(document.querySelector("[role=alert]")?.textContent).toContain(text);
  expect(forward).not.toHaveBeenCalled();
  document.body.click();
  expect(forward).toHaveBeenCalledWith(`/${HASH}`);
  expect(localStorage.getItem("last_access_hash")).toBe(HASH);
});
