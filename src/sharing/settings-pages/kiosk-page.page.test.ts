import { afterEach, beforeEach, expect, it, vi } from "vitest";
import { installPagePlugins } from "../../core/page-plugins/index.ts";
import markup from "../../pages/index/index.html?raw";
import { leaveAccount, sent } from "../../server/requests/account-fixture.ts";
import { sendSettings } from "../../server/state/setting-saver.ts";
import { settingsLoaded } from "../../server/state/setting-values.ts";
import { answerNext, startSyncTest, state } from "../../server/sync/sync-fixture.ts";
import { mountKioskPage } from "./kiosk-page.ts";

let ended: AbortController;
const find = (selector: string) => document.querySelector<HTMLElement>(selector)!;
const handle = (id: string) => find(`#${id} > [role=switch]`);
const isOn = (id: string) => handle(id).ariaChecked === "true";
const turn = (id: string) => {
  // Closes the notice of an earlier refusal.
  document.body.click();
  handle(id).focus();
  handle(id).dispatchEvent(new KeyboardEvent("keydown", { key: " ", bubbles: true, cancelable: true }));
};
const notice = () => document.querySelector("#hard_message")?.textContent ?? "";
const posted = () => sent.map(({ fields }) => [fields["proc"], fields["key"] ?? fields["password"]]);

/** Opens the page of a collection that is locked whenever it loads. */
beforeEach(() => {
  installPagePlugins();
  document.body.innerHTML = `${markup}<main id="page"></main>`;
  Object.assign(find("#menuStack"), { panels: [] });
  startSyncTest();
  const kiosk = { autoActivate: 1, enabled: 1, passwordSet: "true" };
  Object.assign(state, {
    layout: "public",
    web_feed_admin: "true",
    settings: { ...state.settings, kiosk, branding: {} },
  });
  settingsLoaded();
  ended = new AbortController();
  mountKioskPage(find("#page"), ended.signal);
});
afterEach(() => {
  ended.abort();
  leaveAccount();
  Object.assign(state, { layout: "user", kiosk_locked: undefined });
  document.body.replaceChildren();
  document.body.removeAttribute("class");
});

it("shows a protection as active only if the server has stored it", async () => {
  turn("kioskDisableEditing");
  expect(isOn("kioskDisableEditing")).toBe(true);
  answerNext({ success: "false" });
  expect(await sendSettings()).toBe(false);
  expect([isOn("kioskDisableEditing"), notice()]).toEqual([false, expect.stringContaining("previous choice")]);
});

it("stays locked if the server refuses to change that, and otherwise resets both settings", async () => {
  turn("kioskLockdown");
  answerNext({ success: "false" });
  await sendSettings();
  await vi.waitFor(() => expect(isOn("kioskLockdown")).toBe(true));
  expect(posted()).toEqual([["web_feed_remove_setting", "autoActivate"]]);

  turn("kioskLockdown");
  for (const kiosk of [{ enabled: 1, passwordSet: "true" }, { passwordSet: "true" }]) {
    answerNext({ success: "true", settings: { ...state.settings, kiosk } });
    await sendSettings();
    await vi.waitFor(() => expect(isOn("kioskLockdown")).toBe(false));
  }
  expect(posted().slice(1)).toEqual([
    ["web_feed_remove_setting", "autoActivate"],
    ["web_feed_remove_setting", "enabled"],
  ]);
});

it("shows the server's answer about a password", async () => {
  const field = find("#kioskPassword") as HTMLInputElement;
  const status = () => find(".passwordStatus").textContent;
  field.value = "lamplight";
  answerNext({ success: "false" });
  field.dispatchEvent(new Event("change"));
  await vi.waitFor(() => expect(notice()).toContain("could not be saved"));
  expect([field.value, status()]).toEqual(["lamplight", expect.stringContaining("A password is set.")]);

  answerNext({ success: "true", settings: { ...state.settings, kiosk: {} } });
  find(".passwordStatus button").click();
  await vi.waitFor(() => expect(status()).toContain("No password"));
  expect(posted().at(-1)).toEqual(["web_feed_kiosk_password", ""]);
});
