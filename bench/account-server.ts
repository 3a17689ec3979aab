/** What the account server needs for an account of 50,000 bookmarks: to hand it out whole, and to store one more. */
import { SEED_ACCOUNT } from "../local-server/seed/index.ts";
import { type Figure, median } from "../scripts/bench.ts";
import { HEADERS } from "../shared/protocol/headers.ts";
import { startScratchServer } from "../tests/scratch-server.ts";

const BOOKMARKS = 50_000;
const ROUNDS = 9;

async function time(measured: () => Promise<unknown>): Promise<number> {
  const times: number[] = [];
  for (let round = 0; round < ROUNDS; round++) {
    const begin = performance.now();
    await measured();
    times.push(performance.now() - begin);
  }
  return median(times);
}

export async function measure(): Promise<Figure[]> {
  const server = await startScratchServer({ DOVENIX_SEED: String(BOOKMARKS) });
  try {
    let session = "";
    const post = async (path: string, fields: Record<string, string>) => {
      const headers = { [HEADERS.nativeSession]: "1", [HEADERS.session]: session };
      const answer = await fetch(server.address + path, { method: "POST", headers, body: new URLSearchParams(fields) });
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
        value: await time(() => post(endpoint, { proc: "load" })),
        unit: "ms",
      },
      { name: "one add, stored and answered", value: await time(() => post(endpoint, add)), unit: "ms" },
    ];
  } finally {
    await server.close();
  }
}
