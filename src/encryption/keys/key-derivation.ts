/** Derives a key from a text, in the page or in a worker. */

export const KEY_DERIVATION_ITERATIONS = 1_000_000;

export interface KeyDerivation {
  text: string;
  salt: Uint8Array<ArrayBuffer>;
  type: AesDerivedKeyParams;
  extractable: boolean;
  usages: KeyUsage[];
}

/** Derives a key in the current thread. */
export async function derivedKey({ extractable, salt, text, type, usages }: KeyDerivation): Promise<CryptoKey> {
  const bytes = new TextEncoder().encode(text);
  const material = await crypto.subtle.importKey("raw", bytes, "PBKDF2", false, ["deriveKey"]);
  const algorithm = { name: "PBKDF2", hash: "SHA-256", salt, iterations: KEY_DERIVATION_ITERATIONS };
  return crypto.subtle.deriveKey(algorithm, material, type, extractable, usages);
}

/** Derives a key in a worker, or in the page if no worker can be started. */
export async function deriveInWorker(derivation: KeyDerivation): Promise<CryptoKey> {
  let worker: Worker | undefined;
  try {
    worker = new Worker(new URL("./derive-key.worker.ts", import.meta.url), { type: "module" });
    const answer = Promise.withResolvers<CryptoKey>();
    worker.addEventListener("message", ({ data }) => answer.resolve(data));
    worker.addEventListener("error", answer.reject);
    worker.postMessage(derivation);
    return await answer.promise;
  } catch {
    return derivedKey(derivation);
  } finally {
    worker?.terminate();
  }
}
