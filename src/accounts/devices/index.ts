/** Signing in on other devices, and the code that a login may ask for. The dialogs are loaded when they are needed. */
export { requestQrAuth } from "./request-qr-auth.ts";

/**
 * Asks for the code that the sign-in of this account requires. Resolves with whether the account is signed in: false if
 * the user has closed the dialog. `url` is the account's endpoint.
 */
export async function enterCode(email: string, url: string): Promise<boolean> {
  const { EnterCodeDialog } = await import("./enter-code-dialog.ts");
  return new Promise((resolve, reject) => {
    void EnterCodeDialog.waitForClose().then(() => resolve(true));
    EnterCodeDialog.open(email, { url, onLeave: () => resolve(false) }).catch(reject);
  });
}
