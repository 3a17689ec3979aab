/** The account server for which a release is made. Installed applications always use this one. */
import { isTrustedAddress, normalizeChannel } from "../build-config.ts";

/** Domain names that are reserved for examples */
const PLACEHOLDER = /(?:^|\.)example(?:\.(?:com|net|org))?$/;

/** Returns the address in `DOVENIX_SERVER_ADDRESS`. Fails with instructions if it can't be used. */
export function requireServerAddress(channel: unknown, env: NodeJS.ProcessEnv = process.env): string {
  const address = env["DOVENIX_SERVER_ADDRESS"]?.replace(/\/+$/, "");
  if (!isTrustedAddress(address, normalizeChannel(channel)) || PLACEHOLDER.test(new URL(address!).hostname)) {
    throw new Error(
      "Set DOVENIX_SERVER_ADDRESS to the https address of the account server that this release is for. Domains that are reserved for examples aren't accepted.",
    );
  }
  return address!;
}
