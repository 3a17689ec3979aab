/** Returns the size and the checksums of release files, for the manifests that the release scripts write. */
import { createHash } from "node:crypto";
import { constants } from "node:fs";
import { lstat, open } from "node:fs/promises";
import { basename } from "node:path";

export interface ReleaseArtifact {
  name: string;
  /** In bytes */
  size: number;
  /** In lowercase hexadecimal digits, like `sha512` */
  sha256: string;
  sha512: string;
}

const BLOCK_SIZE = 1024 * 1024;

/** Reads and hashes a release file. Rejects symbolic links, empty files, and files that change in the meantime. */
export async function describeArtifact(path: string): Promise<ReleaseArtifact> {
  const refusal = new Error(`Release artifact must be a nonempty regular file: ${path}`);
  if (!(await lstat(path)).isFile()) throw refusal;
  // Windows doesn't have this flag.
  const file = await open(path, constants.O_RDONLY | (constants.O_NOFOLLOW ?? 0));
  try {
    const before = await file.stat({ bigint: true });
    if (!before.isFile() || before.size === 0n) throw refusal;
    const sha256 = createHash("sha256");
    const sha512 = createHash("sha512");
    const block = Buffer.allocUnsafe(BLOCK_SIZE);
    for (;;) {
      const { bytesRead } = await file.read(block, 0, BLOCK_SIZE);
      if (bytesRead === 0) break;
      const bytes = block.subarray(0, bytesRead);
      sha256.update(bytes);
      sha512.update(bytes);
    }
    const after = await file.stat({ bigint: true });
    if (after.size !== before.size || after.mtimeNs !== before.mtimeNs || after.ctimeNs !== before.ctimeNs) {
      throw new Error(`Release artifact changed while being hashed: ${path}`);
    }
    return {
      name: basename(path),
      size: Number(after.size),
      sha256: sha256.digest("hex"),
      sha512: sha512.digest("hex"),
    };
  } finally {
    await file.close();
  }
}
