/** What the account server needs for an account of 50,000 bookmarks: to hand it out whole, and to store one more. */
import { mkdtemp, rm } from "node:fs/promises";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { SEED_ACCOUNT } from "../local-server/seed.ts";
import type { Figure } from "../scripts/bench.ts";
import { endAll, firstLine, start } from "../scripts/processes.ts";
import { HEADERS } from "../src/server/headers.ts";

const BOOKMARKS = 50_000;
const ROUNDS = 9;

async function median(measured: () => Promise<unknown>): Promise<number> {
  const times: number[] = [];
  for (let round = 0; round < ROUNDS; round++) {
    const begin = performance.now();
    await measured();
    times.push(performance.now() - begin);
  }
  return times.sort((one, other) => one - other)[Math.floor(ROUNDS / 2)]!;
}

export async function measure(): Promise<Figure[]> {
  const folder = await mkdtemp(join(tmpdir(), "dovenix-bench-"));
  const server = start(process.execPath, ["build/local-server/main.js"], {
    stdio: ["ignore", "pipe", "pipe"],
    env: { ...process.env, DOVENIX_PORT: "0", DOVENIX_DATA: folder, DOVENIX_SEED: String(BOOKMARKS) },
  });
  try {
    const [, address = ""] = await firstLine(server, /^Listening on (\S+)$/);
    let session = "";
    const post = async (path: string, fields: Record<string, string>) => {
      const headers = { [HEADERS.nativeSession]: "1", [HEADERS.session]: session };
      const answer = await fetch(address + path, { method: "POST", headers, body: new URLSearchParams(fields) });
      session = answer.headers.get(HEADERS.session) ?? session;
      return Buffer.from(await answer.arrayBuffer());
    };
    const { email, pass } = SEED_ACCOUNT;
    const { hash } = JSON.parse(String(await post("/accounts", { proc: "login", email, pass })));
    const endpoint = `/bookmarks/index/acc/${hash}`;
    const { sync, stack } = JSON.parse(String(await post(endpoint, { proc: "load" })));
    const parent_id = Object.keys(stack).at(-1) ?? "0";
    const add = { proc: "new", parent_id, order_id: "1", is_url: "true", nickname: "Page", value: "x%253A", sync };
    return [
      {
        name: "load answer of 50,000 bookmarks",
        value: await median(() => post(endpoint, { proc: "load" })),
        unit: "ms",
      },
      { name: "one add, stored and answered", value: await median(() => post(endpoint, add)), unit: "ms" },
    ];
  } finally {
    await endAll();
    await rm(folder, { recursive: true, force: true });
  }
}
