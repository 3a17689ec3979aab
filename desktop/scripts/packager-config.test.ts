import { mkdirSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { expect, onTestFinished, test } from "vitest";
import { getPackagerConfig } from "./packager-config.ts";
import { verifyUpdaterConfig } from "./updater-config.ts";

test("doesn't include the addresses of installers in a Windows release", () => {
  const env = { DOVENIX_DESKTOP_WIN_PUBLISHER: "Example Ltd", DOVENIX_SERVER_ADDRESS: "https://dovenix.test" };
  const config = getPackagerConfig({ platform: "win32", env });
  expect(config).toMatchObject({
    appId: "example.dovenix.desktop",
    directories: { output: "desktop-release" },
    publish: [{ provider: "generic", channel: "latest" }],
    win: { forceCodeSigning: true, signtoolOptions: { publisherName: "Example Ltd" } },
  });
  expect(config.extraMetadata.dovenixDesktop).toMatchObject({
    channel: "production",
    updateMode: "direct",
    serverAddress: "https://dovenix.test",
  });
  expect(config.extraMetadata.dovenixDesktop).not.toHaveProperty("downloadUrl");
  expect(config.extraMetadata.dovenixDesktop).not.toHaveProperty("stableInstallerUrl");
});

test("creates the configuration for a store release in the development channel", () => {
  const env = {
    DOVENIX_DESKTOP_MAS_SIGN_IDENTITY: "Apple Distribution: Example Ltd",
    DOVENIX_DESKTOP_MAS_TEAM_ID: "EXAMPLE123",
    DOVENIX_DESKTOP_MAC_TARGETS: " mas-dev ",
  };
  const config = getPackagerConfig({ channel: "development", distribution: "mas", platform: "darwin", env });
  expect(config).toMatchObject({
    appId: "example.dovenix.desktop.dev.mas",
    productName: "Dovenix Dev MAS",
    publish: null,
    mac: { target: [{ target: "mas-dev" }], identity: "Example Ltd", hardenedRuntime: false },
    masDev: { type: "development", entitlements: "desktop/entitlements.mas.plist" },
  });
  expect(config.mac?.extendInfo).toEqual({ ElectronTeamID: "EXAMPLE123" });
  expect(config.extraMetadata.dovenixDesktop).toMatchObject({ updateMode: "store", updateFeedUrl: "" });
});

test("specifies the version and checksum of what the packager downloads", () => {
  const { version } = JSON.parse(readFileSync("node_modules/electron/package.json", "utf8"));
  const config = getPackagerConfig({ env: {} });
  expect(config.electronVersion).toBe(version);
  expect(config.electronDownload).toEqual({
    checksums: expect.objectContaining({ [`electron-v${version}-win32-x64.zip`]: expect.stringMatching(/^\w{64}$/) }),
  });
});

test.each([
  ["its own update feed", {}, true],
  ["the update feed of another channel", { url: "https://files.test/dev" }, false],
  ["a cache folder outside of the system's", { updaterCacheDirName: "../dovenix" }, false],
  ["another update provider", { provider: "custom" }, false],
])("checks a packaged application with %s", (_what, change, isValid) => {
  const application = mkdtempSync(join(tmpdir(), "dovenix-app-"));
  onTestFinished(() => rmSync(application, { recursive: true }));
  const config = { provider: "generic", url: "https://files.test", channel: "latest", updaterCacheDirName: "dovenix" };
  mkdirSync(join(application, "Contents/Resources"), { recursive: true });
  // JSON is also valid YAML.
  writeFileSync(join(application, "Contents/Resources/app-update.yml"), JSON.stringify({ ...config, ...change }));
  const verify = () => verifyUpdaterConfig(application, "https://files.test");
  if (isValid) expect(verify()).toEqual(config);
  else expect(verify).toThrow("Invalid desktop updater configuration: ");
});
