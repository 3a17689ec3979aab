import { mkdirSync, mkdtempSync, rmSync, utimesSync, writeFileSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { expect, onTestFinished, test, vi } from "vitest";
import { findElectron } from "./electron.ts";

test("explains a failed download at every start, and tries again after a day", () => {
  const root = mkdtempSync(join(tmpdir(), "dovenix-electron-"));
  onTestFinished(() => rmSync(root, { recursive: true }));
  const log = vi.spyOn(console, "log").mockImplementation(() => {});
  const folder = join(root, "node_modules/electron");
  mkdirSync(join(folder, "dist"), { recursive: true });
  const install = (script: string) => writeFileSync(join(folder, "install.js"), script);
  /** Returns the path that was found and the output. */
  const start = () => {
    log.mockClear();
    return [findElectron(root), ...log.mock.calls.flat()];
  };
  const downloads = expect.stringContaining("Downloading");
  const explains = expect.stringMatching(/\(Error: no way\).*npx install-electron/);

  install('throw new Error("no way");');
  expect(start()).toEqual(["", downloads, explains]);
  install(`
    const { writeFileSync } = require("node:fs");
    writeFileSync(__dirname + "/dist/program", "");
    writeFileSync(__dirname + "/path.txt", "program");`);
  expect(start()).toEqual(["", explains]);
  utimesSync(join(root, "build/electron-refused"), 1, 1);
  expect(start()).toEqual([join(folder, "dist/program"), downloads]);
  expect(start()).toEqual([join(folder, "dist/program")]);
});
