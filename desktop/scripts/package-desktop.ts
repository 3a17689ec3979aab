/**
 * `npm run package-desktop`: builds the application and packages it for one platform, channel and distribution.
 *
 * Options: --platform mac|win, --channel, --distribution, --mac-targets (comma-separated), --check-host.
 */
import { type SpawnSyncReturns, spawnSync } from "node:child_process";
import { endAllOnSignals, ended, start } from "../../scripts/processes.ts";
import {
  type Channel,
  getDistributionConfig,
  normalizeChannel,
  normalizeDistribution,
  normalizeMacTargets,
} from "../build-config.ts";
import { hostPlatform, readOption } from "./command-options.ts";
import { getPackagedRuntime } from "./packaged-runtime.ts";
import { requireServerAddress } from "./server-address.ts";

const STORE_SIGNING = [
  "DOVENIX_DESKTOP_MAS_SIGN_IDENTITY",
  "DOVENIX_DESKTOP_MAS_PROVISIONING_PROFILE",
  "DOVENIX_DESKTOP_MAS_TEAM_ID",
];

/**
 * The tools that create Windows programs only run on Intel processors. Fails with instructions if they can't run here.
 */
function requireIntelPrograms(): void {
  console.log("Checking Intel executable support for Windows packaging...");
  const check: SpawnSyncReturns<string> = spawnSync("/usr/bin/arch", ["-x86_64", "/usr/bin/true"], {
    encoding: "utf8",
    timeout: 10_000,
  });
  if (check.status !== 0) {
    throw new Error(
      [
        "Windows packaging requires working Rosetta support for the Intel Wine tools on this Apple Silicon Mac.",
        "Run softwareupdate --install-rosetta in Terminal, follow Apple's prompts, then retry packaging.",
        check.error?.message || check.stderr?.trim() || "Intel execution check failed.",
      ].join("\n"),
    );
  }
  console.log("Intel executable support is available.");
}

function requireStoreSigning(): void {
  const missing = STORE_SIGNING.filter((name) => !process.env[name]);
  if (missing.length === 0) return;
  throw new Error(
    [
      "Mac App Store packaging requires MAS-specific signing configuration.",
      `Missing: ${missing.join(", ")}`,
      "Do not use the direct Developer ID identity for MAS builds.",
    ].join("\n"),
  );
}

/**
 * Installed Windows applications only accept updates from the signer that is named in their own release. Without a
 * name, they accept updates from anyone.
 */
function requireSigner(channel: Channel): void {
  if (process.env["DOVENIX_DESKTOP_WIN_PUBLISHER"]) return;
  const problem =
    "DOVENIX_DESKTOP_WIN_PUBLISHER is empty: installed applications would not check who signed an update.";
  if (channel === "production") throw new Error(`${problem}\nSet it to the name in the signing certificate.`);
  console.log(problem);
}

/**
 * Runs the commands one after the other and shows their output. Returns the exit code of the first one that fails,
 * otherwise 0.
 */
async function runAll(commands: string[][], env: NodeJS.ProcessEnv): Promise<number> {
  for (const args of commands) {
    const code = await ended(start(process.execPath, args, { env }));
    if (code !== 0) return code;
  }
  return 0;
}

export async function main(args: string[]): Promise<void> {
  const platform = readOption(args, "--platform") ?? hostPlatform();
  if (platform !== "mac" && platform !== "win") throw new Error(`Unsupported desktop package platform: ${platform}`);
  if (platform === "win" && process.platform === "darwin" && process.arch === "arm64") requireIntelPrograms();
  if (args.includes("--check-host")) {
    console.log(`Desktop packaging host check passed for ${platform}. No build was started.`);
    return;
  }
  const channel = normalizeChannel(readOption(args, "--channel"));
  const distribution = normalizeDistribution(readOption(args, "--distribution"));
  const { macTargets, winTargets } = getDistributionConfig(distribution);
  const targets = normalizeMacTargets(
    readOption(args, "--mac-targets") ?? process.env["DOVENIX_DESKTOP_MAC_TARGETS"],
  ) ?? [...macTargets];
  if (distribution === "mas") requireStoreSigning();

  const serverAddress = requireServerAddress(channel);
  if (platform === "win") requireSigner(channel);

  const { mirror } = getPackagedRuntime(distribution);
  if (!mirror) console.log("This release contains the standard runtime, without the component for protected media.");
  endAllOnSignals();
  process.exitCode = await runAll(
    [
      ["scripts/run.mjs", "build"],
      [
        "node_modules/electron-builder/cli.js",
        ...(platform === "mac" ? ["--mac", ...targets, "--universal"] : ["--win", ...winTargets]),
        ...["--config", "desktop/scripts/packager-config.ts", "--publish", "never"],
      ],
    ],
    {
      ...process.env,
      DOVENIX_SERVER_ADDRESS: serverAddress,
      DOVENIX_DESKTOP_CHANNEL: channel,
      DOVENIX_DESKTOP_DISTRIBUTION: distribution,
      DOVENIX_DESKTOP_MAC_TARGETS: targets.join(","),
      DOVENIX_DESKTOP_TARGET_PLATFORM: platform === "win" ? "win32" : "darwin",
      // The packager's own setting for a mirror would disable the checksums.
      ...(mirror && { ELECTRON_MIRROR: mirror }),
    },
  );
}
