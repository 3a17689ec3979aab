/**
 * The variants of the desktop build, and the runtime configuration that the main process derives from them when it
 * starts. Doesn't use Electron, because the release scripts use it too.
 */
import { APP_ORIGIN, LOCAL_SERVER_ADDRESS } from "../shared/protocol/index.ts";

const BUNDLED_APP_BASE_URL = APP_ORIGIN;

const APP_ID = "example.dovenix.desktop";
const RELEASES = "https://download.dovenix.example/desktop";
const DEVELOPMENT_RELEASES = "https://download-dev.dovenix.example/desktop";

/**
 * `apiBaseUrl` is the default account server: a placeholder, and for development builds a server on the same machine.
 * Packages use the address in `DOVENIX_SERVER_ADDRESS`.
 */
export const CHANNELS = {
  production: {
    channel: "production",
    productName: "Dovenix",
    appId: APP_ID,
    protocol: "dovenix",
    output: "desktop-release",
    artifactPrefix: "Dovenix",
    releaseBaseUrl: RELEASES,
    artifactBaseUrl: RELEASES,
    apiBaseUrl: "https://api.dovenix.example",
  },
  development: {
    channel: "development",
    productName: "Dovenix Dev",
    appId: `${APP_ID}.dev`,
    protocol: "dovenix-dev",
    output: "desktop-release-dev",
    artifactPrefix: "Dovenix Dev",
    releaseBaseUrl: DEVELOPMENT_RELEASES,
    artifactBaseUrl: DEVELOPMENT_RELEASES,
    apiBaseUrl: LOCAL_SERVER_ADDRESS,
  },
} as const;

export const DISTRIBUTIONS = {
  direct: {
    distribution: "direct",
    updateMode: "direct",
    macAppIdSuffix: "",
    macTargets: ["dmg", "zip"],
    // One small installer for each processor. The archive is for the update feeds of earlier versions.
    winTargets: ["nsis:x64", "nsis:arm64", "zip:arm64"],
  },
  mas: {
    distribution: "mas",
    updateMode: "store",
    macAppIdSuffix: ".mas",
    macTargets: ["mas"],
    winTargets: [],
  },
} as const;

/** The addresses of the manager's web version. The application never loads them, because it contains its own pages. */
export const HOSTED_WEB_APP_BASE_URLS = ["https://app.dovenix.example", "https://app-dev.dovenix.example:8443"];

const hostedWebAppHosts = new Set(HOSTED_WEB_APP_BASE_URLS.map((address) => new URL(address).hostname));

export type Channel = keyof typeof CHANNELS;
export type Distribution = keyof typeof DISTRIBUTIONS;

/** Written to "dovenixDesktop" in package.json when the application is packaged */
export type PackagedMetadata = Partial<Record<keyof DesktopRuntimeConfig, unknown>>;

interface PlatformConfig {
  platform: string;
  updateFeedUrl: string;
  updateManifestUrl: string;
  downloadUrl: string;
  stableInstallerUrl: string;
  updateArtifactName: string;
}

export interface DesktopRuntimeConfig extends PlatformConfig {
  channel: Channel;
  distribution: Distribution;
  updateMode: "direct" | "store";
  productName: string;
  protocol: string;
  appId: string;
  bundledAppBaseUrl: string;
  /** The account server that the pages use */
  serverAddress: string;
}

/** Returns the channel with this name, or "production" for any other value. */
export function normalizeChannel(channel: unknown): Channel {
  return channel === "development" ? channel : "production";
}

/** Returns the distribution with this name, or "direct" for any other value. */
export function normalizeDistribution(distribution: unknown): Distribution {
  return distribution === "mas" ? distribution : "direct";
}

export function getChannelConfig(channel: unknown): (typeof CHANNELS)[Channel] {
  return CHANNELS[normalizeChannel(channel)];
}

export function getDistributionConfig(distribution: unknown): (typeof DISTRIBUTIONS)[Distribution] {
  return DISTRIBUTIONS[normalizeDistribution(distribution)];
}

/** Returns the packager's macOS targets from a list or a comma-separated text, or undefined if there are none. */
export function normalizeMacTargets(targets: string | readonly string[] | null | undefined): string[] | undefined {
  if (!targets) return undefined;
  const names = (typeof targets === "string" ? targets.split(",") : targets).map((name) => name.trim()).filter(Boolean);
  return names.length ? names : undefined;
}

const CERTIFICATE_KIND =
  /^(?:Apple Distribution|3rd Party Mac Developer Application|3rd Party Mac Developer Installer|Developer ID Application|Developer ID Installer): */;

/**
 * Returns the signing identity without the type of the certificate, as the packager requires it, or undefined if it is
 * empty.
 */
export function normalizeMacIdentityQualifier(identity: string | null | undefined): string | undefined {
  return identity?.replace(CERTIFICATE_KIND, "").trim() || undefined;
}

/** Whether an address belongs to the hosted web version of the manager */
export function isHostedWebAppUrl(address: string): boolean {
  const url = URL.canParse(address) ? new URL(address) : undefined;
  return Boolean(url && /^https?:$/.test(url.protocol) && hostedWebAppHosts.has(url.hostname));
}

function platformKey(platform: string): string {
  if (platform === "win") return "win32";
  return platform === "mac" ? "darwin" : platform;
}

/** Returns the names and addresses of updates and installers for a platform. Store builds have no addresses. */
export function getPlatformConfig(
  platform: string,
  channel: unknown,
  distribution: unknown,
  arch: string = process.arch,
  serverAddress: string = getChannelConfig(channel).apiBaseUrl,
): PlatformConfig {
  const key = platformKey(platform);
  const windows = key === "win32";
  const { releaseBaseUrl, artifactBaseUrl } = getChannelConfig(channel);
  const manifest = `${windows ? "win" : "mac"}-update${normalizeChannel(channel) === "development" ? "-dev" : ""}.json`;
  const installer = windows ? `DovenixSetup-${arch}.exe` : "Dovenix.dmg";
  const download = windows ? `/windows/download?arch=${arch}` : "/mac/download";
  const store = getDistributionConfig(distribution).updateMode === "store";
  return {
    platform: key,
    updateFeedUrl: store ? "" : releaseBaseUrl,
    updateManifestUrl: store ? "" : `${releaseBaseUrl}/${manifest}`,
    downloadUrl: store ? "" : serverAddress + download,
    stableInstallerUrl: store ? "" : `${artifactBaseUrl}/${installer}`,
    updateArtifactName: `Dovenix-${windows ? "win" : "mac"}-update.zip`,
  };
}

function firstText(...values: unknown[]): string {
  return values.find((value): value is string => typeof value === "string" && value !== "") ?? "";
}

/**
 * Whether an address may be used although others could manipulate the connection: only https, or this machine in
 * development builds
 */
export function isTrustedAddress(address: unknown, channel: Channel): boolean {
  if (typeof address !== "string" || !URL.canParse(address)) return false;
  const { protocol, hostname } = new URL(address);
  if (protocol === "https:") return true;
  return channel === "development" && protocol === "http:" && /^(?:127\.0\.0\.1|localhost|\[::1\])$/.test(hostname);
}

/**
 * Returns the configuration of this run. The environment takes precedence over the packaged metadata, which takes
 * precedence over the defaults.
 */
export function getRuntimeConfig(
  options: {
    metadata?: PackagedMetadata | undefined;
    env?: Record<string, string | undefined>;
    platform?: string;
    arch?: string;
  } = {},
): DesktopRuntimeConfig {
  const { metadata = {}, env = process.env, platform = process.platform, arch = process.arch } = options;
  const channel = normalizeChannel(firstText(env["DOVENIX_DESKTOP_CHANNEL"], metadata.channel));
  const distribution = normalizeDistribution(firstText(env["DOVENIX_DESKTOP_DISTRIBUTION"], metadata.distribution));
  const { productName, protocol, appId, apiBaseUrl } = CHANNELS[channel];
  const { updateMode, macAppIdSuffix } = DISTRIBUTIONS[distribution];
  const serverAddress = firstText(
    channel === "development" && env["DOVENIX_SERVER_ADDRESS"],
    metadata.serverAddress,
    apiBaseUrl,
  );
  const defaults = getPlatformConfig(platform, channel, distribution, arch, serverAddress);
  const feed = (...addresses: unknown[]) =>
    firstText(...addresses.filter((address) => isTrustedAddress(address, channel)));
  return {
    channel,
    distribution,
    updateMode,
    productName,
    protocol,
    appId: firstText(metadata.appId, appId + macAppIdSuffix),
    bundledAppBaseUrl: BUNDLED_APP_BASE_URL,
    serverAddress,
    updateFeedUrl: feed(env["DOVENIX_DESKTOP_UPDATE_FEED_URL"], metadata.updateFeedUrl, defaults.updateFeedUrl),
    updateManifestUrl: feed(
      env["DOVENIX_DESKTOP_UPDATE_MANIFEST_URL"],
      metadata.updateManifestUrl,
      defaults.updateManifestUrl,
    ),
    downloadUrl: firstText(metadata.downloadUrl, defaults.downloadUrl),
    stableInstallerUrl: firstText(metadata.stableInstallerUrl, defaults.stableInstallerUrl),
    platform: defaults.platform,
    updateArtifactName: defaults.updateArtifactName,
  };
}
