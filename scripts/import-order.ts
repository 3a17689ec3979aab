/**
 * Defines the order of folders: a folder may only import from folders before it, and only from their `index.ts`. To add
 * a folder, add its name here. `npm test` lists the imports that break this rule. Tests and their helpers may import
 * anything from the code that they test.
 */
import { readdirSync, readFileSync } from "node:fs";
import { posix } from "node:path";

/** Folders next to each other, in their order */
interface Row {
  root: string;
  folders: readonly string[];
  /** Files next to these folders that all of them may import */
  files?: readonly string[];
}

const SHARED: Row = { root: "shared", folders: ["language", "bookmarks", "protocol", "desktop"] };
const CORE: Row = {
  root: "src/core",
  folders: [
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
    "notices",
    "images",
    "routing",
    "page-plugins",
    "public-entrance-header",
    "interstitial-dialog",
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
    "bookmarks",
    "encryption",
    "suggestions",
    "lists",
    "folders",
    "details",
    "quick-bar",
    "reminders",
    "add-helper",
    "media",
    "documents",
    "transfer",
    "themes",
    "sharing",
    "accounts",
    "settings",
    "manager",
    "pages",
  ],
};

const UPDATES: Row = { root: ".", folders: ["updates"] };
const MAIN_PROCESS: Row = {
  root: "desktop",
  folders: [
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
    "onboarding",
    "reminders",
    "requests",
  ],
  files: ["state", "folders", "build-config"],
};

/** Runs in pages, where nothing from the main process can be loaded */
const BRIDGE_SCRIPT: Row = { root: "desktop", folders: ["bridge"] };

const ACCOUNT_SERVER: Row = {
  root: "local-server",
  folders: [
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
    "encryption",
    "reminders",
    "media",
    "documents",
    "collections",
    "backgrounds",
    "themes",
    "opening",
    "status",
    "seed",
    "server",
  ],
};

/** A page like the others, although it is next to the main process */
const ONBOARDING_PAGE: Row = { root: "desktop/onboarding", folders: ["page"] };

/**
 * Each row may import from those before it. Rules for a folder inside another one replace those of the outer folder.
 */
const PROGRAMS: readonly (readonly Row[])[] = [
  [SHARED, CORE, DESKTOP, SERVER, SUBSYSTEMS],
  [SHARED, UPDATES, MAIN_PROCESS],
  [SHARED, ACCOUNT_SERVER],
  [SHARED, BRIDGE_SCRIPT],
  [SHARED, CORE, ONBOARDING_PAGE],
];

const TESTS = /\.test\.ts$|fixture\.ts$|\/testing\//;
const IMPORTS = /\b(?:from|import)\b[\s(]*"(\.[^"]+\.ts)"/g;
const INDEX = /^(?:[^/]+\/)?index\.ts$/;

const holds = (place: string) => (file: string) => file.startsWith(`${place}/`);

/** Returns the folder of a file, and the folders and files from which it may import. */
function placeOf(file: string) {
  const places = PROGRAMS.flatMap((rows) =>
    rows.flatMap((row, place) => {
      const index = row.folders.findIndex((folder) => holds(posix.join(row.root, folder))(file));
      if (index < 0) return [];
      const sources = [...rows.slice(0, place), { ...row, folders: row.folders.slice(0, index) }];
      return [{ folder: posix.join(row.root, row.folders[index]!), sources }];
    }),
  );
  // Rules for a folder inside another one replace those of the outer folder.
  return places.sort((one, other) => other.folder.length - one.folder.length)[0];
}

function isOpen(target: string, { files = [], folders, root }: Row): boolean {
  return (
    files.some((name) => target === posix.join(root, `${name}.ts`)) ||
    folders.some((name) => {
      const folder = posix.join(root, name);
      return holds(folder)(target) && INDEX.test(target.slice(folder.length + 1));
    })
  );
}

/** Returns a line for each import that breaks the rule. */
export function wrongImports(): string[] {
  const files = ["shared", "src", "updates", "desktop", "local-server"].flatMap((root) =>
    readdirSync(root, { recursive: true, encoding: "utf8" }).map((name) => `${root}/${name.replaceAll("\\", "/")}`),
  );
  return files.flatMap((file) => {
    const place = file.endsWith(".ts") && !TESTS.test(file) ? placeOf(file) : undefined;
    if (!place) return [];
    return [...readFileSync(file, "utf8").matchAll(IMPORTS)]
      .map(([, address]) => posix.join(posix.dirname(file), address!))
      .filter((target) => !holds(place.folder)(target) && !place.sources.some((row) => isOpen(target, row)))
      .map((target) => `${file} may not import ${target}: see the order of the folders in scripts/import-order.ts.`);
  });
}
