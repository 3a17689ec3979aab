/**
 * Measures how quickly lists find out which of 50,000 addresses are playable, compared with only parsing them in the
 * same page.
 */
import { chromium } from "playwright";
import { build } from "vite";
import type { Figure } from "../scripts/bench.ts";
import { requireChromium } from "../scripts/chromium.ts";
import type * as library from "../src/media/embeds/registry.ts";

const ADDRESSES = 50_000;
const ROUNDS = 25;

/** Returns the registry as a script that sets its exports on the window. */
async function bundle(): Promise<string> {
  const result = await build({
    configFile: false,
    logLevel: "error",
    define: { __APP_VERSION__: JSON.stringify("bench") },
    build: {
      write: false,
      target: "chrome140",
      lib: { entry: "src/media/embeds/registry.ts", formats: ["iife"], name: "registry" },
    },
  });
  const [{ output }] = result as unknown as [{ output: [{ code: string }] }];
  return output[0].code;
}

/**
 * Returns typical addresses: mostly web pages, some of them on sites that also have players, and one in ten that is
 * playable.
 */
function makeAddresses(): string[] {
  const kinds = [
    (index: number) => `https://www.example${index % 900}.com/articles/2026/${index}/a-walk-along-the-harbour`,
    (index: number) => `https://shop${index % 90}.example.org/products?id=${index}&colour=blue&size=l#reviews`,
    (index: number) => `https://github.com/user${index % 300}/project${index}/issues/${index}`,
    (index: number) => `https://en.wikipedia.org/wiki/Harbour_${index}_(disambiguation)`,
    (index: number) => `https://www.reddit.com/r/harbours/top/?t=${index}`,
    (index: number) =>
      `https://news${index % 70}.example.com/world/europe/${index}.html?utm_source=feed&utm_medium=rss`,
    (index: number) => `http://intranet.example:8080/wiki/display/TEAM${index}/Home`,
    (index: number) => `https://docs.example.com/document/d/${index}x7Gh2kLmNoPqRsTuVwXyZ/edit?usp=sharing`,
    (index: number) => `https://medium.com/@writer${index % 50}/how-harbours-grow-${index}`,
    (index: number) =>
      index % 20 < 10
        ? `https://www.youtube.com/watch?v=${String(index).padStart(11, "a")}`
        : `https://films.example.org/${index}.mp4`,
  ];
  return Array.from({ length: ADDRESSES }, (_, index) => kinds[index % kinds.length]!(index));
}

/** Runs in the page. Returns milliseconds of the fastest round, which is the one least affected by other programs. */
function compare([addresses, rounds]: [string[], number]): { detect: number; read: number; found: number } {
  const { detectEmbed } = (window as unknown as { registry: typeof library }).registry;
  const times = { detect: Number.POSITIVE_INFINITY, read: Number.POSITIVE_INFINITY, found: 0 };
  for (let round = 0; round < rounds; round++) {
    const begin = performance.now();
    times.found = 0;
    for (const address of addresses) if (detectEmbed(address)) times.found++;
    const middle = performance.now();
    for (const address of addresses) new URL(address);
    times.detect = Math.min(times.detect, middle - begin);
    times.read = Math.min(times.read, performance.now() - middle);
  }
  return times;
}

export async function measure(): Promise<Figure[]> {
  const browser = await chromium.launch({ executablePath: requireChromium() });
  try {
    const page = await browser.newPage();
    await page.addScriptTag({ content: await bundle() });
    const { detect, found, read } = await page.evaluate(compare, [makeAddresses(), ROUNDS] as [string[], number]);
    if (found !== ADDRESSES / 10) throw new Error(`${found} addresses play.`);
    return [
      { name: "50,000 addresses: which of them play", value: detect, unit: "ms" },
      { name: "50,000 addresses: the same, compared with reading each once", value: detect / read, unit: "times" },
    ];
  } finally {
    await browser.close();
  }
}
