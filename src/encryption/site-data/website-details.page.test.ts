import { beforeEach, expect, it, vi } from "vitest";
import type { StackRecord } from "../../../shared/bookmarks/index.ts";
import { answers, FIRST, openAccount, sent, startAccountTest } from "../../server/requests/account-fixture.ts";
import type { Plain } from "../../server/state/index.ts";
import { item, state } from "../../server/sync/sync-fixture.ts";
import { decryptValue } from "../keys/end-to-end-crypto.ts";
import { makeKey } from "../keys/key-check.ts";
import { Vault } from "../keys/key-vault.ts";
import { fetchProxyIcon } from "./proxy-icon.ts";
import { fetchWebsiteDetails, prepareWebsiteDetails, saveWebsiteDetails } from "./website-details.ts";

const canvas = document.createElement("canvas");
canvas.getContext("2d")!.fillRect(0, 0, 8, 8);
const ICON = canvas.toDataURL("image/png");
const PAGE = {
  success: "true",
  complete: "true",
  http_status: 200,
  title: "Green tea",
  description: "How it is brewed",
  keywords: "tea,green",
  wordcloud: "leaves water",
  icon: ICON,
};

startAccountTest();
openAccount(FIRST);
const first = await makeKey("first key", false);
const second = await makeKey("second key", false);

let record: StackRecord;

beforeEach(async () => {
  vi.restoreAllMocks();
  startAccountTest();
  record = Object.assign(item(11, 0, 1), { value: "https://tea.example", ete_index: 4, icon: "", web_data_id: 2 });
  const settings = { config: { proxy: 1 }, security: {} };
  Object.assign(state, {
    layout: "user",
    key_check: first.keyCheck,
    ete_index: 4,
    conversion: null,
    settings,
    proc: { sync: {} },
  });
  await Vault.set("key", first.key);
});

const posted = () => sent.map(({ fields }) => `${fields["proc"]} ${fields["name"] ?? ""}`.trim());
const respond = (answer: object) => answers.push(() => Response.json({ success: "true", ...answer }));

async function openedValue(sealed: string, isEncoded = true): Promise<Plain> {
  return decryptValue(first.key, isEncoded ? decodeURIComponent(decodeURIComponent(sealed)) : sealed);
}

it("saves the chosen data of a web page and the data for searching, always encrypted", async () => {
  record.wordcloud = "own words";
  respond(PAGE);
  const details = (await prepareWebsiteDetails(record))!;
  expect(details).toMatchObject({ nickname: "Green tea", icon: ICON, _privateProxy: true });
  expect(details._proxy_quality).toEqual({ http_status: 200, has_title: true, has_description: true, has_icon: true });
  expect(sent[0]!.fields).toMatchObject({ proc: "proxy_details", url: "https://tea.example", private: "1" });

  respond({});
  respond({ icon: "sealed.png" });
  await saveWebsiteDetails(record, details, ["title", "icon"]);
  expect(posted().slice(1)).toEqual(["modify nickname", "stack_icon", "modify keywords", "process_web_parsed"]);
  for (const { fields } of sent.slice(1)) {
    expect(fields).toMatchObject({ stack_id: "11", private_proxy: "1", ete_index: "4" });
    // Encrypted text may contain any short word by chance.
    expect(JSON.stringify(fields)).not.toMatch(/green/i);
  }
  expect(await openedValue(sent[1]!.fields["value"]!)).toBe("Green tea");
  expect(await openedValue(sent[3]!.fields["value"]!)).toBe("tea,green");
  const file = (sent[2]!.init.body as FormData).get("file") as File;
  const picture = (await openedValue(await file.text(), false)) as Uint8Array;
  expect([sent[2]!.fields["file_type"], ...picture.slice(1, 4)]).toEqual(["png", 80, 78, 71]);
  expect(record).toMatchObject({
    nickname: "Green tea",
    icon: "sealed.png",
    web_data_id: 0,
    keywords: "tea,green",
    wordcloud: "own words",
    parse_date: expect.closeTo(Date.now() / 1000, -1),
  });
  expect(record.description).toBeFalsy();
});

it.each<[string, () => unknown]>([
  ["the key", () => Vault.set("key", second.key)],
  ["the number of the key", () => Object.assign(state, { ete_index: 5 })],
  ["the account", () => Object.assign(state, { hash: "c".repeat(30) })],
  ["the address", () => Object.assign(record, { value: "https://coffee.example" })],
  ["the setting for site data", () => Object.assign(state.settings.config, { proxy: 0 })],
  ["the state of encryption", () => Object.assign(state.settings.security, { endToEndDecrypting: 1 })],
])("adopts nothing from a web page when %s has changed", async (_what, change) => {
  answers.push(async () => {
    await change();
    return Response.json(PAGE);
  });
  // After a change of account, there is no answer at all.
  expect(await prepareWebsiteDetails(record).catch(() => undefined)).toBeUndefined();

  await Vault.set("key", first.key);
  Object.assign(state, { hash: FIRST, ete_index: 4, settings: { config: { proxy: 1 }, security: {} } });
  record.value = "https://tea.example";
  respond(PAGE);
  const details = (await prepareWebsiteDetails(record))!;
  sent.length = 0;
  answers.push(async () => {
    await change();
    return Response.json({ success: "true" });
  });
  await expect(saveWebsiteDetails(record, details, ["title", "description"])).rejects.toThrow();
  expect(posted()).toEqual(["modify nickname"]);
  expect([record.nickname, record.parse_date]).toEqual(["Item 11", undefined]);
});

it("doesn't replace a text that the user is editing, or use data read for another link", async () => {
  respond(PAGE);
  const details = (await prepareWebsiteDetails(record))!;
  const encrypt = crypto.subtle.encrypt.bind(crypto.subtle);
  vi.spyOn(crypto.subtle, "encrypt").mockImplementationOnce((...sealed) => {
    record.nickname = "My own";
    return encrypt(...sealed);
  });
  await expect(saveWebsiteDetails(record, details, ["title"])).rejects.toThrow("edited");
  expect([record.nickname, sent.length]).toEqual(["My own", 1]);
  const other = { ...record };
  await expect(saveWebsiteDetails(other, details, [])).rejects.toThrow("no longer current");
  await expect(saveWebsiteDetails(record, { ...details }, [])).rejects.toThrow("no longer current");
  respond({ success: "false", code: "encryption_changed" });
  await expect(saveWebsiteDetails(record, details, ["title"])).rejects.toMatchObject({ code: "encryption_changed" });
});

it.each<[string, object, object, boolean]>([
  ["an encrypted account that has turned it on", {}, { proxy: 1 }, true],
  ["an encrypted account that hasn't turned it on", {}, {}, false],
  ["an account that is being encrypted", { conversion: { phase: "converting" } }, { proxy: 1 }, false],
  ["an unencrypted account", { key_check: "", ete_index: 0 }, {}, true],
  ["an unencrypted account that has turned it off", { key_check: "", ete_index: 0 }, { proxy: 0 }, false],
])("has web pages read for %s: %s", async (_who, account, config, isRead) => {
  Object.assign(state, account, { settings: { config, security: {} } });
  respond(PAGE);
  expect((await fetchWebsiteDetails("https://tea.example"))?.title).toBe(isRead ? "Green tea" : undefined);
  for (const address of ["javascript:alert(1)", "https://me:secret@tea.example", "tea"]) {
    expect(await fetchWebsiteDetails(address)).toBeNull();
  }
  expect(sent).toHaveLength(isRead ? 1 : 0);
  answers.length = 0;
  respond({ icon: ICON });
  const isPlain = state.key_check === "";
  expect(await fetchProxyIcon("https://tea.example/icon.png")).toBe(isRead && isPlain ? ICON : "");
});
