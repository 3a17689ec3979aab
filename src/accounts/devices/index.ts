/** What others may use of `src/accounts/devices/`. Its dialogs are loaded when somebody needs them. */

export { requestQrAuth } from "./request-qr-auth.ts";

/**
 * Asks for the code that the login of this account waits for, and resolves with whether it is signed in then: false when somebody has
 * left the dialog. `url` is the account's endpoint.
 */
export async function enterCode(email: string, url: string): Promise<boolean> {
  const { EnterCodeDialog } = await import("./enter-code-dialog.ts");
  return new Promise((resolve, reject) => {
    void EnterCodeDialog.waitForClose().then(() => resolve(true));
    EnterCodeDialog.open(email, { url, onLeave: () => resolve(false) }).catch(reject);
  });
}
