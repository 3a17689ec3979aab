/**
 * The file "app-update.yml" in a packaged macOS application, which its update engine requires. The packager calls
 * `afterPack`. `npm run updater-config <application> [channel]` checks an existing application.
 */
import { readFileSync, writeFileSync } from "node:fs";
import { basename, join } from "node:path";
import type { AfterPackContext } from "electron-builder";
import { dump, load } from "js-yaml";
import { getPlatformConfig } from "../build-config.ts";

export interface UpdaterConfig {
  provider: "generic";
  url: string;
  channel: "latest";
  /** The name of a folder in the system's cache folder */
  updaterCacheDirName: string;
}

function configFile(appPath: string): string {
  return join(appPath, "Contents", "Resources", "app-update.yml");
}

/** Returns the application's configuration. Throws unless it uses the expected feed. */
export function verifyUpdaterConfig(appPath: string, expectedFeedUrl: string): UpdaterConfig {
  const file = configFile(appPath);
  const config = load(readFileSync(file, "utf8")) as UpdaterConfig | null | undefined;
  const folder = config?.updaterCacheDirName;
  if (
    config?.provider !== "generic" ||
    config.url !== expectedFeedUrl ||
    config.channel !== "latest" ||
    typeof folder !== "string" ||
    folder === "" ||
    folder !== basename(folder)
  ) {
    throw new Error(`Invalid desktop updater configuration: ${file}`);
  }
  return config;
}

/**
 * Writes the file for macOS applications that update themselves. The packager doesn't write it for folder targets, but
 * our application is signed and notarized as a folder before the disk image and the archive are created.
 */
export async function afterPack(context: AfterPackContext): Promise<void> {
  const { packager, appOutDir, arch, electronPlatformName } = context;
  const metadata = packager.config.extraMetadata?.dovenixDesktop;
  if (electronPlatformName !== "darwin" || metadata?.updateMode !== "direct") return;
  // The packager uses this for its own targets, but doesn't export it.
  const { getAppUpdatePublishConfiguration } = await import("app-builder-lib/out/publish/PublishManager.js");
  const config = await getAppUpdatePublishConfiguration(packager, null, arch, true);
  if (!config) throw new Error("Direct desktop builds require updater configuration.");
  const appPath = join(appOutDir, `${packager.appInfo.productFilename}.app`);
  writeFileSync(configFile(appPath), dump(config));
  verifyUpdaterConfig(appPath, metadata.updateFeedUrl);
}

export async function main([appPath, channel]: string[]): Promise<void> {
  if (!appPath) throw new Error("Name the application to check: npm run updater-config <application> [channel]");
  try {
    verifyUpdaterConfig(appPath, getPlatformConfig("darwin", channel, "direct").updateFeedUrl);
  } catch (error) {
    throw new Error(`Desktop updater verification failed: ${error instanceof Error ? error.message : error}`);
  }
  console.log(`${appPath} receives updates from the channel's feed.`);
}
