/** The thumbnail of a saved theme */
import { optimizeImage } from "../../core/images/index.ts";
import { fetchPicture } from "./write-look.ts";

/** Small, because the whole list of saved themes is sent with each change */
const MAX_BYTES = 30 * 1024;

/** A copy of the picture of the current look, as a data URL; "" if there is none */
export async function copyLookPicture(address: string): Promise<string> {
  if (!address) return "";
  try {
    const size = { maxWidth: 400, maxHeight: 250, targetBytes: MAX_BYTES, maxQuality: 0.8, qualityDecrement: 0.1 };
    const picture = address.startsWith("data:") ? address : await fetchPicture(address);
    const result = await optimizeImage(picture, { ...size, allowedFormats: ["image/jpeg"] });
    return result.ok ? result.data : "";
  } catch (error) {
    console.warn("[Dovenix Theme] A saved theme is stored without its picture.", error);
    return "";
  }
}
