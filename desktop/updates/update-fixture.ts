/** For tests of updates: a feed on this machine, and an application that looks installed. */
import { createHash } from "node:crypto";
import { mkdirSync, writeFileSync } from "node:fs";
import { createServer } from "node:http";
import type { AddressInfo } from "node:net";
import { join } from "node:path";
import { pathToFileURL } from "node:url";
import { onTestFinished } from "vitest";

/**
 * The manifest's hash and size describe this text, so a download passes the check only if the feed
 * serves exactly it.
 */
export const INSTALLER = "the new version";

/** Starts a feed that offers version 1.1.0. */
export async function startFeed() {
  // The server reads these fields anew for each request, so a test can swap the installer or hold
  // back the manifest while the application runs.
  const feed = { address: "", requests: 0, installer: INSTALLER, hold: Promise.resolve() };
  const server = createServer(async (request, response) => {
    const path = request.url?.split("?")[0] ?? "";
    if (/\/latest.*\.yml$/.test(path)) {
      feed.requests++;
      // The request is counted before the wait, so a held check already shows in the count.
      await feed.hold;
      // The hash covers the constant, not `feed.installer`. Changing that field therefore produces
      // a damaged download.
      const sha512 = createHash("sha512").update(INSTALLER).digest("base64");
      response.end(
        `version: 1.1.0\nfiles:\n  - url: setup.exe\n    sha512: ${sha512}\n    size: ${INSTALLER.length}\n`,
      );
    } else if (path === "/setup.exe") {
      response.end(feed.installer);
    } else {
      response.writeHead(404).end();
    }
  });
  // Port 0 lets the system choose a free port, so the address can only be composed once the server
  // listens.
  await new Promise<void>((resolve) => server.listen(0, "127.0.0.1", resolve));
  onTestFinished(() => void server.close().closeAllConnections());
  feed.address = `http://127.0.0.1:${(server.address() as AddressInfo).port}`;
  return feed;
}

/** Copies version 1.0.0 to a folder as if it were installed there. */
export function install(folder: string, updateFeedUrl: string): string {
  const main = pathToFileURL(join(import.meta.dirname, "../../build/desktop/main-chromium.js"));
  writeFileSync(join(folder, "package.json"), JSON.stringify({ version: "1.0.0", dovenixDesktop: { updateFeedUrl } }));
  writeFileSync(join(folder, "app-update.yml"), "updaterCacheDirName: dovenix-updater\n");
  writeFileSync(join(folder, "start.mjs"), `await import(${JSON.stringify(main.href)});\n`);
  const settings = join(folder, "Dovenix Dev");
  mkdirSync(settings);
  // Without completed onboarding, the application wouldn't check for updates by itself at startup.
  writeFileSync(join(settings, "desktop-settings.json"), JSON.stringify({ onboardingComplete: true }));
  return join(folder, "start.mjs");
}
