import { describe, expect, it } from "vitest";
import {
  getRuntimeConfig,
  HOSTED_WEB_APP_BASE_URLS,
  isHostedWebAppUrl,
  normalizeMacIdentityQualifier,
  normalizeMacTargets,
} from "./build-config.ts";

describe("runtime configuration", () => {
  it('is "production" and "direct" on macOS without environment variables and metadata', () => {
    const config = getRuntimeConfig({ env: {}, platform: "darwin", arch: "arm64" });
    expect(config).toMatchObject({
      channel: "production",
      distribution: "direct",
      updateMode: "direct",
      protocol: "dovenix",
      updateManifestUrl: `${config.updateFeedUrl}/mac-update.json`,
      downloadUrl: `${config.serverAddress}/mac/download`,
      stableInstallerUrl: `${config.updateFeedUrl}/Dovenix.dmg`,
      updateArtifactName: "Dovenix-mac-update.zip",
    });
  });

  it("includes the processor in the names of Windows files", () => {
    const config = getRuntimeConfig({ env: {}, platform: "win32", arch: "arm64" });
    expect(config.stableInstallerUrl).toMatch(/\/DovenixSetup-arm64\.exe$/);
    expect(config.downloadUrl).toMatch(/\/windows\/download\?arch=arm64$/);
    expect(config.updateManifestUrl).toMatch(/\/win-update\.json$/);
  });

  it("leaves updates of store builds to the store", () => {
    const config = getRuntimeConfig({ metadata: { distribution: "mas" }, env: {}, platform: "darwin" });
    expect(config).toMatchObject({
      updateMode: "store",
      updateFeedUrl: "",
      updateManifestUrl: "",
      downloadUrl: "",
      stableInstallerUrl: "",
    });
    expect(config.appId).toMatch(/\.mas$/);
  });

  it('replaces unknown names with "production" and "direct", and ignores empty values', () => {
    const env = { DOVENIX_DESKTOP_CHANNEL: "", DOVENIX_DESKTOP_DISTRIBUTION: "store" };
    expect(getRuntimeConfig({ env, metadata: { channel: "development" } })).toMatchObject({
      channel: "development",
      distribution: "direct",
    });
    expect(getRuntimeConfig({ env: { DOVENIX_DESKTOP_CHANNEL: "staging" } }).channel).toBe("production");
  });

  it("only lets development builds choose their account server", () => {
    const env = { DOVENIX_SERVER_ADDRESS: "http://127.0.0.1:9" };
    expect(getRuntimeConfig({ env: { ...env, DOVENIX_DESKTOP_CHANNEL: "development" } }).serverAddress).toBe(
      "http://127.0.0.1:9",
    );
    expect(getRuntimeConfig({ env }).serverAddress).toMatch(/^https:/);
  });

  it("uses the account server for which the package was built, also for installers", () => {
    const metadata = { serverAddress: "https://dovenix.test" };
    for (const channel of ["production", "development"]) {
      const config = getRuntimeConfig({ env: {}, metadata: { ...metadata, channel }, platform: "darwin" });
      expect(config).toMatchObject({ ...metadata, downloadUrl: "https://dovenix.test/mac/download" });
    }
  });

  it("only accepts https for the update feed, or this machine in development builds", () => {
    const feed = (address: string, channel: string) =>
      getRuntimeConfig({ env: { DOVENIX_DESKTOP_UPDATE_FEED_URL: address, DOVENIX_DESKTOP_CHANNEL: channel } })
        .updateFeedUrl;
    expect(feed("https://feed.example/", "production")).toBe("https://feed.example/");
    expect(feed("http://127.0.0.1:8/", "development")).toBe("http://127.0.0.1:8/");
    for (const refused of [
      feed("http://127.0.0.1:8/", "production"),
      feed("http://feed.example/", "development"),
      feed("file:///tmp/feed", "development"),
    ]) {
      expect(refused).toMatch(/^https:\/\/download/);
    }
  });
});

it("reads macOS targets and identities", () => {
  expect(normalizeMacTargets(" dmg , , zip ")).toEqual(["dmg", "zip"]);
  expect([",", "", undefined].map(normalizeMacTargets)).toEqual([undefined, undefined, undefined]);
  expect(normalizeMacIdentityQualifier("Developer ID Application:  Maker (AB12)")).toBe("Maker (AB12)");
  expect(normalizeMacIdentityQualifier("Apple Distribution: ")).toBeUndefined();
});

it("recognizes the hosted web version by its host, only with web schemes", () => {
  for (const address of HOSTED_WEB_APP_BASE_URLS) {
    expect(isHostedWebAppUrl(`${address}/accounts?x=1`)).toBe(true);
    expect(isHostedWebAppUrl(address.replace("https:", "ftp:"))).toBe(false);
  }
  for (const other of [getRuntimeConfig({ env: {} }).serverAddress, "dovenix-desktop://app/", "no address"]) {
    expect(isHostedWebAppUrl(other)).toBe(false);
  }
});
