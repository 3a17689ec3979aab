/** The picture behind the lists as the settings keep it. */
import type { BackgroundPicture } from "../../../shared/protocol/index.ts";
import { saveSetting } from "../../server/state/index.ts";

/** Reads a stored picture. Older ones have no more than the address. */
export function readPicture(value: unknown): (Partial<BackgroundPicture> & { full: string }) | undefined {
  if (typeof value !== "string" || !value) return undefined;
  try {
    const picture = JSON.parse(value) as Partial<BackgroundPicture> | null;
    return typeof picture?.full === "string" && picture.full ? { ...picture, full: picture.full } : undefined;
  } catch {
    return undefined;
  }
}

/** Puts a picture behind the lists, here at once and wherever else they are open. */
export function choosePicture(picture: BackgroundPicture): void {
  void saveSetting("background-image", JSON.stringify(picture));
}
