import { afterEach, beforeEach, expect, it, vi } from "vitest";
import { userEvent } from "vitest/browser";
import { installPagePlugins } from "../../core/page-plugins/index.ts";
import { forward } from "../../core/routing/router.ts";
import { answers, FIRST, leaveAccount, SECOND, sent } from "../../server/requests/account-fixture.ts";
import { callProcedure } from "../../server/requests/index.ts";
import { type Cipher, installCipher, registerUnsaved } from "../../server/state/index.ts";
import { startSyncTest, state } from "../../server/sync/sync-fixture.ts";
import { startAccounts } from "../feature.ts";

vi.mock(import("../../core/routing/router.ts"), async (original) => ({ ...(await original()), forward: vi.fn() }));

installPagePlugins();

const forget = vi.fn(async () => {});
const answer = (answered: object) => answers.push(() => Response.json(answered));
const notice = () => document.querySelector("#hard_message")?.textContent;
const posted = () => sent.map(({ fields: { proc, pass } }) => ({ proc, pass }));
const GONE = { success: "false", not_found: "true" };

async function type(text: string): Promise<void> {
  await vi.waitFor(() => expect(document.activeElement?.matches(".promptWindowText")).toBe(true));
  (document.activeElement as HTMLInputElement).value = text;
  await userEvent.keyboard("{Enter}");
}

beforeEach(() => {
  startSyncTest();
  startAccounts();
  installCipher({ forget } as unknown as Cipher);
  localStorage.clear();
  localStorage.setItem("last_access_hash", FIRST);
  for (const hash of [FIRST, SECOND]) localStorage.setItem(`dovenix_kept_${hash}_words_1`, "Half a wo");
});
afterEach(() => {
  leaveAccount();
  installCipher(undefined);
  document.body.dispatchEvent(new Event("unload"));
  document.body.replaceChildren();
  vi.restoreAllMocks();
  vi.mocked(forward).mockClear();
  forget.mockClear();
});

it("deletes an account after asking for a phrase and its password, and leaves nothing of it on the device", async () => {
  const unsaved = new AbortController();
  const drop = vi.fn();
  registerUnsaved({ count: () => 0, save: async () => {}, drop }, unsaved.signal);
  state.deleteAccount!();
  await type("delete");
  expect(document.querySelector(".infoBubble")?.textContent).toContain("delete my account");
  await type(" Delete my account ");
  await vi.waitFor(() => expect(document.querySelectorAll("input[type=password]")).toHaveLength(1));
  answer({ success: "false", failure: "Wrong", item: "pass" });
  await type("wrong");
  await vi.waitFor(() => expect(document.querySelector(".infoBubble")?.textContent).toBe("Wrong"));
  expect([forget.mock.calls, localStorage.length]).toEqual([[], 3]);
  answer({ success: "true", token: "" });
  await type("right");
  await vi.waitFor(() => expect(notice()).toContain("This account has been deleted."));
  expect(posted()).toEqual([
    { proc: "terminate", pass: "wrong" },
    { proc: "terminate", pass: "right" },
  ]);
  expect([vi.mocked(forward).mock.calls, forget.mock.calls]).toEqual([[["/accounts"]], [[FIRST]]]);
  expect(drop).toHaveBeenCalled();
  expect({ ...localStorage }).toEqual({ last_access_hash: "", [`dovenix_kept_${SECOND}_words_1`]: "Half a wo" });
  unsaved.abort();
});

it("calls `onCancel` if the account isn't deleted", async () => {
  const onCancel = vi.fn();
  state.deleteAccount!(undefined, { source: "account-unlock", onCancel });
  expect(document.querySelector(".promptWindowInner")?.textContent).toContain("Without its key");
  await userEvent.keyboard("{Escape}");
  expect(onCancel).toHaveBeenCalledOnce();
  state.deleteAccount!(undefined, { onCancel });
  await type("delete my account");
  await vi.waitFor(() => expect(document.querySelector("input[type=password]")).not.toBeNull());
  await userEvent.keyboard("{Escape}");
  await vi.waitFor(() => expect(onCancel).toHaveBeenCalledTimes(2));
  expect(sent).toEqual([]);
});

it("leaves an account that was deleted elsewhere, after any request", async () => {
  // Here, `not_found` refers to the person who was to get access, not to the account.
  answer({ success: "true", not_found: "true" });
  await callProcedure("web_feed_access_add", { email: "x@example.org", role: "read" }, { ofAccount: true });
  expect(forward).not.toHaveBeenCalled();
  answer(GONE);
  answer(GONE);
  void state.proc.sync.pingUpdate!({ force: true });
  await vi.waitFor(() => expect(notice()).toContain("This account has been deleted."));
  expect([vi.mocked(forward).mock.calls, forget.mock.calls]).toEqual([[["/accounts"]], [[FIRST]]]);
  expect(localStorage.getItem(`dovenix_kept_${FIRST}_words_1`)).toBeNull();
});
