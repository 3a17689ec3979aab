/**
 * How the texts of a browser login belong together. Whoever wants to sign in keeps a secret, the verifier. The server and
 * the browser where somebody approves the login only get to see what is derived from it, until the login is approved.
 */

const REQUEST_WORD = "dovenix-browser-auth-request-v2";

async function digest(text: string): Promise<string> {
  return base64Url(new Uint8Array(await crypto.subtle.digest("SHA-256", new TextEncoder().encode(text))));
}

/** Bytes as letters that an address can hold. */
export function base64Url(bytes: Uint8Array): string {
  return btoa(String.fromCharCode(...bytes))
    .replaceAll("+", "-")
    .replaceAll("/", "_")
    .replace(/=+$/, "");
}

/** What the server gets when the login begins. */
export function challengeOf(verifier: string): Promise<string> {
  return digest(verifier);
}

/** What names the login, also in the address where it is approved. */
export function requestIdOf(challenge: string): Promise<string> {
  return digest(`${REQUEST_WORD}\0${challenge}`);
}
