/** `npm test`: formatting, lint, types, translations, build and all tests. The last line counts what passed and failed. */
import { spawn } from "node:child_process";
import { existsSync, readFileSync, rmSync } from "node:fs";
import { build } from "./build.ts";
import { requireChromium } from "./chromium.ts";
import { wrongImports } from "./directions.ts";
import { checkTranslations } from "./translations.ts";

const RESULTS = "build/test-results.json";
const MOST_FILES_AGAIN = 5;

interface Results {
  numPassedTests: number;
  numFailedTests: number;
  testResults: { name: string; status: string; assertionResults: { status: string }[] }[];
}

interface Outcome {
  passed: number;
  failed: number;
  /** Files with a failed test, and those that don't load. */
  failedFiles: string[];
  /** Passed tests in those files. */
  passedInThem: number;
}

/** Runs an installed tool; answers whether it was content. */
function tool(file: string, args: string[], env: NodeJS.ProcessEnv = {}): Promise<boolean> {
  return new Promise((resolve) => {
    const child = spawn(process.execPath, [file, ...args], { stdio: "inherit", env: { ...process.env, ...env } });
    child.once("exit", (code) => resolve(code === 0));
  });
}

async function runTests(args: string[]): Promise<Outcome> {
  rmSync(RESULTS, { force: true });
  const content = await tool(
    "node_modules/vitest/vitest.mjs",
    ["run", "--reporter=default", "--reporter=json", `--outputFile.json=${RESULTS}`, ...args],
    { DOVENIX_CHROMIUM: requireChromium() },
  );
  if (!existsSync(RESULTS)) return { passed: 0, failed: 1, failedFiles: [], passedInThem: 0 };
  const results = JSON.parse(readFileSync(RESULTS, "utf8")) as Results;
  const failedFiles = results.testResults.filter((file) => file.status === "failed");
  // A file that doesn't load has no tests that could fail, and an error between tests belongs to none.
  const failed = results.numFailedTests + failedFiles.filter((file) => !file.assertionResults.length).length;
  return {
    passed: results.numPassedTests,
    failed: content ? failed : Math.max(failed, 1),
    failedFiles: failedFiles.map(({ name }) => name),
    passedInThem: failedFiles.flatMap((file) => file.assertionResults).filter(({ status }) => status === "passed")
      .length,
  };
}

/**
 * Where changes are taken in, the few files that failed run once more by themselves: a test in a real browser can fail for
 * what ran beside it or before it. What is wrong fails again.
 */
async function runTestsWithPatience(args: string[]): Promise<Outcome> {
  const first = await runTests(args);
  const { failedFiles, passedInThem } = first;
  if (!process.env.CI || !failedFiles.length || failedFiles.length > MOST_FILES_AGAIN) return first;
  console.log(`Once more: ${failedFiles.join(", ")}`);
  const second = await runTests(failedFiles);
  return { ...second, passed: first.passed - passedInThem + second.passed };
}

/** Arguments choose tests, as in `npm test -- src/core`; the other checks always run whole. */
export async function main(args: string[]): Promise<void> {
  const builds = build().then(
    () => true,
    (error: unknown) => {
      console.error(error);
      return false;
    },
  );
  const lint = tool("node_modules/@biomejs/biome/bin/biome", ["ci", "--error-on-warnings", "."]);
  const types = tool("node_modules/typescript/bin/tsc", []);
  const faults = checkTranslations();
  const astray = wrongImports();
  for (const fault of [...faults, ...astray]) console.error(fault);
  const checks = {
    "formatting and lint": await lint,
    "order of the folders": astray.length === 0,
    types: await types,
    translations: faults.length === 0,
    build: await builds,
  };
  const tests = await runTestsWithPatience(args);

  const failedChecks = Object.entries(checks).filter(([, content]) => !content);
  for (const [name] of failedChecks) console.error(`Failed: ${name}.`);
  const failed = tests.failed + failedChecks.length;
  console.log(`${tests.passed + Object.keys(checks).length - failedChecks.length} passed, ${failed} failed`);
  process.exitCode = failed ? 1 : 0;
}
