import { afterEach, beforeEach, expect, it, vi } from "vitest";
import { answers, leaveAccount, sent } from "../requests/account-fixture.ts";
import { services } from "../requests/request-fixture.ts";
import { unsavedCount } from "../state/unsaved.ts";
import { saveSetting } from "./save-setting.ts";
import { answerNext, event, startSyncTest, state } from "./sync-fixture.ts";

beforeEach(() => void startSyncTest());
afterEach(() => {
  leaveAccount();
  vi.restoreAllMocks();
});

it("saves a setting, and tells when that fails unless nobody has chosen it just now", async () => {
  answerNext({ updateSync: [event(11, { table: "settings", key: "pinnedFolder", value: 2 })] });
  saveSetting("pinnedFolder", 2);
  await vi.waitFor(() => expect(state.sync).toBe(11));
  expect(sent[0]!.fields).toMatchObject({ proc: "pinnedFolder", value: "2", sync: "10" });

  answerNext({ success: "false" });
  answerNext({ success: "false" });
  saveSetting("language", "de", { tells: false });
  await vi.waitFor(() => expect(sent).toHaveLength(2));
  expect(services.hard_message).not.toHaveBeenCalled();
  saveSetting("sticky_toggle", 1);
  await vi.waitFor(() => expect(services.hard_message).toHaveBeenCalledOnce());
});

it("sends a choice again that didn't reach the server, and only the last one", async () => {
  vi.useFakeTimers();
  const lose = () => Promise.reject(new TypeError("The connection dropped."));
  answers.push(lose, lose);
  saveSetting("sticky_toggle", 1);
  await vi.waitFor(() => expect(services.hard_message).toHaveBeenCalled());
  await vi.waitFor(() => expect([sent.length, unsavedCount()]).toEqual([2, 1]));
  services.hard_message.mockClear();
  answers.push(lose, lose);
  saveSetting("sticky_toggle", 0);
  await vi.waitFor(() => expect([sent.length, unsavedCount()]).toEqual([4, 1]));
  window.dispatchEvent(new Event("online"));
  await vi.waitFor(() => expect([sent.length, unsavedCount()]).toEqual([5, 0]));
  vi.useRealTimers();
  expect(sent.map(({ fields }) => fields["value"])).toEqual(["1", "1", "0", "0", "0"]);
});
