import { createHash } from "node:crypto";
import { existsSync, mkdtempSync, readFileSync, rmSync, truncateSync, utimesSync, writeFileSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { beforeEach, expect, onTestFinished, test, vi } from "vitest";
import { main } from "./write-update-manifest.ts";

const hash = (content: string, encoding: "hex" | "base64") => createHash("sha512").update(content).digest(encoding);

let folder = "";
const write = (name: string, content: string) => writeFileSync(join(folder, name), content);
const readManifest = (name: string) => readFileSync(join(folder, name), "utf8");

beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), "dovenix-release-"));
  vi.spyOn(console, "log").mockImplementation(() => {});
  vi.stubEnv("DOVENIX_SERVER_ADDRESS", "https://dovenix.test/");
  onTestFinished(() => {
    rmSync(folder, { recursive: true });
    vi.restoreAllMocks();
    vi.unstubAllEnvs();
  });
});

/** Writes the packaged files of version 1.2.3 and a matching feed. */
function packWindows(): void {
  const installers = ["x64", "arm64"].map((arch) => ({
    name: `Dovenix Setup 1.2.3-${arch}.exe`,
    content: `for ${arch}`,
  }));
  for (const { name, content } of installers) write(name, content);
  write("Dovenix-1.2.3-arm64-win.zip", "archive");
  const files = installers.map(
    ({ name, content }) => `  - url: ${name}\n    sha512: ${hash(content, "base64")}\n    size: ${content.length}\n`,
  );
  write("latest.yml", `version: 1.2.3\nfiles:\n${files.join("")}`);
}

const writeWindows = () =>
  main(["--platform", "win", "--release-dir", folder, "--version", "1.2.3", "--base-url", "https://files.test/dir/"]);
const writeMac = (...more: string[]) =>
  main(["--platform", "mac", "--release-dir", folder, "--version", "1.2.3", ...more, "--base-url"]);

test("describes both installers and the archive in the Windows manifest", async () => {
  packWindows();
  await writeWindows();
  const manifest = JSON.parse(readManifest("win-update.json"));
  expect(Object.keys(manifest)).toEqual([
    ...["platform", "latestVersion", "version", "installers", "downloadUrl", "installerUrl"],
    ...["updateZipUrl", "updateZipSha512", "updateZipSize", "updateZipArtifactUrl"],
  ]);
  expect(manifest.installers.x64).toEqual({
    downloadUrl: "https://dovenix.test/windows/download?arch=x64",
    installerUrl: "https://files.test/dir/DovenixSetup-x64.exe",
    artifactUrl: "https://files.test/dir/Dovenix%20Setup%201.2.3-x64.exe",
    sha512: hash("for x64", "hex"),
    size: 7,
  });
  expect(manifest).toMatchObject({
    platform: "windows",
    downloadUrl: manifest.installers.arm64.downloadUrl,
    updateZipUrl: "https://files.test/dir/Dovenix-win-update.zip",
    updateZipSha512: hash("archive", "hex"),
    updateZipArtifactUrl: "https://files.test/dir/Dovenix-1.2.3-arm64-win.zip",
  });
});

const ARM_INSTALLER = "Dovenix Setup 1.2.3-arm64.exe";

test.each([
  ["one changed byte", () => write(ARM_INSTALLER, "For arm64"), "Windows arm64 installer does not match latest.yml."],
  [
    "a missing installer",
    () => rmSync(join(folder, ARM_INSTALLER)),
    `Missing Windows arm64 installer or updater entry: ${ARM_INSTALLER}`,
  ],
  [
    "an installer over the size limit",
    () => truncateSync(join(folder, ARM_INSTALLER), 300 * 1024 * 1024 + 1),
    "Windows arm64 installer exceeds the 300 MiB upload limit.",
  ],
  [
    "a missing archive",
    () => rmSync(join(folder, "Dovenix-1.2.3-arm64-win.zip")),
    "Missing Windows legacy ARM64 ZIP: ",
  ],
  [
    "a third file in the update feed",
    () => write("latest.yml", `${readManifest("latest.yml")}  - url: third.exe\n`),
    "Windows latest.yml must describe this version and exactly two installers.",
  ],
  [
    "an update feed for another version",
    () => write("latest.yml", readManifest("latest.yml").replace("version: 1.2.3", "version: 1.2.4")),
    "Windows latest.yml must describe this version and exactly two installers.",
  ],
])("stops before writing anything because of %s", async (_fault, damage, message) => {
  packWindows();
  damage();
  await expect(writeWindows()).rejects.toThrow(message);
  expect(existsSync(join(folder, "win-update.json"))).toBe(false);
});

test("describes the archive of this version in the macOS manifest, with or without a disk image", async () => {
  packWindows();
  write("Dovenix-1.2.2-universal-mac.zip", "old");
  await expect(writeMac()).rejects.toThrow("Desktop update zip not found.");
  write("Dovenix-1.2.3-universal-mac.zip", "new");
  utimesSync(join(folder, "Dovenix-1.2.3-universal-mac.zip"), 1, 1);
  await writeMac();
  expect(readManifest("mac-update.json")).toMatch(/^\{\n {2}"platform": "mac",\n[\s\S]*\n\}\n$/);
  expect(JSON.parse(readManifest("mac-update.json"))).toMatchObject({
    installerUrl: "",
    updateZipUrl: expect.stringMatching(/^https:.*\/Dovenix-mac-update\.zip$/),
    updateZipSha512: hash("new", "hex"),
    updateZipSize: 3,
  });
  write("Dovenix.dmg", "image");
  await writeMac("--channel", "development", "--zip", join(folder, "Dovenix-1.2.2-universal-mac.zip"));
  expect(JSON.parse(readManifest("mac-update-dev.json"))).toMatchObject({
    installerUrl: expect.stringMatching(/\/Dovenix\.dmg$/),
    updateZipSha512: hash("old", "hex"),
  });
});
