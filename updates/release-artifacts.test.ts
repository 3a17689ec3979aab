import { appendFileSync, mkdtempSync, rmSync, symlinkSync, writeFileSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { expect, onTestFinished, test } from "vitest";
import { describeArtifact } from "./release-artifacts.ts";

function folder(): string {
  const path = mkdtempSync(join(tmpdir(), "dovenix-release-"));
  onTestFinished(() => rmSync(path, { recursive: true }));
  return path;
}

test("returns the size and the checksums of a file", async () => {
  const file = join(folder(), "a.zip");
  writeFileSync(file, "abc");
  expect(await describeArtifact(file)).toEqual({
    name: "a.zip",
    size: 3,
    sha256: "ba7816bf8f01cfea414140de5dae2223b00361a396177a9cb410ff61f20015ad",
    sha512:
      "ddaf35a193617abacc417349ae20413112e6fa4e89a97ea20a9eeee64b55d39a2192992a274fc1a836ba3c23a3feebbd454d4423643ce80e2a9ac94fa54ca49f",
  });
});

test("rejects empty files, folders and symbolic links", async () => {
  const parent = folder();
  const [file, empty, link] = [join(parent, "file"), join(parent, "empty"), join(parent, "link")];
  writeFileSync(file, "abc");
  writeFileSync(empty, "");
  // Windows requires special rights for all other types of links.
  symlinkSync(file, link, "junction");
  for (const path of [parent, empty, link]) {
    await expect(describeArtifact(path)).rejects.toThrow(`Release artifact must be a nonempty regular file: ${path}`);
  }
});

test("rejects a file that grows while it is being read", async () => {
  const file = join(folder(), "growing");
  writeFileSync(file, Buffer.alloc(8 * 1024 * 1024));
  const description = describeArtifact(file);
  const timer = setInterval(() => appendFileSync(file, "more"), 0);
  onTestFinished(() => clearInterval(timer));
  await expect(description).rejects.toThrow(`Release artifact changed while being hashed: ${file}`);
});
