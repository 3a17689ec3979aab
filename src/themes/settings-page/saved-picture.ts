/** The small picture by which people know a theme that they have saved. */
import { optimizeImage } from "../../core/images/index.ts";
import { fetchPicture } from "./write-look.ts";

/** The whole list of saved themes travels with each change. */
const MOST_BYTES = 30 * 1024;

/** A copy of what shows the present look, as a data address; "" where nothing does. */
export async function copyLookPicture(address: string): Promise<string> {
  if (!address) return "";
  try {
    const size = { maxWidth: 400, maxHeight: 250, targetBytes: MOST_BYTES, maxQuality: 0.8, qualityDecrement: 0.1 };
    const picture = address.startsWith("data:") ? address : await fetchPicture(address);
    const result = await optimizeImage(picture, { ...size, allowedFormats: ["image/jpeg"] });
    return result.ok ? result.data : "";
  } catch (error) {
    console.warn("[Dovenix Theme] A saved theme goes without its picture.", error);
    return "";
  }
}
