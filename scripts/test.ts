/**
 * `npm test`: checks formatting, lint, types and translations, builds the application and runs all tests. The last line
 * counts passed and failed tests.
 */
import { spawn } from "node:child_process";
import { existsSync, readFileSync, rmSync } from "node:fs";
import { build } from "./build.ts";
import { requireChromium } from "./chromium.ts";
import { wrongImports } from "./import-order.ts";
import { checkTranslations } from "./translations.ts";

const RESULTS = "build/test-results.json";
const MAX_FILES_TO_RETRY = 5;

interface Results {
  numPassedTests: number;
  numFailedTests: number;
  testResults: { name: string; status: string; assertionResults: { status: string }[] }[];
}

interface Outcome {
  passed: number;
  failed: number;
  /** Files with failed tests, and files that couldn't be loaded */
  failedFiles: string[];
  /** The number of passed tests in these files */
  passedInThem: number;
}

/** Runs an installed tool. Resolves with whether it succeeded. */
function tool(file: string, args: string[], env: NodeJS.ProcessEnv = {}): Promise<boolean> {
  return new Promise((resolve) => {
    const child = spawn(process.execPath, [file, ...args], { stdio: "inherit", env: { ...process.env, ...env } });
    child.once("exit", (code) => resolve(code === 0));
  });
}

async function runTests(args: string[]): Promise<Outcome> {
  rmSync(RESULTS, { force: true });
  const succeeded = await tool(
    "node_modules/vitest/vitest.mjs",
    ["run", "--reporter=default", "--reporter=json", `--outputFile.json=${RESULTS}`, ...args],
    { DOVENIX_CHROMIUM: requireChromium() },
  );
  if (!existsSync(RESULTS)) return { passed: 0, failed: 1, failedFiles: [], passedInThem: 0 };
  const results = JSON.parse(readFileSync(RESULTS, "utf8")) as Results;
  const failedFiles = results.testResults.filter((file) => file.status === "failed");
  // A file that can't be loaded contains no failed tests, and an error between tests doesn't belong to any.
  const failed = results.numFailedTests + failedFiles.filter((file) => !file.assertionResults.length).length;
  return {
    passed: results.numPassedTests,
    failed: succeeded ? failed : Math.max(failed, 1),
    failedFiles: failedFiles.map(({ name }) => name),
    passedInThem: failedFiles.flatMap((file) => file.assertionResults).filter(({ status }) => status === "passed")
      .length,
  };
}

/**
 * In continuous integration, the few files that have failed are run again on their own, because tests in a real browser
 * can fail due to others before or next to them. Actual errors fail again.
 */
async function runTestsWithPatience(args: string[]): Promise<Outcome> {
  const first = await runTests(args);
  const { failedFiles, passedInThem } = first;
  if (!process.env.CI || !failedFiles.length || failedFiles.length > MAX_FILES_TO_RETRY) return first;
  console.log(`Running again: ${failedFiles.join(", ")}`);
  const second = await runTests(failedFiles);
  return { ...second, passed: first.passed - passedInThem + second.passed };
}

/** Arguments select tests, as in `npm test -- src/core`. The other checks always run completely. */
export async function main(args: string[]): Promise<void> {
  const builds = build().then(
    () => true,
    (error: unknown) => {
      console.error(error);
      return false;
    },
  );
  const lint = tool("node_modules/@biomejs/biome/bin/biome", ["check", "--error-on-warnings", "."]);
  const types = tool("node_modules/typescript/bin/tsc", []);
  const translationErrors = checkTranslations();
  const importErrors = wrongImports();
  for (const error of [...translationErrors, ...importErrors]) console.error(error);
  const checks = {
    "formatting and lint (npx biome check --write formats the files)": await lint,
    "imports between folders": importErrors.length === 0,
    types: await types,
    translations: translationErrors.length === 0,
    build: await builds,
  };
  const tests = await runTestsWithPatience(args);

  const failedChecks = Object.entries(checks).filter(([, passed]) => !passed);
  for (const [name] of failedChecks) console.error(`Failed check: ${name}`);
  const failed = tests.failed + failedChecks.length;
  console.log(`${tests.passed + Object.keys(checks).length - failedChecks.length} passed, ${failed} failed`);
  process.exitCode = failed ? 1 : 0;
}
