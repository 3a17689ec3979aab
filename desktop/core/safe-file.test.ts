import { mkdtempSync, readFileSync, rmSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { expect, it, onTestFinished, vi } from "vitest";
import { lockFiles } from "../../tests/locked-files.ts";
import { replaceFile } from "./safe-file.ts";

vi.mock("node:fs", async (importOriginal) =>
  (await import("../../tests/locked-files.ts")).withLockedFiles(importOriginal),
);

it("waits if another program is reading the file, as on Windows", () => {
  const folder = mkdtempSync(join(tmpdir(), "dovenix-"));
  onTestFinished(() => rmSync(folder, { recursive: true, force: true }));
  const file = join(folder, "settings.json");
  replaceFile(file, "old");
  lockFiles(100);
  replaceFile(file, "new");
  expect(readFileSync(file, "utf8")).toBe("new");
});
