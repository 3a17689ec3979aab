import { afterEach, beforeEach, expect, it, vi } from "vitest";
import { userEvent } from "vitest/browser";
import { installPagePlugins } from "../../core/page-plugins/index.ts";
import { answers, sent } from "../../server/requests/account-fixture.ts";
import { type PrivacyDialog, privacyHooks, saveSetting, sendSettings } from "../../server/state/index.ts";
import { answerNext, startSyncTest, state } from "../../server/sync/sync-fixture.ts";
import { changeEncryption } from "../conversion/change-encryption.ts";
import { conversionLock } from "../conversion/conversion-lock.ts";
import { loadConversionView } from "../conversion/load-view.ts";
import { makeKey } from "../keys/key-check.ts";
import { Vault } from "../keys/key-vault.ts";
import { securityRows } from "./security-rows.ts";
import { changeEncryptionKey, requestEncryptionToggle } from "./switch-encryption.ts";
import {
  enableFeaturesAgain,
  followFeatureChoices,
  keepFeaturesDisabled,
  rememberDisabledFeatures,
} from "./unencrypted-features.ts";

installPagePlugins();
startSyncTest();
const key = await makeKey("first key", true);
const view = await loadConversionView();

const part = <Part extends HTMLElement>(selector: string) => document.querySelector<Part>(selector)!;
const isOn = (id: string) => part(`#${id} [role=switch]`).ariaChecked === "true";
const press = (id: string) => userEvent.click(part(`#${id}`));
const procedures = () => sent.map(({ fields }) => fields["proc"]);
const title = () => [...document.querySelectorAll(".promptWindowInner h2")].at(-1)?.textContent;
/** Waits for a dialog, fills in its field, and presses its main button. */
async function answer(dialog: string, text?: string): Promise<void> {
  await vi.waitFor(() => expect(title()).toBe(dialog), 5000);
  if (text) await userEvent.fill(part(".promptWindowInner input[type=password]"), text);
  [...document.querySelectorAll<HTMLElement>(".promptButtons .primary")].at(-1)!.click();
}
let visit = new AbortController();

beforeEach(async () => {
  startSyncTest();
  await Vault.clearAccount(state.hash);
  vi.spyOn(view, "open").mockResolvedValue();
});
afterEach(() => {
  visit.abort();
  document.body.dispatchEvent(new Event("unload"));
  document.body.replaceChildren();
  conversionLock.release();
  vi.restoreAllMocks();
});

async function showRows(isEncrypted: boolean): Promise<void> {
  visit = new AbortController();
  Object.assign(state, isEncrypted ? { key_check: key.keyCheck, ete_index: 1 } : { key_check: "", ete_index: 0 });
  if (isEncrypted) await Vault.set("key", key.key);
  const holder = document.createElement("div");
  document.body.append(holder);
  for (const row of securityRows) await row.mount(holder, visit.signal);
  holder.dispatchEvent(new Event("activated"));
  await vi.waitFor(() => expect(isOn("endToEndSlider")).toBe(isEncrypted));
}

it("follows the last movement of the switch, and resets the switch if the user cancels", async () => {
  await showRows(false);
  requestEncryptionToggle(true, visit.signal);
  requestEncryptionToggle(false, visit.signal);
  await new Promise((resolve) => setTimeout(resolve, 600));
  expect(title()).toBeUndefined();

  // It saves the choices for an account with a key, even if the user cancels afterwards.
  const privacy = {
    open: vi.fn(async () => {
      state.settings.config["proxy"] = 0;
    }),
    waitForClose: async () => ({ action: "cancel" }),
  };
  privacyHooks.loadPrivacyDialog = async () => privacy as unknown as PrivacyDialog;
  const leave = () => userEvent.keyboard("{Escape}");
  const confirm = () => answer("Encrypt your data with E2EE?");
  for (const steps of [
    [() => vi.waitFor(() => expect(title()).toBe("Encrypt your data with E2EE?")), leave],
    [confirm, () => vi.waitFor(() => expect(title()).toBe("Password Verification")), leave],
    [confirm, () => answer("Password Verification", "bookmarks")],
  ]) {
    await press("endToEndSlider");
    expect(isOn("endToEndSlider")).toBe(true);
    for (const step of steps) await step();
    await vi.waitFor(() => expect(isOn("endToEndSlider")).toBe(false));
  }
  expect([procedures(), privacy.open.mock.calls]).toEqual([["endToEndPassword"], [[{ e2eeEnabled: true }]]]);
  expect(state.settings.config["proxy"]).toBe(1);
  await sendSettings();
});

it("turns features on again that were only off because of the key, unless the user has chosen since", async () => {
  const visit = new AbortController();
  followFeatureChoices(visit.signal);
  const { config } = state.settings;
  const end = (key_check: string) => {
    state.key_check = key_check;
    enableFeaturesAgain();
    return [config["proxy"], config["mediaEmbed"]];
  };
  Object.assign(config, { proxy: 0, mediaEmbed: 0 });
  const names = rememberDisabledFeatures(["proxy", "mediaEmbed"]);
  // Another window was opened before there was a key.
  Object.assign(config, { proxy: 1, mediaEmbed: 1, offForEncryption: "" });
  state.key_check = key.keyCheck;
  keepFeaturesDisabled(names);
  expect(end(key.keyCheck)).toEqual([0, 0]);
  void saveSetting("mediaEmbed", 1);
  void saveSetting("mediaEmbed", 0);
  await vi.waitFor(() => expect(config["offForEncryption"]).toBe("proxy"));
  expect(end("")).toEqual([1, 0]);
  config["proxy"] = 0;
  expect(end("")).toEqual([0, 0]);
  visit.abort();
  await sendSettings();
});

/** Goes through the questions for turning encryption off, up to the one for the key. */
async function askToTurnOff(): Promise<void> {
  await showRows(true);
  await press("endToEndSlider");
  await answer("Decrypt your data with E2EE?");
  await answer("Password Verification", "bookmarks");
  await vi.waitFor(() => expect(title()).toBe("Your encryption key"), 5000);
}

it("turns encryption off with the right key, and changes nothing if the server refuses", async () => {
  await askToTurnOff();
  await answer("Your encryption key", "second key");
  await vi.waitFor(() => expect(part(".infoBubble")).not.toBeNull());
  expect(part(".promptWindowText").getAttribute("placeholder")).toBe("Your encryption key");
  expect(procedures()).toEqual(["endToEndPassword"]);

  answerNext({ success: "false", error: "Not now." });
  await answer("Your encryption key", "first key");
  await vi.waitFor(() => expect(part("#hard_message").textContent).toBe("Not now."), 5000);
  const leaving = new Event("dovenix-before-route-change", { cancelable: true });
  expect([window.dispatchEvent(leaving), state.key_check, state.ete_index]).toEqual([true, key.keyCheck, 1]);
  part("#hard_message").click();

  answerNext({ ete_index: 0, key_check: "", key_check_old: key.keyCheck, updateSync: [] } as object);
  await answer("Your encryption key", "first key");
  await vi.waitFor(() => expect(view.open).toHaveBeenCalledOnce(), 5000);
  expect(sent.at(-1)!.fields).toMatchObject({ proc: "endToEndSwitch", value: "0", password: "bookmarks" });
  expect([await Vault.get("key"), await Vault.get("key_old")]).toEqual([null, expect.anything()]);
  await vi.waitFor(() => expect(isOn("endToEndSlider")).toBe(false));
});

it("doesn't turn encryption off once the user has canceled, even if the server didn't answer before", async () => {
  await askToTurnOff();
  const fail = () => Promise.reject(new TypeError("Failed to fetch"));
  answers.push(fail, fail);
  await answer("Your encryption key", "first key");
  await vi.waitFor(() => expect(procedures()).toContain("endToEndSwitch"), 5000);
  await userEvent.keyboard("{Escape}");
  await vi.waitFor(() => expect(isOn("endToEndSlider")).toBe(true));
  await expect(changeEncryption({ request_id: "next", password: "bookmarks" })).rejects.toThrow("can’t reach");
  answerNext({ conversion: { id: "begun", phase: "converting" } } as object);
  await vi.waitFor(() => expect(conversionLock.isHeld).toBe(false), 10_000);
  // The server may have removed the key before its answers were lost.
  const steps = ["endToEndPassword", "endToEndSwitch", "endToEndSwitch", "endToEndConversion", "endToEndConversion"];
  expect(procedures()).toEqual(steps);
  expect(sent.at(-1)!.fields).toMatchObject({ action: "cancel", conversion_id: "begun" });
  expect(part("#hard_message")?.textContent ?? "").toBe("");
});

it("keeps the key if the user cancels before the server answers, even if the server has already removed it", async () => {
  await askToTurnOff();
  const late = Promise.withResolvers<Response>();
  answers.push(() => late.promise);
  answerNext({ conversion: { id: "begun", phase: "converting" } } as object);
  await answer("Your encryption key", "first key");
  await vi.waitFor(() => expect(procedures()).toContain("endToEndSwitch"), 5000);
  await userEvent.keyboard("{Escape}");
  await vi.waitFor(() => expect(isOn("endToEndSlider")).toBe(true));
  late.resolve(Response.json({ success: "true", ete_index: 0, key_check: "", key_check_old: key.keyCheck }));
  await vi.waitFor(() => expect(conversionLock.isHeld).toBe(false), 5000);
  expect(procedures()).toEqual(["endToEndPassword", "endToEndSwitch", "endToEndConversion", "endToEndConversion"]);
  expect(sent.at(-1)!.fields).toMatchObject({ action: "cancel", conversion_id: "begun" });
  expect([state.key_check, part("#hard_message")?.textContent ?? ""]).toEqual([key.keyCheck, ""]);
  expect(view.open).not.toHaveBeenCalled();
});

it("shows a key as stored only if the device has it", async () => {
  await showRows(true);
  const unlock = async () => {
    await press("endToEndRememberSlider");
    await answer("E2EE passphrase required", "first key");
    await vi.waitFor(() => expect(part("#endtoEnd")).toBeNull(), 5000);
  };
  const broken = vi.spyOn(Vault, "insert").mockRejectedValue(new Error("The disk is full."));
  await unlock();
  await vi.waitFor(() => expect(isOn("endToEndRememberSlider")).toBe(false), 5000);
  broken.mockRestore();
  await unlock();
  await vi.waitFor(
    () => expect(part("#endToEndRememberSlider-name + .settingsHint").textContent).toContain("days"),
    5000,
  );
  // Starting to change the key and then canceling doesn't affect the stored key.
  void changeEncryptionKey();
  await answer("Password Verification", "bookmarks");
  await answer("E2EE passphrase required", "first key");
  await vi.waitFor(() => expect(part("#newKey")).not.toBeNull(), 5000);
  await userEvent.keyboard("{Escape}");
  expect(await Vault.select("key")).not.toBeNull();
  await press("endToEndRememberSlider");
  await vi.waitFor(() => expect(title()).toBe("Forget the key on this device?"));
  // The safe button is focused first.
  await userEvent.keyboard("{Enter}");
  await vi.waitFor(() => expect(isOn("endToEndRememberSlider")).toBe(true), 5000);
  await press("endToEndRememberSlider");
  await vi.waitFor(() => expect(title()).toBe("Forget the key on this device?"));
  part(".promptButtons .primary").click();
  await vi.waitFor(
    async () => expect([isOn("endToEndRememberSlider"), await Vault.select("key")]).toEqual([false, null]),
    5000,
  );
});
