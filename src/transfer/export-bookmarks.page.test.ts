import { expect, it, vi } from "vitest";
import { leaveAccount } from "../server/requests/account-fixture.ts";
import { startSyncTest, state } from "../server/sync/sync-fixture.ts";
import { exportBookmarks } from "./export-bookmarks.ts";

it("waits until an account has loaded completely, and exports nothing if it is closed before that", async () => {
  startSyncTest();
  const { stack } = state;
  const files: Blob[] = [];
  vi.spyOn(URL, "createObjectURL").mockImplementation((file) => {
    files.push(file as Blob);
    return "#";
  });
  document.body.innerHTML = "<p><button>Export</button></p>";
  const button = document.querySelector("button")!;
  Object.assign(state, { loaded: false, stack: { 0: stack[0] } });
  const end = exportBookmarks("file", button);
  expect([files, button.ariaBusy]).toEqual([[], "true"]);
  Object.assign(state, { loaded: true, stack });
  await end;
  expect([await files[0]!.text(), button.ariaBusy]).toEqual([expect.stringContaining("Item 31"), null]);

  state.loaded = false;
  const none = exportBookmarks("file", button);
  leaveAccount();
  await none;
  expect(files).toHaveLength(1);
  vi.restoreAllMocks();
});
