import { afterEach, beforeEach, expect, it, vi } from "vitest";
import { leaveAccount, sent } from "../requests/account-fixture.ts";
import { services } from "../requests/request-fixture.ts";
import { saveSetting } from "./post-to-account.ts";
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
