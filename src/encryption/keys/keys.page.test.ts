import { beforeEach, expect, it, vi } from "vitest";
import { FIRST, openAccount, SECOND, startAccountTest } from "../../server/requests/account-fixture.ts";
import { AppState, type Plain, storeUnsaved } from "../../server/state/index.ts";
import { state } from "../../server/sync/sync-fixture.ts";
import { accountCipher } from "./account-cipher.ts";
import { applyKeyChange, rememberedKeyDaysLeft, rememberKey, restoreRememberedKey } from "./account-keys.ts";
import { deviceDatabase } from "./device-database.ts";
import { blockRouteChangesWhileEncrypting } from "./encryption-state.ts";
import { decryptValue, encryptValue, isWrongKey } from "./end-to-end-crypto.ts";
import { keyMatchingCheck, makeKey, verifyEncryptionKey } from "./key-check.ts";
import { Vault } from "./key-vault.ts";

const DAY = 86_400;

startAccountTest();
openAccount(SECOND);
const ofSecond = await makeKey("first key", false);
openAccount(FIRST);
const first = await makeKey("first key", true);
const second = await makeKey("second key", true);

beforeEach(async () => {
  vi.restoreAllMocks();
  openAccount(FIRST);
  await Vault.clearAccount(FIRST);
  Object.assign(state, { key_check: first.keyCheck, key_check_old: "", ete_index: 1 });
  await Vault.set("key", first.key);
});

it("encrypts texts and bytes so that only their key decrypts them", async () => {
  const bytes = new Uint8Array([84, 58, 0, 255]);
  for (const value of ["a", "Übergänge 🌉", bytes]) {
    const [one, other] = [await encryptValue(first.key, value), await encryptValue(first.key, value)];
    expect(one).not.toBe(other);
    expect([await decryptValue(first.key, one), await decryptValue(first.key, other)]).toEqual([value, value]);
    const size = typeof value === "string" ? new TextEncoder().encode(value).length : value.length;
    // The size limits of fields depend on this.
    expect(one).toHaveLength(4 * Math.ceil((size + 30) / 3));
  }
  expect(await decryptValue(first.key, await encryptValue(first.key, new Uint8Array([1, 2]).buffer))).toHaveLength(2);

  const sealed = await encryptValue(first.key, "Tea");
  const changed = sealed.replace(/^./, (letter) => (letter === "A" ? "B" : "A"));
  const failures = [
    decryptValue(second.key, sealed),
    decryptValue(first.key, changed),
    decryptValue(first.key, "Tea!"),
  ];
  for (const failure of failures) expect(await failure.catch(isWrongKey)).toBe(true);
});

it("distinguishes the right key from a wrong one, and from the same text in another account", async () => {
  expect(await keyMatchingCheck("first key", first.keyCheck, false)).not.toBeNull();
  expect(await keyMatchingCheck("First key", first.keyCheck, false)).toBeNull();
  expect(await keyMatchingCheck("first key", ofSecond.keyCheck, false)).toBeNull();
  expect([await verifyEncryptionKey("first key"), await verifyEncryptionKey("second key")]).toEqual([true, false]);
  await Vault.unset("key");
  expect(await verifyEncryptionKey("first key")).toBe(false);

  // Two keyboards produce the same word differently.
  for (const [chosen, typed] of [
    ["Gr\u00fcn", "Gru\u0308n"],
    ["Gru\u0308n", "Gr\u00fcn"],
  ] as const) {
    const { key, keyCheck } = await makeKey(chosen, false);
    expect(await keyMatchingCheck(typed, keyCheck, false)).not.toBeNull();
    state.key_check = keyCheck;
    await Vault.set("key", key);
    expect(await verifyEncryptionKey(typed)).toBe(true);
  }
});

it.each<[string, { key_check: string; key_check_old?: string }, (string | undefined)[]]>([
  ["another device has changed the key", { key_check: ofSecond.keyCheck }, []],
  ["a change of keys was reverted", { key_check: first.keyCheck }, ["first"]],
  [
    "a change of keys is in progress",
    { key_check: second.keyCheck, key_check_old: first.keyCheck },
    ["second", "first"],
  ],
  ["encryption is being turned off", { key_check: "", key_check_old: second.keyCheck }, [undefined, "second"]],
  ["encryption is off", { key_check: "" }, []],
])("finds out which key is which with the checks: %s", async (_name, checks, [current, previous]) => {
  // The state if a page was closed in the middle of a change
  await Vault.set("key_old", first.key);
  await Vault.set("key", second.key);
  await Vault.insert("key", second.key);
  await Vault.insert("key_old", first.key);
  expect(await restoreRememberedKey(checks)).toBe(current !== undefined);
  const samples = { first: await encryptValue(first.key, "first"), second: await encryptValue(second.key, "second") };
  const opened = async (key: CryptoKey | null | undefined) => {
    const results = await Promise.all(
      Object.values(samples).map((sample) => key && decryptValue(key, sample).catch(() => undefined)),
    );
    return results.find(Boolean);
  };
  expect([await opened(await Vault.get("key")), await opened(await Vault.get("key_old"))]).toEqual([current, previous]);
  const copies = [await Vault.select("key"), await Vault.select("key_old")];
  expect(await Promise.all(copies.map((copy) => opened(copy?.key)))).toEqual([current, previous]);
});

it("stores a key for sixty days, even when it becomes the previous one", async () => {
  const now = Date.now();
  const clock = vi.spyOn(Date, "now").mockReturnValue(now);
  await rememberKey("key", first.key);
  expect(await rememberedKeyDaysLeft()).toBe(60);
  clock.mockReturnValue(now + 1.5 * DAY * 1000);
  expect(await rememberedKeyDaysLeft()).toBe(58);
  const change = { key: second.key, key_check: second.keyCheck, key_check_old: first.keyCheck, ete_index: 2 };
  await applyKeyChange(change, { remember: true });
  expect([(await Vault.select("key"))!.created, (await Vault.select("key_old"))!.created]).toEqual(
    [now + 1.5 * DAY * 1000, now].map((time) => Math.floor(time / 1000)),
  );

  clock.mockReturnValue(now + 60.5 * DAY * 1000);
  for (const name of ["key", "key_old"] as const) await Vault.unset(name);
  expect(await restoreRememberedKey()).toBe(true);
  expect([await Vault.get("key_old"), await Vault.select("key_old")]).toEqual([null, null]);
});

it("stores nothing on the device that reveals a key or can be decrypted elsewhere", async () => {
  await Vault.insert("key", first.key);
  await expect(Vault.insert("key", (await Vault.get("key"))!)).rejects.toThrow();
  const database = await deviceDatabase();
  const records = await database.getAll("keys");
  const secret = records.find((record) => "secret" in record)!;
  expect(secret).toMatchObject({ secret: { extractable: false } });
  const remembered = records.find((record) => "encryptedData" in record)!;
  // Another account on the same device
  const id = await Vault.key("key", SECOND);
  await database.put("keys", { ...remembered, id });
  openAccount(SECOND);
  vi.spyOn(console, "error").mockImplementation(() => {});
  expect(await Vault.select("key")).toBeNull();
});

it("changes keys even if the device can't store any", async () => {
  vi.spyOn(Vault, "insert").mockRejectedValue(new Error("The disk is full."));
  vi.spyOn(Vault, "select").mockRejectedValue(new Error("The disk is full."));
  vi.spyOn(console, "error").mockImplementation(() => {});
  const change = { key: second.key, key_check: second.keyCheck, key_check_old: first.keyCheck, ete_index: 2 };
  await applyKeyChange(change, { remember: true });
  expect(await accountCipher.missingKeys(state)).toEqual([]);
});

it("never encrypts with the wrong key while keys change", async () => {
  const values: Plain[] = ["Tea", "Coffee"];
  const change = { key: second.key, key_check: second.keyCheck, key_check_old: first.keyCheck, ete_index: 2 };
  const seals = [accountCipher.seal(values)];
  const changing = applyKeyChange(change, { remember: false });
  let isChanging = true;
  void changing.then(() => {
    isChanging = false;
  });
  while (isChanging) {
    seals.push(accountCipher.seal(values));
    await new Promise((resolve) => setTimeout(resolve));
  }
  const generations = new Set<number>();
  for (const { ete_index, values: sealed } of await Promise.all([...seals, accountCipher.seal(values)])) {
    generations.add(ete_index);
    const { key } = ete_index === 1 ? first : second;
    expect(await Promise.all(sealed.map((value) => decryptValue(key, value)))).toEqual(values);
    expect(await accountCipher.open(sealed, ete_index)).toEqual(values);
  }
  expect(generations).toContain(2);

  await Vault.unset("key");
  await expect(accountCipher.seal(values)).rejects.toThrow();
  expect(AppState.bookmarks.ete_index).toBe(2);
});

it("allows leaving an account that is being converted once the user is signed out", async () => {
  const mayLeave = () => window.dispatchEvent(new Event("dovenix-before-route-change", { cancelable: true }));
  blockRouteChangesWhileEncrypting();
  expect(mayLeave()).toBe(false);
  await storeUnsaved();
  expect(mayLeave()).toBe(true);
});
