/**
 * Compares the speed of the chain library with that of plain DOM calls, by doing the same work alternately in the same
 * page.
 */
import { chromium } from "playwright";
import { build } from "vite";
import type { Figure } from "../scripts/bench.ts";
import { requireChromium } from "../scripts/chromium.ts";
import type * as library from "../src/core/q/index.ts";

/**
 * Builds the library into a single script, adds it to an empty page and runs pairs of equivalent
 * functions there. `compare` does all the timing inside the page and returns plain numbers, which
 * `measure` turns into ratios. Every round gives both sides a fresh set of rows, so neither works
 * on elements the other has touched.
 */
const ROUNDS = 30;

/** Milliseconds of the fastest round, which is the one least affected by other programs */
interface Times {
  chain: number;
  plain: number;
}

/** Returns the library as a script that sets its exports on the window. */
async function bundle(): Promise<string> {
  // Nothing is written to disk. The `iife` format assigns the exports to a global variable with
  // the given name, which is where `compare` finds them.
  const result = await build({
    configFile: false,
    logLevel: "error",
    define: { __APP_VERSION__: JSON.stringify("bench") },
    build: {
      write: false,
      target: "chrome140",
      lib: { entry: "src/core/q/index.ts", formats: ["iife"], name: "chainLibrary" },
    },
  });
  const [{ output }] = result as unknown as [{ output: [{ code: string }] }];
  return output[0].code;
}

/** Runs in the page */
function compare(rounds: number): Record<string, Times> {
  const { q } = (window as unknown as { chainLibrary: typeof library }).chainLibrary;
  const COUNT = 10_000;

  const rowsByChain = () => {
    const list = q("<div>");
    for (let index = 0; index < COUNT; index++) {
      q('<div class="row">')
        .attr("stack_id", index)
        .append(q('<span class="title">').plainText(`Bookmark ${index}`))
        .appendTo(list);
    }
    return list[0]!;
  };
  const rowsByCalls = () => {
    const list = document.createElement("div");
    for (let index = 0; index < COUNT; index++) {
      const row = document.createElement("div");
      row.className = "row";
      row.setAttribute("stack_id", String(index));
      const title = document.createElement("span");
      title.className = "title";
      title.textContent = `Bookmark ${index}`;
      row.append(title);
      list.append(row);
    }
    return list;
  };

  let fired = 0;
  const count = () => {
    fired++;
  };
  type Work = (rows: HTMLElement[]) => unknown;
  const works: Record<string, [chain: Work, plain: Work]> = {
    "10,000 rows": [rowsByChain, rowsByCalls],
    "a class on and off 10,000 elements": [
      (rows) => q(rows).addClass("on").removeClass("on"),
      (rows) => {
        for (const row of rows) row.classList.add("on");
        for (const row of rows) row.classList.remove("on");
      },
    ],
    "10,000 events bound and fired": [
      (rows) => {
        for (const row of rows) q(row).on("ping", count).trigger("ping");
      },
      (rows) => {
        for (const row of rows) {
          // Both sides share the listener `count`, so `fired` covers them together.
          row.addEventListener("ping", count, true);
          row.dispatchEvent(new Event("ping", { bubbles: true }));
        }
      },
    ],
  };

  // The rows are built and attached before the clock starts. Replacing the old ones also drops the
  // classes and listeners of the previous run. The works that create rows ignore these.
  const timeOf = (work: Work) => {
    const list = rowsByCalls();
    document.body.replaceChildren(list);
    const rows = [...list.children] as HTMLElement[];
    const start = performance.now();
    work(rows);
    return performance.now() - start;
  };
  const times: Record<string, Times> = {};
  for (const [name, [chain, plain]] of Object.entries(works)) {
    const chains: number[] = [];
    const plains: number[] = [];
    for (let round = 0; round < rounds; round++) {
      chains.push(timeOf(chain));
      plains.push(timeOf(plain));
    }
    times[name] = { chain: Math.min(...chains), plain: Math.min(...plains) };
  }
  // Each side has to fire every event exactly once: 30 rounds of 10,000 rows on two sides make
  // 600,000. A different sum means that the two sides didn't do the same work.
  if (fired !== 2 * rounds * COUNT) throw new Error("Some events were lost.");
  return times;
}

export async function measure(): Promise<Figure[]> {
  const code = await bundle();
  const browser = await chromium.launch({ executablePath: requireChromium() });
  try {
    const page = await browser.newPage();
    await page.addScriptTag({ content: code });
    const times = await page.evaluate(compare, ROUNDS);
    return Object.entries(times).map(([name, { chain, plain }]) => ({
      name: `${name} with q`,
      value: chain / plain,
      unit: `times the plain DOM calls (${chain.toFixed(1)} ms beside ${plain.toFixed(1)} ms)`,
    }));
  } finally {
    await browser.close();
  }
}
