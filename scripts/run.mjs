/** `node scripts/run.mjs <command>`: installs missing packages, then runs the command in `scripts/<command>.ts`. */
import { readFileSync } from "node:fs";
import process from "node:process";
import { fileURLToPath } from "node:url";
import { installPackages } from "./packages.mjs";

// Terminals on Windows can be in "c:" or "C:", but tests only run in the latter.
process.chdir(fileURLToPath(new URL("..", import.meta.url)).replace(/^[a-z]:/, (drive) => drive.toUpperCase()));
const [command = "", ...args] = process.argv.slice(2);
try {
  requireNode();
  installPackages();
  const { runnerImport } = await import("vite");
  const { module } = await runnerImport(`${process.cwd()}/scripts/${command}.ts`, {
    configFile: false,
    logLevel: "error",
  });
  await module.main(args);
} catch (error) {
  // Show the message without a stack trace, unless DEBUG is set.
  console.error(process.env.DEBUG || !(error instanceof Error) ? error : error.message);
  process.exitCode = 1;
}

/** Other versions would only report that an export or a package is missing. */
function requireNode() {
  const { engines } = JSON.parse(readFileSync("package.json", "utf8"));
  const { node } = process.versions;
  // Some packages support Node 20 and 22, but neither Node 21 nor the first versions of Node 22.
  const [oldest20, oldest] = engines.node.match(/[\d.]+/g);
  const needed = node.startsWith("20.") ? oldest20 : oldest;
  if (node.localeCompare(needed, "en", { numeric: true }) >= 0) return;
  throw new Error(`This is Node ${node}: install Node ${oldest} or newer.`);
}
