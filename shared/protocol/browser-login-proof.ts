/**
 * The secrets of a login by browser. The application that wants to sign in keeps a secret, the verifier. Until the
 * login has been approved, the server and the browser only know values that are derived from it.
 */

const REQUEST_WORD = "dovenix-browser-auth-request-v2";

async function digest(text: string): Promise<string> {
  return base64Url(new Uint8Array(await crypto.subtle.digest("SHA-256", new TextEncoder().encode(text))));
}

/** Encodes bytes so that they can be part of an address. */
export function base64Url(bytes: Uint8Array): string {
  return btoa(String.fromCharCode(...bytes))
    .replaceAll("+", "-")
    .replaceAll("/", "_")
    .replace(/=+$/, "");
}

/** Returns the text that is sent to the server when the login starts. */
export function challengeOf(verifier: string): Promise<string> {
  return digest(verifier);
}

/** Returns the id of the login, which is also part of the address where it is approved. */
export function requestIdOf(challenge: string): Promise<string> {
  return digest(`${REQUEST_WORD}\0${challenge}`);
}
