/** Loads the choice of encryption when the onboarding reaches it. */
import type { EncryptionChoiceDialog } from "./choice-dialog.ts";

export async function loadEncryptionChoice(): Promise<typeof EncryptionChoiceDialog> {
  return (await import("./choice-dialog.ts")).EncryptionChoiceDialog;
}
