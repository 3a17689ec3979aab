/** `npm run server`: only starts the account server. */
import { startAccountServer } from "./account-server.ts";
import { build } from "./build.ts";
import { endAllOnSignals } from "./processes.ts";

export async function main(): Promise<void> {
  endAllOnSignals();
  await build();
  const { address } = await startAccountServer();
  console.log(`The account server is at ${address}`);
}
