import { afterEach, beforeEach, expect, it, vi } from "vitest";
import { userEvent } from "vitest/browser";
import "../../core/styles/base.css";
import { installBookmarks } from "../../bookmarks/bookmarks-namespace.ts";
import { loadScriptBookmarkSettings } from "../../bookmarks/script-bookmarks.ts";
import { leaveAccount, sent } from "../../server/requests/account-fixture.ts";
import { sendSettings } from "../../server/state/index.ts";
import { answerNext, startSyncTest, state } from "../../server/sync/sync-fixture.ts";
import { privacyDialog } from "./privacy-dialog.ts";
import { type PrivacyStart, startingSelections } from "./privacy-selections.ts";

installBookmarks();

const button = (name: string) => document.querySelector<HTMLElement>(`#privacySettings .${name}`)!;
const isOpen = () => document.querySelector("#privacySettings") !== null;
/** The state of the switches, as five digits */
const shown = () =>
  [...document.querySelectorAll("#privacySettings [role=switch]")]
    .map((each) => (each.ariaChecked === "true" ? 1 : 0))
    .join("");
const chosen = () => Object.values(privacyDialog.selections).join("");

beforeEach(async () => {
  startSyncTest();
  state.settings.config["proxy"] = 0;
  await loadScriptBookmarkSettings(state);
});
afterEach(() => {
  privacyDialog.close(true);
  leaveAccount();
  document.body.replaceChildren();
  vi.restoreAllMocks();
});

it.each<[string, Partial<PrivacyStart>]>([
  ["11011", {}],
  ["01010", { config: { proxy: "0", mediaEmbed: 0, reminders: 0 } }],
  // Site data stays off for an encrypted account, whatever was stored before.
  ["00011", { isEncrypted: true, config: { proxy: 1 } }],
  ["01111", { isEncrypted: true, initialSelections: { mediaEmbed: "1", javascriptBookmarksEnabled: 1, proxy: "on" } }],
  ["10001", { initialSelections: { mediaEmbed: 0, javascriptPublicCollectionBookmarksEnabled: "0" } }],
])("starts with %s for %j", (selections, given) => {
  const scripts = { ownEnabled: false, publicEnabled: true };
  const start = startingSelections({ isEncrypted: false, config: {}, scripts, ...given });
  expect(Object.values(start).join("")).toBe(selections);
});

it("saves the displayed switches, even if the user just continues", async () => {
  await privacyDialog.open({ onComplete: vi.fn() });
  expect([shown(), chosen()]).toEqual(["01001", "01001"]);
  const closed = privacyDialog.waitForClose();
  await userEvent.keyboard("{Tab} ");
  expect([shown(), chosen()]).toEqual(["00001", "00001"]);
  for (let index = 0; index < 5; index++) answerNext({ success: "true" });
  button("primary").click();
  expect(await closed).toEqual({ action: "forward" });
  await sendSettings();
  const saved = sent.map(({ fields }) => `${fields["proc"]} ${fields["value"]}`);
  // Site data was already off.
  expect(saved.filter((line) => !line.startsWith("javascript"))).toEqual(["mediaEmbed 0", "reminders 1"]);
});

it("stays open until its caller has saved, and saves once", async () => {
  const onSave = vi.fn(async () => onSave.mock.calls.length > 1);
  const onSelectionChange = vi.fn();
  await privacyDialog.open({ mode: "onboarding", onSave, onSelectionChange, initialSelections: { proxy: 1 } });
  expect([button("back-btn"), document.querySelector(".promptWindowClose")]).toEqual([null, null]);
  await userEvent.keyboard(" {Escape}");
  expect(onSelectionChange.mock.calls).toEqual([["proxy", 0]]);
  const closed = privacyDialog.waitForClose();
  button("primary").click();
  button("primary").click();
  await vi.waitFor(() => expect(button("primary").ariaBusy).toBe(null));
  expect([isOpen(), onSave.mock.calls.length]).toEqual([true, 1]);
  button("primary").click();
  expect([await closed, isOpen(), sent]).toEqual([{ action: "saved" }, false, []]);
});

it("reports how it was closed", async () => {
  const onCancel = vi.fn();
  await privacyDialog.open({ mode: "e2ee", onCancel });
  let closed = privacyDialog.waitForClose();
  await userEvent.keyboard("{Escape}");
  expect([await closed, onCancel.mock.calls.length, isOpen()]).toEqual([{ action: "cancel" }, 1, false]);

  const onBack = vi.fn();
  await privacyDialog.open({ mode: "onboarding", onBack, onCancel });
  closed = privacyDialog.waitForClose();
  button("back-btn").click();
  expect([await closed, onBack.mock.calls.length, onCancel.mock.calls.length]).toEqual([{ action: "back" }, 1, 1]);
  await privacyDialog.open({ isCurrent: () => false });
  expect(isOpen()).toBe(false);
});

it("records the end of the onboarding, or stays open", async () => {
  await privacyDialog.open({ mode: "onboarding" });
  const closed = privacyDialog.waitForClose();
  const press = (success: "true" | "false") => {
    for (let index = 0; index < 5; index++) answerNext({ success });
    button("primary").click();
  };
  press("false");
  await vi.waitFor(() => expect(document.querySelector("#hard_message")?.textContent).toContain("onboarding progress"));
  expect(isOpen()).toBe(true);
  press("true");
  expect(await closed).toEqual({ action: "forward" });
});
