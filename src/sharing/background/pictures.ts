/** The background picture, as the settings store it */
import type { BackgroundPicture } from "../../../shared/protocol/index.ts";
import { saveSetting } from "../../server/state/index.ts";

/** Parses a stored picture. Older ones only contain the address. */
export function readPicture(value: unknown): (Partial<BackgroundPicture> & { full: string }) | undefined {
  if (typeof value !== "string" || !value) return undefined;
  try {
    const picture = JSON.parse(value) as Partial<BackgroundPicture> | null;
    return typeof picture?.full === "string" && picture.full ? { ...picture, full: picture.full } : undefined;
  } catch {
    return undefined;
  }
}

/** Sets the background picture, here immediately, and in all other windows. */
export function choosePicture(picture: BackgroundPicture): void {
  void saveSetting("background-image", JSON.stringify(picture));
}
