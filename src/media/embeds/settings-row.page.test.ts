/*
 * Mounts the settings row on an empty page and follows its switch through to the requests that are
 * sent. Answers of the server are prepared in advance, and the state of the account is set
 * directly.
 */
import { afterEach, beforeEach, expect, it, vi } from "vitest";
import { installPagePlugins } from "../../core/page-plugins/index.ts";
import { leaveAccount, sent } from "../../server/requests/account-fixture.ts";
import { settingValue } from "../../server/state/index.ts";
import { answerNext, startSyncTest, state } from "../../server/sync/sync-fixture.ts";
import { mediaEmbedsRow } from "./settings-row.ts";

installPagePlugins();

let visit: AbortController;

beforeEach(() => {
  startSyncTest();
  visit = new AbortController();
});
// Aborting the signal ends what the row has bound, so a later test starts without it.
afterEach(() => {
  visit.abort();
  leaveAccount();
  document.body.replaceChildren();
  vi.restoreAllMocks();
});

const control = () => document.querySelector<HTMLElement>("#mediaEmbed ._xyselect-handle")!;
const toggle = () => {
  control().focus();
  control().dispatchEvent(new KeyboardEvent("keydown", { key: "Enter", bubbles: true }));
};
const press = (name: string) =>
  [...document.querySelectorAll("button")].find(({ textContent }) => textContent === name)!.click();
/**
 * Pairs what the user sees with what was sent, so both are compared at once.
 */
const shown = () => [control().ariaChecked, sent.map(({ fields }) => [fields["proc"], fields["value"]])];

it("turns players off immediately, and asks before an encrypted account shows them", async () => {
  // A value in key_check makes the row ask before it enables players.
  state.key_check = "sealed";
  state.settings.config["mediaEmbed"] = 1;
  mediaEmbedsRow.mount(document.body, visit.signal);
  expect(shown()).toEqual(["true", []]);
  // The answer has to be ready before the switch sends its request.
  answerNext({ success: "true" });
  toggle();
  await expect.poll(() => [shown(), settingValue("mediaEmbed")]).toEqual([["false", [["mediaEmbed", "0"]]], 0]);

  toggle();
  press("Cancel");
  await expect.poll(() => control().ariaChecked).toBe("false");
  // Cancelling sends nothing: the only request is still the one that turned players off.
  expect(sent).toHaveLength(1);
  answerNext({ success: "true" });
  toggle();
  press("Enable");
  await expect.poll(() => sent.length).toBe(2);
  expect(shown()[0]).toBe("true");
});
