/** Digests of secrets: the server stores nothing else of them. */
import { createHash, timingSafeEqual } from "node:crypto";

export function digestOf(secret: string): string {
  return createHash("sha256").update(secret).digest("hex");
}

/** Whether a secret has this digest, found out in a time that tells nothing about it. */
export function hasDigest(secret: string, digest: string): boolean {
  const found = Buffer.from(digestOf(secret));
  const expected = Buffer.from(digest);
  return found.length === expected.length && timingSafeEqual(found, expected);
}
