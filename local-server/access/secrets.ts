/** Digests of secrets. The server never stores the secrets themselves. */
import { createHash, timingSafeEqual } from "node:crypto";

export function digestOf(secret: string): string {
  return createHash("sha256").update(secret).digest("hex");
}

/** Compares a secret with a digest in constant time. */
export function matchesDigest(secret: string, digest: string): boolean {
  const found = Buffer.from(digestOf(secret));
  const expected = Buffer.from(digest);
  return found.length === expected.length && timingSafeEqual(found, expected);
}
