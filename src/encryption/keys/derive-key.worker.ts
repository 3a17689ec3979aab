/** Derives keys in a worker, because a million iterations would block the page for a quarter of a second. */
import { derivedKey, type KeyDerivation } from "./key-derivation.ts";

addEventListener("message", async ({ data }: MessageEvent<KeyDerivation>) => postMessage(await derivedKey(data)));
