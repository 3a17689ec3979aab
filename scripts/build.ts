/**
 * Builds what has changed since the last build: the pages, the main process (for Electron and for the Chromium runtime
 * that replaces it), its bridge script and onboarding page, and the account server.
 */
import { createHash } from "node:crypto";
import { existsSync, readdirSync, readFileSync, statSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import { type InlineConfig, build as viteBuild } from "vite";
import { alone } from "./build-lock.ts";
import { copy, move, remove } from "./files.ts";

const ROOT = process.cwd();
const OUT = join(ROOT, "build");

interface Target {
  name: string;
  /** The target is rebuilt when the contents of these folders and files change. */
  inputs: string[];
  configs: InlineConfig[];
  /** Files that are copied unchanged: [from, to] */
  copies?: [string, string][];
  /**
   * A folder that is built under another name and then replaced, so that it is never empty for a running application
   */
  exchanged?: string;
}

const { version } = JSON.parse(readFileSync(join(ROOT, "package.json"), "utf8")) as { version: string };

/**
 * Returns the configuration for a program for Node or Electron's main process: a single file that imports installed
 * packages.
 */
function program(input: string, outDir: string, fileName: string, more: InlineConfig = {}): InlineConfig {
  return {
    root: ROOT,
    configFile: false,
    logLevel: "warn",
    publicDir: false,
    define: { __APP_VERSION__: JSON.stringify(version) },
    ...more,
    build: {
      ...more.build,
      ssr: join(ROOT, input),
      outDir: join(OUT, outDir),
      emptyOutDir: false,
      target: "node20",
      minify: false,
      rollupOptions: {
        output: {
          entryFileNames: fileName,
          format: fileName.endsWith(".cjs") ? "cjs" : "es",
          codeSplitting: false,
        },
      },
    },
  };
}

/**
 * The onboarding page is opened from a file, where Chromium doesn't load modules, so it consists of one classic script
 * and one stylesheet.
 */
const ONBOARDING_PAGE: InlineConfig = {
  root: ROOT,
  configFile: false,
  logLevel: "warn",
  publicDir: false,
  base: "./",
  build: {
    outDir: join(OUT, "desktop"),
    emptyOutDir: false,
    target: "chrome140",
    cssCodeSplit: false,
    rollupOptions: {
      input: join(ROOT, "desktop/onboarding/page/onboarding.ts"),
      output: { format: "iife", entryFileNames: "onboarding.js", assetFileNames: "onboarding[extname]" },
    },
  },
};

const TARGETS: Target[] = [
  {
    name: "pages",
    inputs: ["shared", "src", "vite.config.ts"],
    configs: [
      {
        configFile: join(ROOT, "vite.config.ts"),
        logLevel: "warn",
        build: { outDir: join(OUT, "desktop-dist.next"), emptyOutDir: true },
      },
    ],
    copies: [
      // Browsers expect the icon at this path, and notifications use it too
      ["desktop/assets/dovenix.ico", "desktop-dist.next/favicon.ico"],
      ["node_modules/@fontsource-variable/inter/LICENSE", "desktop-dist.next/licenses/inter.txt"],
      // The licenses of the code that this library already contains
      ["node_modules/dashjs/dist/modern/esm/dash.all.min.js.LICENSE.txt", "desktop-dist.next/licenses/dashjs.txt"],
    ],
    exchanged: "desktop-dist",
  },
  {
    name: "main process",
    inputs: ["shared", "desktop", "updates", "src/core/styles", "src/core/shortcuts"],
    configs: [
      program("desktop/main.ts", "desktop", "main.js"),
      program("desktop/main.ts", "desktop", "main-chromium.js", {
        resolve: { alias: { electron: join(ROOT, "desktop/runtime/index.ts") } },
      }),
      program("desktop/preload.ts", "desktop", "preload.cjs"),
      // Includes its packages, because a packaged application doesn't contain any
      program("desktop/updates/update-engine.ts", "desktop", "update-engine.cjs", {
        ssr: { noExternal: true, external: ["electron"] },
        build: { license: { fileName: "licenses.md" } },
      }),
      ONBOARDING_PAGE,
    ],
    copies: [
      ["desktop/assets", "desktop/assets"],
      ["desktop/onboarding/page/language", "desktop/assets/language"],
      ["desktop/onboarding/page/onboarding.html", "desktop/onboarding.html"],
    ],
  },
  {
    name: "account server",
    inputs: ["shared", "local-server"],
    configs: [program("local-server/main.ts", "local-server", "main.js")],
    copies: [["local-server/pictures/drawing-worker.mjs", "local-server/drawing-worker.mjs"]],
  },
];

function filesOf(input: string): string[] {
  if (!existsSync(input)) return [];
  if (!statSync(input).isDirectory()) return [input];
  return readdirSync(input, { recursive: true, withFileTypes: true })
    .filter((entry) => entry.isFile() && !entry.name.endsWith(".test.ts"))
    .map((entry) => join(entry.parentPath, entry.name));
}

function contentHash(target: Target): string {
  const hash = createHash("sha256");
  const files = ["package-lock.json", "scripts/build.ts", "scripts/chromium.ts", ...target.inputs].flatMap(filesOf);
  for (const file of files.sort()) hash.update(`${file}\0`).update(readFileSync(file));
  for (const name of Object.keys(process.env).sort()) {
    if (/^DOVENIX_(?:LINK|PUSH)_/.test(name)) hash.update(`${name}\0${process.env[name]}\0`);
  }
  return hash.digest("hex");
}

async function exchange(folder: string): Promise<void> {
  const [now, next, old] = [folder, `${folder}.next`, `${folder}.old`].map((name) => join(OUT, name)) as [
    string,
    string,
    string,
  ];
  // An interrupted build may have left it.
  remove(old);
  if (existsSync(now)) await move(now, old);
  await move(next, now);
  remove(old);
}

/** Brings `build/` up to date and returns the names of the targets that were built. */
export function build(): Promise<string[]> {
  return alone(OUT, buildChanged);
}

async function buildChanged(): Promise<string[]> {
  const stampFile = join(OUT, "stamps.json");
  const stamps: Record<string, string> = existsSync(stampFile) ? JSON.parse(readFileSync(stampFile, "utf8")) : {};
  const built: string[] = [];
  for (const target of TARGETS) {
    const hash = contentHash(target);
    if (stamps[target.name] === hash) continue;
    // Removed first, so that an interrupted build doesn't count as finished.
    delete stamps[target.name];
    writeFileSync(stampFile, JSON.stringify(stamps));
    for (const config of target.configs) await viteBuild(config);
    for (const [from, to] of target.copies ?? []) {
      if (existsSync(from)) copy(from, join(OUT, to));
    }
    if (target.exchanged) await exchange(target.exchanged);
    stamps[target.name] = hash;
    writeFileSync(stampFile, JSON.stringify(stamps));
    built.push(target.name);
  }
  return built;
}

export async function main(): Promise<void> {
  const built = await build();
  console.log(built.length ? `Built: ${built.join(", ")}.` : "Everything is up to date.");
}
