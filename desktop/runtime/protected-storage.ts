/**
 * Encryption with a key to which the application has no access. Electron stores its key in the system's key ring. Here
 * it is random and stored in a file that only the user can read, so that secrets are kept after the process has ended.
 */
import { createCipheriv, createDecipheriv, randomBytes } from "node:crypto";
import { mkdirSync, readFileSync, writeFileSync } from "node:fs";
import { dirname, join } from "node:path";
import { app } from "./application.ts";

/** Marks our ciphertext, so that other data is rejected instead of returning garbage */
const PREFIX = Buffer.from("dx1");
const KEY_LENGTH = 32;
const IV_LENGTH = 12;
const TAG_LENGTH = 16;

let available = true;
let key: Buffer | undefined;

/** Simulates a system without protected storage, such as a machine without a key ring. */
export function setProtectedStorage(isAvailable: boolean): void {
  available = isAvailable;
}

function loadKey(): Buffer {
  if (!available || !app.isReady()) throw new Error("Encryption is not available.");
  if (key) return key;
  const file = join(app.getPath("userData"), "protected-storage.key");
  mkdirSync(dirname(file), { recursive: true });
  try {
    writeFileSync(file, randomBytes(KEY_LENGTH), { flag: "wx", mode: 0o600 });
  } catch (error) {
    if ((error as NodeJS.ErrnoException).code !== "EEXIST") throw error;
  }
  key = readFileSync(file);
  if (key.length !== KEY_LENGTH) throw new Error(`The key of the protected storage (${file}) is damaged.`);
  return key;
}

export const safeStorage = {
  isEncryptionAvailable: (): boolean => available && app.isReady(),
  getSelectedStorageBackend: (): string => (available ? "gnome_libsecret" : "basic_text"),
  encryptString(text: string): Buffer {
    const iv = randomBytes(IV_LENGTH);
    const cipher = createCipheriv("aes-256-gcm", loadKey(), iv);
    const body = Buffer.concat([cipher.update(text, "utf8"), cipher.final()]);
    return Buffer.concat([PREFIX, iv, cipher.getAuthTag(), body]);
  },
  decryptString(encrypted: Buffer): string {
    const content = Buffer.from(encrypted);
    const start = PREFIX.length + IV_LENGTH + TAG_LENGTH;
    if (content.length < start || !content.subarray(0, PREFIX.length).equals(PREFIX)) {
      throw new Error("Error while decrypting the ciphertext provided to safeStorage.decryptString.");
    }
    const decipher = createDecipheriv(
      "aes-256-gcm",
      loadKey(),
      content.subarray(PREFIX.length, PREFIX.length + IV_LENGTH),
    );
    decipher.setAuthTag(content.subarray(PREFIX.length + IV_LENGTH, start));
    return Buffer.concat([decipher.update(content.subarray(start)), decipher.final()]).toString("utf8");
  },
};
