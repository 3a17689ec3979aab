/** `npm start`: builds what changed, starts the account server and opens the application. */
import { startAccountServer } from "./account-server.ts";
import { build } from "./build.ts";
import { hasDisplay, requireChromium } from "./chromium.ts";
import { findElectron } from "./electron.ts";
import { endAll, endAllOnSignals, ended, start } from "./processes.ts";

/** Arguments go on to the application, such as "--windowed" or a deep link. */
export async function main(args: string[]): Promise<void> {
  endAllOnSignals();
  await build();
  const server = await startAccountServer({ DOVENIX_OUTBOX: "1" });
  if (!hasDisplay()) {
    console.log(`There is no display here. Open ${server.address} in a browser.`);
    // The server runs on until it is ended; a second start has nothing left to do.
    return;
  }
  const electron = findElectron();
  const environment = {
    DOVENIX_DESKTOP_CHANNEL: "development",
    ...process.env,
    DOVENIX_SERVER_ADDRESS: server.address,
  };
  const application = electron
    ? start(electron, [...(process.getuid?.() === 0 ? ["--no-sandbox"] : []), "build/desktop/main.js", ...args], {
        env: environment,
      })
    : // A plain Chromium has neither tray nor global shortcut, so a hidden overlay could not be brought back.
      start(process.execPath, ["build/desktop/main-chromium.js", "--windowed", ...args], {
        env: { ...environment, DOVENIX_CHROMIUM: requireChromium() },
      });
  const mail = server.started ? `mail lands in ${server.address}/outbox` : "mail is printed where it was started";
  console.log(`The account server is at ${server.address}; ${mail}`);
  process.exitCode = await ended(application);
  await endAll();
}
