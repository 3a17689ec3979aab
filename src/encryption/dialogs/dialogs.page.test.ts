import { afterEach, beforeEach, expect, it, vi } from "vitest";
import { userEvent } from "vitest/browser";
import { topmostModal } from "../../core/focus/index.ts";
import { installPagePlugins } from "../../core/page-plugins/index.ts";
import { reloadPage } from "../../core/routing/reload-page.ts";
import { answers, sent } from "../../server/requests/account-fixture.ts";
import { answerNext, startSyncTest, state } from "../../server/sync/sync-fixture.ts";
import { conversionLock } from "../conversion/conversion-lock.ts";
import { loadConversionView } from "../conversion/load-view.ts";
import { makeKey } from "../keys/key-check.ts";
import { Vault } from "../keys/key-vault.ts";
import { askForKey } from "./ask-for-key.ts";
import { EncryptionChoiceDialog } from "./choice-dialog.ts";
import { EncryptionKeyDialog } from "./key-dialog.ts";
import { KeyGeneratorDialog } from "./key-generator.ts";

vi.mock(import("../../core/routing/reload-page.ts"), () => ({ reloadPage: vi.fn() }));

installPagePlugins();
startSyncTest();
const [first, second] = [await makeKey("first key", true), await makeKey("second key", true)];
const view = await loadConversionView();

const part = <Part extends HTMLElement>(selector: string) => document.querySelector<Part>(selector)!;
const type = (selector: string, text: string) => userEvent.fill(part(selector), text);
const posts = (name: string) => sent.filter(({ fields }) => fields["proc"] === name).map(({ fields }) => fields);

beforeEach(async () => {
  startSyncTest();
  await Vault.clearAccount(state.hash);
  Object.assign(state, { key_check: first.keyCheck, key_check_old: "", ete_index: 1, email: "mira@example.org" });
  vi.spyOn(view, "open").mockResolvedValue();
});
afterEach(() => {
  document.body.dispatchEvent(new Event("unload"));
  document.body.replaceChildren();
  conversionLock.release();
  vi.useRealTimers();
  vi.restoreAllMocks();
});

it("unlocks only with the right key, even if the device can't store it", async () => {
  vi.spyOn(Vault, "insert").mockRejectedValue(new Error("The disk is full."));
  const locked = { hash: state.hash, key_check: first.keyCheck, name: "Mira" };
  const answer = askForKey(locked, "current");
  expect(askForKey(locked, "current")).toBe(answer);
  await vi.waitFor(() => expect(topmostModal()?.id).toBe("endtoEnd"));
  part("#savePasscodeFromLogin").click();
  vi.useFakeTimers({ toFake: ["setTimeout", "clearTimeout"] });
  for (const wrong of ["", "First key"]) {
    part<HTMLInputElement>("#passcode").value = wrong;
    part(".submit").click();
    await vi.waitFor(() => {
      vi.advanceTimersByTime(500);
      expect(part("#endToEndKeyError").hidden).toBe(false);
    }, 5000);
    expect(await Vault.get("key")).toBeNull();
    part("#passcode").dispatchEvent(new Event("input"));
    expect(part("#endToEndKeyError").hidden).toBe(true);
  }
  // While the user is typing the next key, no error about the last one appears.
  const field = part<HTMLInputElement>("#passcode");
  field.value = "First key";
  part(".submit").click();
  field.value = "fir";
  await vi.waitFor(() => {
    vi.advanceTimersByTime(500);
    expect(part(".submit").classList).not.toContain("buttonLoading");
  }, 5000);
  expect([part("#endToEndKeyError").hidden, field.value]).toEqual([true, "fir"]);
  // If the user has submitted it by then, it is checked next.
  for (const key of ["First key", "first key"]) {
    field.value = key;
    part(".submit").click();
  }
  await vi.waitFor(() => {
    vi.advanceTimersByTime(500);
    expect(part("#endtoEnd")).toBeNull();
  }, 5000);
  expect(await answer).toEqual({ unlocked: true });
  expect([await Vault.get("key"), document.querySelector("#endtoEnd")]).toEqual([expect.anything(), null]);
});

it("asks for one key after the other, and ends with a route or with its screen", async () => {
  const locked = { hash: state.hash, key_check: second.keyCheck, key_check_old: first.keyCheck, name: "" };
  const [current, previous] = [askForKey(locked, "current"), askForKey(locked, "previous")];
  await vi.waitFor(() => part(".accountUnlockBack").click());
  expect(await current).toEqual({ unlocked: false, route: "/accounts" });
  await vi.waitFor(() => expect(part(".old_password")).not.toBeNull());
  await type("#passcode", "first key");
  await userEvent.keyboard("{Enter}");
  expect([await previous, await Vault.get("key")]).toEqual([{ unlocked: true }, null]);
  expect(await Vault.get("key_old")).not.toBeNull();
  const left = askForKey(locked, "current");
  await vi.waitFor(() => expect(part("#endtoEnd")).not.toBeNull());
  document.body.dispatchEvent(new Event("unload"));
  expect(await left).toEqual({ unlocked: false });
});

it("reverts a change of keys for a user who has lost the new one", async () => {
  const conversion = { id: "c1", phase: "converting", may_cancel: "true" } as NonNullable<typeof state.conversion>;
  void askForKey({ hash: state.hash, key_check: second.keyCheck, name: "Mira", conversion }, "current");
  await vi.waitFor(() => expect(part(".cancelUnlock").hidden).toBe(false));
  expect(part(".accountUnlockMenu")).toBeNull();
  part(".cancelUnlock").click();
  await vi.waitFor(() => expect(reloadPage).toHaveBeenCalledOnce());
  expect(posts("endToEndConversion")).toMatchObject([{ action: "cancel", conversion_id: "c1" }]);
});

it("changes the account's key only once the server has agreed", async () => {
  await Vault.set("key", first.key);
  const [onFailure, before] = [vi.fn(), await Vault.get("key")];
  await EncryptionKeyDialog.open("bookmarks");
  EncryptionKeyDialog.set_next_failure_action(onFailure);
  for (const [key, again, fault] of [
    ["abc", "abc", "#newKey"],
    ["abcd", "abcD", "#newKeyAgain"],
  ] as const) {
    await type("#newKey", key);
    await type("#newKeyAgain", again);
    await userEvent.keyboard("{Enter}");
    expect([part(fault).classList.contains("invalid"), posts("endToEndSwitch")]).toEqual([true, []]);
  }
  await type("#newKeyAgain", "abcd");
  answerNext({ success: "false", error: "Not now." });
  await userEvent.keyboard("{Enter}{Enter}");
  await vi.waitFor(() => expect(part(".keyError").textContent).toBe("Not now."), { timeout: 10_000 });
  expect([state.key_check, state.ete_index, await Vault.get("key")]).toEqual([first.keyCheck, 1, before]);
  expect(posts("endToEndSwitch")).toMatchObject([{ value: "1", password: "bookmarks", rollback_supported: "1" }]);

  // The same key again, with the server's keys in the answer
  answerNext({ ete_index: 2, key_check: "new", key_check_old: first.keyCheck, updateSync: [] } as object);
  part(".submit").click();
  await EncryptionKeyDialog.closed;
  await vi.waitFor(() => expect(view.open).toHaveBeenCalledOnce());
  expect([state.key_check, state.ete_index, await Vault.get("key_old")]).toEqual(["new", 2, before]);
  const ids = posts("endToEndSwitch").map(({ request_id }) => request_id);
  expect([new Set(ids).size, onFailure.mock.calls.length]).toEqual([2, 0]);
});

it("repeats the same request until there is an answer, and can't be closed before", async () => {
  await EncryptionKeyDialog.open("bookmarks");
  await type("#newKey", "abcd");
  await type("#newKeyAgain", "abcd");
  vi.useFakeTimers({ toFake: ["setTimeout", "clearTimeout"] });
  // The first request is repeated automatically.
  const lose = () => Promise.reject(new TypeError("Failed to fetch"));
  answers.push(lose, lose, lose);
  answerNext({ ete_index: 1, key_check: "new", key_check_old: "", updateSync: [] } as object);
  part(".submit").click();
  const soon = (check: () => void) =>
    vi.waitFor(() => {
      vi.advanceTimersByTime(500);
      check();
    }, 5000);
  await soon(() => expect(part(".keyError").hidden).toBe(false));
  EncryptionKeyDialog.close();
  part(".cancel").click();
  expect(part("#endToEndKey")).not.toBeNull();
  await soon(() => expect(view.open).toHaveBeenCalledOnce());
  expect(new Set(posts("endToEndSwitch").map(({ request_id }) => request_id)).size).toBe(1);
});

it("creates a key once the knob has been moved enough, and fills both fields", async () => {
  await EncryptionKeyDialog.open("bookmarks");
  part(".generateKey").click();
  await vi.waitFor(() => expect(topmostModal()?.id).toBe("keyGenerator"));
  const clock = vi.spyOn(performance, "now");
  const move = (value: number, time: number) => {
    clock.mockReturnValue(time);
    Object.assign(part(".keyGen-slider"), { value }).dispatchEvent(new Event("input"));
    return part(".keyGen-progress-bar").style.width;
  };
  const live = () => part(".keyGen-status").ariaLive;
  move(501, 5010);
  expect(live()).toBe("polite");
  for (let value = 502; value < 600; value++) move(value, 10 * value);
  expect([move(600, 20_000), live()]).toEqual(["50%", "off"]);
  await KeyGeneratorDialog.open({ onSelect: (key) => EncryptionKeyDialog.template!.setAttribute("data-key", key) });
  for (let turn = 0; turn < 7; turn++) move(turn % 2 ? 400 : 600, 50 * turn + 1);
  expect(part(".keyGen-progress-bar").style.width).toBe("65%");
  move(500, 1001);
  await vi.waitFor(() => expect(part(".keyGen-use-btn").hidden).toBe(false));
  part("#endToEndKey .passcode-area button").click();
  const shown = document.querySelectorAll<HTMLInputElement>("#endToEndKey [type=text], #keyGenerator textarea");
  // Browsers would store the key in plain text.
  expect([...shown].map(({ autocomplete }) => autocomplete)).toEqual(["off", "off"]);
  part(".keyGen-use-btn").click();
  expect(part("#endToEndKey").dataset["key"]).toMatch(/^([0-9a-f]{8}-){7}[0-9a-f]{8}$/);
});

it("completes if the account is already in the chosen state, otherwise asks for password and key", async () => {
  state.key_check = "";
  const onComplete = vi.fn(() => onComplete.mock.calls.length > 1);
  const press = () => part("#e2eeOnboardChoice .primary").click();
  await EncryptionChoiceDialog.open({ onComplete });
  const closed = EncryptionChoiceDialog.waitForClose();
  press();
  await vi.waitFor(() => expect(onComplete).toHaveBeenCalledExactlyOnceWith(false));
  expect(part("#e2eeOnboardChoice")).not.toBeNull();
  await EncryptionChoiceDialog.selectChoice("e2ee");
  press();
  await vi.waitFor(() => expect(part(".promptWindowText")).not.toBeNull());
  expect([part("#e2eeOnboardChoice").hidden, EncryptionChoiceDialog.encryptionActive]).toEqual([true, true]);
  await type(".promptWindowText", "bookmarks");
  // An unexpected answer doesn't count as the right password.
  answerNext({ success: undefined } as object);
  await userEvent.keyboard("{Enter}");
  await vi.waitFor(() => expect(posts("endToEndPassword")).toHaveLength(1));
  expect(part("#endToEndKey")).toBeNull();
  const confirm = part(".promptButtons .primary");
  await vi.waitFor(() => expect(confirm.ariaBusy).toBeNull());
  confirm.click();
  await vi.waitFor(() => expect(part("#endToEndKey")).not.toBeNull());
  part("#endToEndKey .cancel").click();
  await vi.waitFor(() => expect(part("#e2eeOnboardChoice").hidden).toBe(false));
  await EncryptionChoiceDialog.selectChoice("standard");
  press();
  expect(await closed).toEqual({ action: "completed" });
});
