/** The privacy dialog, which is loaded when it is first opened */
import type { PrivacyDialog } from "../../server/state/index.ts";

export async function loadPrivacyDialog(): Promise<PrivacyDialog> {
  return (await import("./privacy-dialog.ts")).privacyDialog;
}
