/** What the packager is told for a release: the release scripts name this file as its configuration. */
import type { Configuration, MacConfiguration, MasConfiguration } from "electron-builder";
import {
  getChannelConfig,
  getDistributionConfig,
  getRuntimeConfig,
  normalizeChannel,
  normalizeDistribution,
  normalizeMacIdentityQualifier,
  normalizeMacTargets,
} from "../build-config.ts";
import { getPackagedRuntime } from "./packaged-runtime.ts";
import { afterPack } from "./updater-config.ts";

interface PackagerOptions {
  channel?: string | undefined;
  distribution?: string | undefined;
  /** The platform that is packaged for */
  platform?: string | undefined;
  env?: NodeJS.ProcessEnv;
}

/** Signing and entitlements of macOS builds, which the store's targets repeat. */
function macSigning(isStore: boolean, env: NodeJS.ProcessEnv): MasConfiguration {
  if (!isStore) {
    return {
      identity: normalizeMacIdentityQualifier(env["DOVENIX_DESKTOP_SIGN_IDENTITY"]),
      hardenedRuntime: true,
      entitlements: "desktop/entitlements.mac.plist",
      entitlementsInherit: "desktop/entitlements.mac.plist",
    };
  }
  const teamId = env["DOVENIX_DESKTOP_MAS_TEAM_ID"];
  return {
    identity: normalizeMacIdentityQualifier(env["DOVENIX_DESKTOP_MAS_SIGN_IDENTITY"]),
    provisioningProfile: env["DOVENIX_DESKTOP_MAS_PROVISIONING_PROFILE"],
    ...(teamId && { extendInfo: { ElectronTeamID: teamId } }),
    hardenedRuntime: false,
    entitlements: "desktop/entitlements.mas.plist",
    entitlementsInherit: "desktop/entitlements.mas.inherit.plist",
    preAutoEntitlements: false,
  };
}

/** The packaging configuration of one channel, distribution and platform. */
export function getPackagerConfig(options: PackagerOptions = {}): Configuration {
  const { env = process.env, platform = process.platform } = options;
  const channel = normalizeChannel(options.channel ?? env["DOVENIX_DESKTOP_CHANNEL"]);
  const distribution = normalizeDistribution(options.distribution ?? env["DOVENIX_DESKTOP_DISTRIBUTION"]);
  const { productName, appId, protocol, output, artifactBaseUrl } = getChannelConfig(channel);
  const { macAppIdSuffix, macTargets, winTargets } = getDistributionConfig(distribution);
  const isStore = distribution === "mas";
  const isDevelopment = channel === "development";
  const packagedAppId = appId + macAppIdSuffix;
  const packagedName = isDevelopment && isStore ? `${productName} MAS` : productName;
  const icon = isDevelopment ? "dovenix-dev" : "dovenix";
  const runtime = getPackagedRuntime(distribution, env);
  const signing = macSigning(isStore, env);
  const mac: MacConfiguration = {
    icon: `desktop/assets/${icon}.icns`,
    category: "public.app-category.productivity",
    minimumSystemVersion: "13.0",
    target: (normalizeMacTargets(env["DOVENIX_DESKTOP_MAC_TARGETS"]) ?? [...macTargets]).map((name) => {
      const [target = "", arch = "universal"] = name.split(":");
      return { target, arch: arch as "universal" };
    }),
    ...signing,
    ...(env["DOVENIX_DESKTOP_SKIP_NOTARIZE"] === "true" && { notarize: false }),
    gatekeeperAssess: env["DOVENIX_DESKTOP_GATEKEEPER_ASSESS"] === "true",
  };
  const metadata = getRuntimeConfig({
    metadata: { appId: packagedAppId, serverAddress: env["DOVENIX_SERVER_ADDRESS"] },
    env: { ...env, DOVENIX_DESKTOP_CHANNEL: channel, DOVENIX_DESKTOP_DISTRIBUTION: distribution },
    platform,
  });
  // One run packages both processors of Windows; the installed application derives these for its own.
  const { downloadUrl, stableInstallerUrl, ...sharedMetadata } = metadata;
  const publisher = env["DOVENIX_DESKTOP_WIN_PUBLISHER"];

  return {
    appId: packagedAppId,
    productName: packagedName,
    electronVersion: runtime.version,
    electronDownload: { checksums: runtime.checksums },
    protocols: [{ name: packagedName, schemes: [protocol] }],
    mac,
    ...(isStore && { mas: signing, masDev: { ...signing, type: "development" } }),
    win: {
      icon: "desktop/assets/dovenix.ico",
      target: winTargets.map((name) => {
        const [target = "", arch] = name.split(":");
        return { target, arch: arch as "x64" | "arm64" };
      }),
      // Installed applications take an update only from this signer.
      ...(publisher && { signtoolOptions: { publisherName: publisher } }),
    },
    nsis: {
      buildUniversalInstaller: false,
      // biome-ignore lint/suspicious/noTemplateCurlyInString: The packager fills these in.
      artifactName: "${productName} Setup ${version}-${arch}.${ext}",
    },
    linux: { icon: `desktop/assets/${icon}.png` },
    publish: isStore
      ? null
      : [{ provider: "generic", url: artifactBaseUrl, channel: "latest", useMultipleRangeRequest: true }],
    electronUpdaterCompatibility: ">=2.16",
    // The built programs are whole: they need no package beside them.
    files: [
      "build/desktop/**/*",
      "!build/desktop/main-*.js",
      "!build/desktop/assets/drawings/**/*",
      "!build/desktop/assets/*.icns",
      "build/desktop-dist/**/*",
      "!node_modules/**/*",
    ],
    // Whoever could run the application as Node would read what the system keeps for it, such as keys.
    electronFuses: {
      runAsNode: false,
      enableNodeOptionsEnvironmentVariable: false,
      enableNodeCliInspectArguments: false,
      // Macs start no program that was changed after it was signed. Builds without a certificate aren't signed again.
      resetAdHocDarwinSignature: true,
    },
    npmRebuild: false,
    directories: { output, buildResources: "desktop/assets" },
    extraMetadata: {
      // The installer names its folder after this: both channels can be installed side by side.
      name: isDevelopment ? "dovenix-dev" : "dovenix",
      dovenixDesktop: metadata.platform === "win32" ? sharedMetadata : metadata,
    },
    afterPack,
  };
}

export default (): Configuration => getPackagerConfig({ platform: process.env["DOVENIX_DESKTOP_TARGET_PLATFORM"] });
