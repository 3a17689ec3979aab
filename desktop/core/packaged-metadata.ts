/**
 * The metadata that was added to the application's package.json when this build was packaged. Empty if it isn't
 * packaged.
 */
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
