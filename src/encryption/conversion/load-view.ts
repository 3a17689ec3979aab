/** Loads the view of the conversion on demand, because most pages never need it. */
import type { EncryptionConversionView } from "./conversion-view.ts";

export async function loadConversionView(): Promise<typeof EncryptionConversionView> {
  return (await import("./conversion-view.ts")).EncryptionConversionView;
}
