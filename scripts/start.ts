/** `npm start`: builds what has changed, starts the account server and opens the application. */
import { startAccountServer } from "./account-server.ts";
import { build } from "./build.ts";
import { hasDisplay, requireChromium } from "./chromium.ts";
import { findElectron } from "./electron.ts";
import { endAll, endAllOnSignals, ended, start } from "./processes.ts";

/** Arguments are passed to the application, such as "--windowed" or a deep link. */
export async function main(args: string[]): Promise<void> {
  endAllOnSignals();
  await build();
  const withWindows = hasDisplay();
  // Before the server is started, because it would keep running if there is no program for the windows.
  const electron = withWindows ? findElectron() : "";
  const chromium = withWindows && !electron ? requireChromium() : "";
  const server = await startAccountServer({ DOVENIX_OUTBOX: "1" });
  if (!withWindows) {
    console.log(`There is no display. Open ${server.address} in a browser.`);
    // The server keeps running until it is ended, so this process has nothing left to do.
    return;
  }
  const environment = {
    DOVENIX_DESKTOP_CHANNEL: "development",
    ...process.env,
    DOVENIX_SERVER_ADDRESS: server.address,
  };
  const application = electron
    ? // Started by the name of its script, the application would have the version of Electron.
      start(electron, [...(process.getuid?.() === 0 ? ["--no-sandbox"] : []), ".", ...args], { env: environment })
    : // The Chromium runtime has neither a tray nor global shortcuts, so a hidden overlay could not be shown again.
      start(process.execPath, ["build/desktop/main-chromium.js", "--windowed", ...args], {
        env: { ...environment, DOVENIX_CHROMIUM: chromium },
      });
  const mail = server.started
    ? `its mail is listed at ${server.address}/outbox`
    : "its mail is printed where it was started";
  console.log(`The account server is at ${server.address}; ${mail}`);
  process.exitCode = await ended(application);
  await endAll();
}
