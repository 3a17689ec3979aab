/**
 * What only this device knows. It protects remembered keys, and words that wait on the device for an account whose key may have
 * changed by then. The desktop application keeps it in its protected store; a browser as a key object that can't be exported.
 */
import { deviceDatabase } from "./device-database.ts";
import { randomBytes } from "./end-to-end-crypto.ts";

const NAME = "dovenix_device_secret";
const ALGORITHM: HmacKeyGenParams = { name: "HMAC", hash: "SHA-256" };

let secret: Promise<CryptoKey> | undefined;

/**
 * A key for one purpose, the same each time on this device. Nobody can guess the secret behind it, so it needs no rounds that make
 * guessing slow: each start of the application would wait for them.
 */
export async function deviceKey(purpose: string, kind: "AES-GCM" | "AES-KW" = "AES-GCM"): Promise<CryptoKey> {
  secret ??= navigator.locks.request(NAME, readSecret).catch((error) => {
    secret = undefined;
    throw error;
  });
  const digest = await crypto.subtle.sign(ALGORITHM, await secret, new TextEncoder().encode(purpose));
  const usages: KeyUsage[] = kind === "AES-KW" ? ["wrapKey", "unwrapKey"] : ["encrypt", "decrypt"];
  return crypto.subtle.importKey("raw", digest, kind, false, usages);
}

/** One window at a time: two that made a secret each would lose each other's keys. */
async function readSecret(): Promise<CryptoKey> {
  const { dovenixDesktop } = globalThis;
  if (typeof dovenixDesktop?.getProtectedValue === "function") {
    let text = await dovenixDesktop.getProtectedValue(NAME);
    if (!text) {
      text = randomBytes(32).toBase64();
      await dovenixDesktop.setProtectedValue(NAME, text);
    }
    return crypto.subtle.importKey("raw", Uint8Array.fromBase64(text), ALGORITHM, false, ["sign"]);
  }
  const database = await deviceDatabase();
  const stored = await database.get("keys", NAME);
  if (stored && "secret" in stored) return stored.secret;
  const made = await crypto.subtle.generateKey(ALGORITHM, false, ["sign"]);
  await database.put("keys", { id: NAME, secret: made });
  return made;
}
