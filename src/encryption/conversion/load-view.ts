/** Loads the conversion's view when it is needed: most pages never do. */
import type { EncryptionConversionView } from "./conversion-view.ts";

export async function loadConversionView(): Promise<typeof EncryptionConversionView> {
  return (await import("./conversion-view.ts")).EncryptionConversionView;
}
