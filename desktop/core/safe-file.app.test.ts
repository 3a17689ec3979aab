import { spawn } from "node:child_process";
import { once } from "node:events";
import { mkdtempSync, readFileSync, rmSync, writeFileSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { transformWithOxc } from "vite";
import { expect, it, onTestFinished } from "vitest";

const WRITER = `
  const padding = "x".repeat(300_000);
  for (let number = 0; ; number++) {
    replaceFile(process.argv[2], JSON.stringify({ number, padding }));
    if (number === 0) console.log("writing");
  }`;

it("leaves a complete file if the process is killed while writing", async () => {
  const folder = mkdtempSync(join(tmpdir(), "dovenix-"));
  onTestFinished(() => rmSync(folder, { recursive: true, force: true }));
  const file = join(folder, "deep", "settings.json");
  const source = join(import.meta.dirname, "safe-file.ts");
  const script = join(folder, "writer.mjs");
  writeFileSync(script, (await transformWithOxc(readFileSync(source, "utf8"), source)).code + WRITER);
  for (let run = 0; run < 6; run++) {
    const writer = spawn(process.execPath, [script, file], { stdio: ["ignore", "pipe", "inherit"] });
    await once(writer.stdout, "data");
    await new Promise((resolve) => setTimeout(resolve, 11 * run));
    writer.kill("SIGKILL");
    await once(writer, "exit");
    const { number, padding } = JSON.parse(readFileSync(file, "utf8"));
    expect(padding).toHaveLength(300_000);
    expect(number).toBeGreaterThanOrEqual(0);
  }
});
