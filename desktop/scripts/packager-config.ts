/** The configuration of the packager, which the release scripts pass to it. */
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
  /** The platform of the release */
  platform?: string | undefined;
  env?: NodeJS.ProcessEnv;
}

/** Returns the signing options and entitlements of macOS builds, which are also needed for the store's targets. */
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

/** Returns the packaging configuration of a channel, distribution and platform. */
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
  // One run creates the Windows packages for both processors, so the installed application determines these addresses
  // itself.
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
      // Installed applications only accept updates from this signer, so they could never replace an unsigned release.
      ...(publisher && { forceCodeSigning: true, signtoolOptions: { publisherName: publisher } }),
    },
    nsis: {
      buildUniversalInstaller: false,
      // biome-ignore lint/suspicious/noTemplateCurlyInString: the packager replaces these placeholders.
      artifactName: "${productName} Setup ${version}-${arch}.${ext}",
    },
    linux: { icon: `desktop/assets/${icon}.png` },
    publish: isStore
      ? null
      : [{ provider: "generic", url: artifactBaseUrl, channel: "latest", useMultipleRangeRequest: true }],
    electronUpdaterCompatibility: ">=2.16",
    // The built programs contain everything, so no packages are needed
    files: [
      "build/desktop/**/*",
      "!build/desktop/main-*.js",
      "!build/desktop/assets/drawings/**/*",
      "!build/desktop/assets/*.icns",
      "build/desktop-dist/**/*",
      "!node_modules/**/*",
    ],
    // If the application could be run as Node, other programs could read the keys that the system keeps for it.
    electronFuses: {
      runAsNode: false,
      enableNodeOptionsEnvironmentVariable: false,
      enableNodeCliInspectArguments: false,
      // macOS doesn't start programs that were changed after they were signed. Builds without a certificate aren't
      // signed again.
      resetAdHocDarwinSignature: true,
    },
    npmRebuild: false,
    directories: { output, buildResources: "desktop/assets" },
    extraMetadata: {
      // The installer uses this as the name of its folder, so that both channels can be installed at the same time
      name: isDevelopment ? "dovenix-dev" : "dovenix",
      dovenixDesktop: metadata.platform === "win32" ? sharedMetadata : metadata,
    },
    afterPack,
  };
}

export default (): Configuration => getPackagerConfig({ platform: process.env["DOVENIX_DESKTOP_TARGET_PLATFORM"] });
