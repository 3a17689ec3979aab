/** Opens addresses and files in other programs. In tests, this is only recorded. */
import { spawn } from "node:child_process";
import { record } from "./records.ts";

const OPENERS: Partial<Record<NodeJS.Platform, [program: string, ...args: string[]]>> = {
  darwin: ["/usr/bin/open"],
  win32: ["rundll32.exe", "url.dll,FileProtocolHandler"],
};

let refused = false;

/** Simulates a system that can't open addresses, because no browser is installed. */
export function refuseExternalAddresses(refuse: boolean): void {
  refused = refuse;
}

export const shell = {
  openExternal(address: string): Promise<void> {
    record("shell.openExternal", address);
    if (refused) return Promise.reject(new Error("Failed to open: no program opens this address."));
    if (process.send) return Promise.resolve();
    const [program, ...args] = OPENERS[process.platform] ?? ["xdg-open"];
    return new Promise((resolve, reject) => {
      const opener = spawn(program, [...args, address], { stdio: "ignore", detached: true });
      opener.once("error", reject).once("spawn", resolve);
      opener.unref();
    });
  },
};
