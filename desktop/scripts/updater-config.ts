/**
 * The file "app-update.yml" inside a packaged macOS application, without which its update engine can't start. The
 * packager calls `afterPack`; `npm run updater-config <application> [channel]` checks an application that exists.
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
  /** A folder in the system's folder of caches. */
  updaterCacheDirName: string;
}

function configFile(appPath: string): string {
  return join(appPath, "Contents", "Resources", "app-update.yml");
}

/** Answers the application's configuration, and fails unless it updates from the expected feed. */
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
 * Writes the file for macOS applications that update themselves. The packager leaves it out of folder targets, and ours
 * is signed and notarised as a folder before it is wrapped into the disk image and the archive.
 */
export async function afterPack(context: AfterPackContext): Promise<void> {
  const { packager, appOutDir, arch, electronPlatformName } = context;
  const metadata = packager.config.extraMetadata?.dovenixDesktop;
  if (electronPlatformName !== "darwin" || metadata?.updateMode !== "direct") return;
  // What the packager uses for its own targets; it has no public name for it.
  const { getAppUpdatePublishConfiguration } = await import("app-builder-lib/out/publish/PublishManager.js");
  const config = await getAppUpdatePublishConfiguration(packager, null, arch, true);
  if (!config) throw new Error("Direct desktop builds require updater configuration.");
  const appPath = join(appOutDir, `${packager.appInfo.productFilename}.app`);
  writeFileSync(configFile(appPath), dump(config));
  verifyUpdaterConfig(appPath, metadata.updateFeedUrl);
}

export async function main([appPath = "", channel]: string[]): Promise<void> {
  try {
    verifyUpdaterConfig(appPath, getPlatformConfig("darwin", channel, "direct").updateFeedUrl);
  } catch (error) {
    throw new Error(`Desktop updater verification failed: ${error instanceof Error ? error.message : error}`);
  }
  console.log(`${appPath} updates from the channel's feed.`);
}
