/** The account server that a release is made for. Installed applications ask it for as long as they live. */
import { isTrustedAddress, normalizeChannel } from "../build-config.ts";

/** Names that stand for no machine */
const PLACEHOLDER = /(?:^|\.)example(?:\.(?:com|net|org))?$/;

/** The address in `DOVENIX_SERVER_ADDRESS`. Fails with what to do while it names no server that can be asked. */
export function requireServerAddress(channel: unknown, env: NodeJS.ProcessEnv = process.env): string {
  const address = env["DOVENIX_SERVER_ADDRESS"]?.replace(/\/+$/, "");
  if (!isTrustedAddress(address, normalizeChannel(channel)) || PLACEHOLDER.test(new URL(address!).hostname)) {
    throw new Error("Set DOVENIX_SERVER_ADDRESS to the https address of the account server that this release is for.");
  }
  return address!;
}
