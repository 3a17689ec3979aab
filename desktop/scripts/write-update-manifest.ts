/**
 * `npm run write-update-manifest`: checks the packaged files of a release and writes the manifest that is published
 * with them. Windows installers are compared with the feed from which installed applications are updated.
 *
 * Options: --platform win|mac, --channel, --release-dir, --base-url, --output, --version; for macOS --zip and --dmg.
 */
import { existsSync, readdirSync, readFileSync, statSync, writeFileSync } from "node:fs";
import { basename, join } from "node:path";
import { load } from "js-yaml";
import { describeArtifact, type ReleaseArtifact } from "../../updates/index.ts";
import { getChannelConfig, getPlatformConfig } from "../build-config.ts";
import { hostPlatform, readOption } from "./command-options.ts";
import { requireServerAddress } from "./server-address.ts";

interface Release {
  channel: string;
  version: string;
  folder: string;
  /** The address of the folder in which the release is published, without a trailing slash */
  baseUrl: string;
  /** The account server, which also serves the installers */
  serverAddress: string;
}

/** The parts of the packager's "latest.yml" that are compared */
interface FeedFile {
  version?: unknown;
  files?: { url?: unknown; sha512?: unknown; size?: unknown }[];
}

const UPLOAD_LIMIT = 300 * 1024 * 1024;

async function describeInstaller(
  { channel, version, folder, baseUrl, serverAddress }: Release,
  arch: string,
  feed: FeedFile,
) {
  const name = `${getChannelConfig(channel).productName} Setup ${version}-${arch}.exe`;
  const path = join(folder, name);
  const entry = feed.files?.find((file) => file?.url === name);
  if (!entry || !existsSync(path)) throw new Error(`Missing Windows ${arch} installer or updater entry: ${name}`);
  if (statSync(path).size > UPLOAD_LIMIT) {
    throw new Error(`Windows ${arch} installer exceeds the 300 MiB upload limit.`);
  }
  console.log(`Verifying Windows ${arch} installer: ${name}`);
  const { sha512, size } = await describeArtifact(path);
  if (Buffer.from(String(entry.sha512), "base64").toString("hex") !== sha512 || entry.size !== size) {
    throw new Error(`Windows ${arch} installer does not match latest.yml.`);
  }
  return {
    downloadUrl: getPlatformConfig("win32", channel, "direct", arch, serverAddress).downloadUrl,
    installerUrl: `${baseUrl}/DovenixSetup-${arch}.exe`,
    artifactUrl: `${baseUrl}/${encodeURIComponent(name)}`,
    sha512,
    size,
  };
}

/** Describes the archive to which the feeds of earlier versions lead. */
async function describeLegacyArchive({ channel, version, folder }: Release): Promise<ReleaseArtifact> {
  const path = join(folder, `${getChannelConfig(channel).artifactPrefix}-${version}-arm64-win.zip`);
  if (!existsSync(path)) throw new Error(`Missing Windows legacy ARM64 ZIP: ${path}`);
  if (statSync(path).size > UPLOAD_LIMIT) {
    throw new Error("Windows legacy ARM64 ZIP exceeds the 300 MiB upload limit.");
  }
  console.log(`Verifying Windows legacy ARM64 ZIP: ${basename(path)}`);
  return describeArtifact(path);
}

async function windowsManifest(release: Release) {
  const { channel, version, folder, baseUrl } = release;
  const feedFile = join(folder, "latest.yml");
  if (!existsSync(feedFile)) {
    throw new Error(`${feedFile} not found. Package the application before writing the update manifest.`);
  }
  const feed = (load(readFileSync(feedFile, "utf8")) ?? {}) as FeedFile;
  if (feed.version !== version || !Array.isArray(feed.files) || feed.files.length !== 2) {
    throw new Error("Windows latest.yml must describe this version and exactly two installers.");
  }
  const x64 = await describeInstaller(release, "x64", feed);
  const arm64 = await describeInstaller(release, "arm64", feed);
  const archive = await describeLegacyArchive(release);
  return {
    platform: "windows",
    latestVersion: version,
    version,
    installers: { x64, arm64 },
    downloadUrl: arm64.downloadUrl,
    installerUrl: `${baseUrl}/DovenixSetup.exe`,
    updateZipUrl: `${baseUrl}/${getPlatformConfig("win32", channel, "direct").updateArtifactName}`,
    updateZipSha512: archive.sha512,
    updateZipSize: archive.size,
    updateZipArtifactUrl: `${baseUrl}/${encodeURIComponent(archive.name)}`,
  };
}

/** Returns the latest file with this ending. */
function newestFile(folder: string, ending: string): string | undefined {
  if (!existsSync(folder)) throw new Error(`Release directory not found: ${folder}`);
  const files = readdirSync(folder)
    .filter((name) => name.endsWith(ending))
    .map((name) => join(folder, name))
    .sort((a, b) => statSync(b).mtimeMs - statSync(a).mtimeMs);
  return files[0];
}

async function macManifest({ channel, version, folder, baseUrl, serverAddress }: Release, zip?: string, dmg?: string) {
  const archivePath = zip ?? newestFile(folder, `-${version}-universal-mac.zip`);
  const diskImage = dmg ?? newestFile(folder, ".dmg");
  if (!archivePath || !existsSync(archivePath)) {
    throw new Error("Desktop update zip not found. Build a desktop zip before writing the update manifest.");
  }
  if (diskImage && !existsSync(diskImage)) throw new Error(`Disk image not found: ${diskImage}`);
  const archive = await describeArtifact(archivePath);
  const { downloadUrl, updateArtifactName } = getPlatformConfig("darwin", channel, "direct", undefined, serverAddress);
  return {
    platform: "mac",
    latestVersion: version,
    version,
    downloadUrl: downloadUrl || `${baseUrl}/${diskImage ? basename(diskImage) : archive.name}`,
    installerUrl: diskImage ? `${baseUrl}/Dovenix.dmg` : "",
    updateZipUrl: `${baseUrl}/${updateArtifactName}`,
    updateZipSha512: archive.sha512,
    updateZipSize: archive.size,
  };
}

export async function main(args: string[]): Promise<void> {
  const isWindows = (readOption(args, "--platform") ?? hostPlatform()) === "win";
  const { channel, output, artifactBaseUrl } = getChannelConfig(readOption(args, "--channel"));
  const release: Release = {
    channel,
    version: readOption(args, "--version") ?? JSON.parse(readFileSync("package.json", "utf8")).version,
    folder: readOption(args, "--release-dir") ?? output,
    baseUrl: (readOption(args, "--base-url") ?? artifactBaseUrl).replace(/\/+$/, ""),
    serverAddress: requireServerAddress(channel),
  };
  const manifest = isWindows
    ? await windowsManifest(release)
    : await macManifest(release, readOption(args, "--zip"), readOption(args, "--dmg"));
  const { updateManifestUrl } = getPlatformConfig(isWindows ? "win32" : "darwin", channel, "direct");
  const file = readOption(args, "--output") ?? join(release.folder, basename(updateManifestUrl));
  writeFileSync(file, `${JSON.stringify(manifest, null, 2)}\n`);
  console.log(`Wrote ${file}`);
  if (!isWindows) {
    console.log(`Download: ${manifest.downloadUrl}`);
    console.log(`Update zip: ${manifest.updateZipUrl}`);
  }
}
