import { mkdtempSync, readFileSync, rmSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { expect, it, onTestFinished, vi } from "vitest";
import { replaceFile } from "./safe-file.ts";

/** Until then, another program reads the file. */
let heldUntil = 0;

vi.mock("node:fs", async (importOriginal) => {
  const fs = await importOriginal<typeof import("node:fs")>();
  const renameSync = (from: string, to: string) => {
    if (performance.now() < heldUntil) throw Object.assign(new Error("operation not permitted"), { code: "EPERM" });
    fs.renameSync(from, to);
  };
  return { ...fs, renameSync };
});

it("waits for a moment where another program reads the file, as on Windows", () => {
  const folder = mkdtempSync(join(tmpdir(), "dovenix-"));
  onTestFinished(() => rmSync(folder, { recursive: true, force: true }));
  const file = join(folder, "settings.json");
  replaceFile(file, "old");
  heldUntil = performance.now() + 100;
  replaceFile(file, "new");
  expect(readFileSync(file, "utf8")).toBe("new");
});
