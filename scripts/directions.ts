/**
 * `node scripts/run.mjs directions` writes the linter's rules that keep folders in order, and a part of `npm test` says when that
 * was forgotten. A folder imports only from folders that stand before it, and only from an `index.ts`. To add a folder, add its
 * name here. Tests, and what they share, may take from inside what they try.
 */
import { readFileSync, writeFileSync } from "node:fs";
import { posix } from "node:path";

const FILE = "biome.directions.json";
const MESSAGE = "Folders are entered downwards and by their index.ts; scripts/directions.ts has the order.";

/** Folders that lie beside each other, in their order. */
interface Row {
  root: string;
  folders: readonly string[];
  /** Files beside them that all of them may take. */
  files?: readonly string[];
}

const SHARED: Row = { root: "shared", folders: ["language", "bookmarks", "protocol", "desktop"] };
const CORE: Row = {
  root: "src/core",
  folders: [
    ...[
      "errors",
      "addresses",
      "preferences",
      "q",
      "error-reports",
      "storage",
      "shortcuts",
      "texts",
      "focus",
      "scroll",
      "qr-code",
      "ui",
    ],
    ...["notices", "images", "routing", "page-plugins", "public-entrance-header", "interstitial-dialog"],
  ],
};
const DESKTOP: Row = { root: "src", folders: ["desktop"] };
const SERVER: Row = {
  root: "src/server",
  folders: ["last-account", "return-address", "waiting", "state", "requests", "sync"],
};
const SUBSYSTEMS: Row = {
  root: "src",
  folders: [
    ...[
      "bookmarks",
      "encryption",
      "suggestions",
      "lists",
      "folders",
      "details",
      "quick-bar",
      "reminders",
      "add-helper",
    ],
    ...["media", "documents", "transfer", "themes", "sharing", "accounts", "settings", "manager", "pages"],
  ],
};

const UPDATES: Row = { root: ".", folders: ["updates"] };
const MAIN_PROCESS: Row = {
  root: "desktop",
  folders: [
    ...[
      "core",
      "settings",
      "pages",
      "media",
      "windows",
      "overlay",
      "empty-player",
      "tray",
      "hotkey",
      "quitting",
      "links",
      "updates",
    ],
    ...["onboarding", "reminders", "requests"],
  ],
  files: ["state", "folders", "build-config"],
};

/** Runs beside the pages, where nothing of the main process can be loaded. */
const BRIDGE_SCRIPT: Row = { root: "desktop", folders: ["bridge"] };

const ACCOUNT_SERVER: Row = {
  root: "local-server",
  folders: [
    ...[
      "database",
      "log",
      "access",
      "call",
      "write",
      "pictures",
      "items",
      "settings",
      "onboarding",
      "site-data",
      "accounts",
    ],
    ...["encryption", "reminders", "media", "documents"],
    ...["collections", "backgrounds", "themes", "opening", "status", "seed", "server"],
  ],
};

/** A page like the others, though it stands beside the main process. */
const ONBOARDING_PAGE: Row = { root: "desktop/onboarding", folders: ["page"] };

/** Each row may take from those before it. What a folder within another one may do counts in place of what that one may. */
const PROGRAMS: readonly (readonly Row[])[] = [
  [SHARED, CORE, DESKTOP, SERVER, SUBSYSTEMS],
  [SHARED, UPDATES, MAIN_PROCESS],
  [SHARED, ACCOUNT_SERVER],
  [SHARED, BRIDGE_SCRIPT],
  [SHARED, CORE, ONBOARDING_PAGE],
];

/** Files that hold no code of their folder. */
const OPEN = ["assets/**", "*.css*", "*.json", "*.svg*"].map((name) => `!**/${name}`);
const NO_TESTS = ["!**/*.test.ts", "!**/*fixture.ts", "!**/testing/**"];
/** So many levels of subfolders a folder may have. */
const DEPTH = 4;

/** The linter compares addresses as they are written, so each level of subfolders has a rule of its own. */
function rule(folder: string, depth: number, sources: readonly Row[]): object {
  const place = `${folder}${"/x".repeat(depth)}`;
  const doors = sources.flatMap(({ files = [], folders, root }) => {
    const start = `!${posix.relative(place, root)}`;
    return [
      ...(folders.length ? [`${start}/{${folders.join()}}/{index,*/index}.ts`] : []),
      ...(files.length ? [`${start}/{${files.join()}}.ts`] : []),
    ];
  });
  const options = { patterns: [{ group: [`${"../".repeat(depth + 1)}**`, ...doors, ...OPEN], message: MESSAGE }] };
  return {
    includes: [`${folder}/${"*/".repeat(depth)}*.ts`, ...NO_TESTS],
    linter: { rules: { style: { noRestrictedImports: { level: "error", options } } } },
  };
}

function configuration(): string {
  const overrides: object[] = [
    // The chain library's files declare their members on the type of chains, which counts as an import of it.
    { includes: ["**", "!src/core/q/**", ...NO_TESTS], linter: { rules: { suspicious: { noImportCycles: "error" } } } },
  ];
  const done = new Set<Row>();
  for (const rows of PROGRAMS) {
    for (const [place, { files, folders, root }] of rows.entries()) {
      if (done.has(rows[place]!)) continue;
      done.add(rows[place]!);
      for (const [index, folder] of folders.entries()) {
        const sources = [...rows.slice(0, place), { root, files, folders: folders.slice(0, index) }];
        for (let depth = 0; depth < DEPTH; depth++) overrides.push(rule(`${root}/${folder}`, depth, sources));
      }
    }
  }
  return `{ "overrides": [\n${overrides.map((each) => JSON.stringify(each)).join(",\n")}\n] }\n`;
}

/** Whether the linter's rules are those of this file. */
export function directionsAreWritten(): boolean {
  return readFileSync(FILE, "utf8") === configuration();
}

export async function main(): Promise<void> {
  writeFileSync(FILE, configuration());
}
