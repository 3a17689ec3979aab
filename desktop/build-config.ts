/**
 * The variants of the desktop build, and the runtime configuration that the main process derives from them at
 * start-up. Free of platform objects: the release scripts read it too.
 */
import { APP_ORIGIN, LOCAL_SERVER_ADDRESS } from "../shared/protocol/index.ts";

export const BUNDLED_APP_BASE_URL = APP_ORIGIN;

const APP_ID = "example.dovenix.desktop";
const RELEASES = "https://download.dovenix.example/desktop";
const DEVELOPMENT_RELEASES = "https://download-dev.dovenix.example/desktop";

/**
 * `apiBaseUrl` is the account server while no other is named: a placeholder, and for development builds one on the same
 * machine. Packages get theirs from `DOVENIX_SERVER_ADDRESS`.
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
    // One small installer for each processor; the archive serves feeds of earlier versions.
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

/** Where the manager runs as a web site. The application never loads it: its pages are its own files. */
export const HOSTED_WEB_APP_BASE_URLS = ["https://app.dovenix.example", "https://app-dev.dovenix.example:8443"];

const hostedWebAppHosts = new Set(HOSTED_WEB_APP_BASE_URLS.map((address) => new URL(address).hostname));

export type Channel = keyof typeof CHANNELS;
export type Distribution = keyof typeof DISTRIBUTIONS;

/** What the packager writes into the package description under "dovenixDesktop". */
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
  /** The account server that the pages talk to. */
  serverAddress: string;
}

/** The channel of that name; "production" for every other value. */
export function normalizeChannel(channel: unknown): Channel {
  return channel === "development" ? channel : "production";
}

/** The distribution of that name; "direct" for every other value. */
export function normalizeDistribution(distribution: unknown): Distribution {
  return distribution === "mas" ? distribution : "direct";
}

export function getChannelConfig(channel: unknown): (typeof CHANNELS)[Channel] {
  return CHANNELS[normalizeChannel(channel)];
}

export function getDistributionConfig(distribution: unknown): (typeof DISTRIBUTIONS)[Distribution] {
  return DISTRIBUTIONS[normalizeDistribution(distribution)];
}

/** The packager's macOS targets from a list or a text with commas; nothing when there are none. */
export function normalizeMacTargets(targets: string | readonly string[] | null | undefined): string[] | undefined {
  if (!targets) return undefined;
  const names = (typeof targets === "string" ? targets.split(",") : targets).map((name) => name.trim()).filter(Boolean);
  return names.length ? names : undefined;
}

const CERTIFICATE_KIND =
  /^(?:Apple Distribution|3rd Party Mac Developer Application|3rd Party Mac Developer Installer|Developer ID Application|Developer ID Installer): */;

/** The signing identity without its certificate kind, as the packager wants it; nothing when it is empty. */
export function normalizeMacIdentityQualifier(identity: string | null | undefined): string | undefined {
  return identity?.replace(CERTIFICATE_KIND, "").trim() || undefined;
}

/** Whether the address belongs to the hosted web version of the manager. */
export function isHostedWebAppUrl(address: string): boolean {
  const url = URL.canParse(address) ? new URL(address) : undefined;
  return Boolean(url && /^https?:$/.test(url.protocol) && hostedWebAppHosts.has(url.hostname));
}

function platformKey(platform: string): string {
  if (platform === "win") return "win32";
  return platform === "mac" ? "darwin" : platform;
}

/** Names and addresses of updates and installers for one platform; store builds have no addresses. */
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

/** What others could change on its way is asked over https alone, in a development build also on this machine. */
export function isTrustedAddress(address: unknown, channel: Channel): boolean {
  if (typeof address !== "string" || !URL.canParse(address)) return false;
  const { protocol, hostname } = new URL(address);
  if (protocol === "https:") return true;
  return channel === "development" && protocol === "http:" && /^(?:127\.0\.0\.1|localhost|\[::1\])$/.test(hostname);
}

/** The configuration of this run: the environment wins over the packaged metadata, which wins over the defaults. */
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
