/** `node scripts/run.mjs <command>`: installs what is missing, then runs the command's file `scripts/<command>.ts`. */
import process from "node:process";
import { fileURLToPath } from "node:url";
import { installPackages } from "./packages.mjs";

process.chdir(fileURLToPath(new URL("..", import.meta.url)));
const [command = "", ...args] = process.argv.slice(2);
try {
  installPackages();
  const { runnerImport } = await import("vite");
  const { module } = await runnerImport(`${process.cwd()}/scripts/${command}.ts`, {
    configFile: false,
    logLevel: "error",
  });
  await module.main(args);
} catch (error) {
  // A person reads this: the sentence that names the cause, not a stack. DEBUG shows the rest.
  console.error(process.env.DEBUG || !(error instanceof Error) ? error : error.message);
  process.exitCode = 1;
}
