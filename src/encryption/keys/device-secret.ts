/**
 * The secret of this device. It protects stored keys, and unsaved text of accounts whose key may have changed since.
 * The desktop application keeps it in its secure storage; a browser as a key that can't be exported.
 */
import { deviceDatabase } from "./device-database.ts";
import { randomBytes } from "./end-to-end-crypto.ts";

const NAME = "dovenix_device_secret";
const ALGORITHM: HmacKeyGenParams = { name: "HMAC", hash: "SHA-256" };

let secret: Promise<CryptoKey> | undefined;

/**
 * Derives the key for a purpose, which is always the same on this device. The secret can't be guessed, so slow
 * iterations aren't needed; they would delay every start of the application.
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

/** Only one window at a time, because two new secrets would make each other's keys unreadable. */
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
