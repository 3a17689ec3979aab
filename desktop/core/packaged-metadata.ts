/** What the packager wrote about this build into the application's package description; empty in an unpackaged run. */
import { readFileSync } from "node:fs";
import { join } from "node:path";
import { app } from "electron";
import type { PackagedMetadata } from "../build-config.ts";

function read(): PackagedMetadata {
  if (!app.isPackaged) return {};
  try {
    const description = JSON.parse(readFileSync(join(app.getAppPath(), "package.json"), "utf8"));
    return description.dovenixDesktop ?? {};
  } catch (error) {
    console.warn("Could not read the package description. Using the build's defaults.", error);
    return {};
  }
}

export const packagedMetadata: PackagedMetadata = read();
