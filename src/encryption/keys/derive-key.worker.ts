/** Derives keys beside the page: a million rounds would keep it from answering for a quarter of a second. */
import { derivedKey, type KeyDerivation } from "./key-derivation.ts";

addEventListener("message", async ({ data }: MessageEvent<KeyDerivation>) => postMessage(await derivedKey(data)));
