/*
 * Sends playback requests under the guard of the open account and follows them in both directions:
 * the payload becomes text fields, and the answer ends up in the account's settings. Answers are
 * queued before a call, and its fields are read back from `sent`. Switching accounts in between
 * shows where the guard stops a request.
 */
import { beforeEach, expect, it } from "vitest";
import {
  answers,
  leaveAccount,
  openAccount,
  SECOND,
  sent,
  startAccountTest,
} from "../../../server/requests/account-fixture.ts";
import { account } from "../../../server/state/index.ts";
import { currentAccountGuard, readAccountPlayback, sendPlaybackRequest } from "./index.ts";
import type { PlaybackPayload } from "./playback-request.ts";

const state = {
  owner: "b",
  stackId: "12",
  root: "0",
  parent: "0",
  order: 1,
  mode: "folder",
  position: 12.35,
  at: 5,
} as const;

beforeEach(() => {
  startAccountTest();
  // Empty settings count as a known state of time 0, so the answer's `at: 5` is adopted.
  Object.assign(account, { layout: "user", proc: { sync: { get: () => 7 } }, settings: {} });
});

it("sends a state, and adopts the account's newer one", async () => {
  answers.push(() => Response.json({ success: "true", mediaPlayback: state }));
  const payload: PlaybackPayload = { ...state, playing: true, loop: false, providers: [] };
  await sendPlaybackRequest(currentAccountGuard()!, "start", payload);
  // 12.35 is rounded to tenths as 124 / 10, and the empty provider list becomes "all".
  expect(sent[0]!.fields).toMatchObject({
    ...{ proc: "mediaPlayback", action: "start", owner: "b", sync: "7", mode: "folder", loop: "0", providers: "all" },
    ...{ stack_id: "12", root: "0", position: "12.4", playing: "1" },
  });
  expect(readAccountPlayback(account)).toMatchObject({ owner: "b", at: 5 });
});

it("rejects if the server refuses, and for all answers after the account was closed", async () => {
  const guard = currentAccountGuard()!;
  expect(currentAccountGuard()).toBe(guard);
  answers.push(() => Response.json({ success: "false", error: "No" }));
  await expect(sendPlaybackRequest(guard, "prefs", { mode: "off" })).rejects.toThrow();
  // Not awaited yet: the first guard check has passed, and the account changes while the answer is
  // pending. The last request under this guard fails at that first check instead.
  const late = sendPlaybackRequest(guard, "read", {});
  leaveAccount();
  openAccount(SECOND);
  await expect(late).rejects.toMatchObject({ code: "bookmark_request_canceled" });
  await expect(sendPlaybackRequest(guard, "read", {})).rejects.toThrow("Playback account changed.");
  expect(currentAccountGuard()).not.toBe(guard);
  expect(readAccountPlayback(account)).toBeNull();
  account.layout = "public";
});

it("doesn't store playback in public collections", () => {
  openAccount(SECOND);
  account.layout = "public";
  expect(currentAccountGuard()).toBeNull();
});
