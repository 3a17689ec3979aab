/** Measures whether a folder with 10,000 links scrolls as smoothly while a video is playing as without one. */
import { readFile } from "node:fs/promises";
import { chromium, type Page } from "playwright";
import { type Figure, median } from "../scripts/bench.ts";
import type { ImportPosition } from "../shared/protocol/index.ts";
import { browserOptions } from "../tests/browser.ts";
import { startScratchServer } from "../tests/scratch-server.ts";
import { longestTaskOf } from "./lists.ts";

const LINKS = 10_000;
/**
 * An import request carries at most this many items. The film, the folder and 10,000 links make
 * 10,002 items, so 101 requests are needed when every chunk is accepted whole.
 */
const BATCH = 100;
const ROUNDS = 3;
const FILM = "https://films.example/film.webm";
/** As fast as a mouse wheel, through rows that are already built */
const SCROLL = `
  const { scrollElement: list } = document.querySelector("#menuStack");
  for (let step = 0; step < 100; step++) {
    list.scrollTop += 400;
    await new Promise((done) => requestAnimationFrame(() => setTimeout(done)));
  }
  list.scrollTop = 0;`;

/** Runs in the page: creates an account with a video and a large folder, and returns the account's address. */
async function fillAccount([links, batch, film]: readonly [number, number, string]): Promise<string> {
  // Every value is turned into text with String, so arrays have to be passed as JSON strings. The
  // paths are relative, which works because the page is already on the server's address.
  const post = async (path: string, fields: Record<string, unknown>) => {
    const body = new URLSearchParams(Object.entries(fields).map(([name, value]) => [name, String(value)]));
    return (await fetch(path, { method: "POST", body })).json();
  };
  const person = { name: "bench", email: "bench@example.org", pass: "a long password" };
  const { hash } = await post("/accounts", { proc: "register", ...person });
  const account = `/bookmarks/index/acc/${hash}`;
  for (const proc of ["onboarded", "starting_choices_dismiss", "mediaEmbed"]) await post(account, { proc, value: 1 });
  await post(account, { proc: "theme_first_run_complete", theme_system_enabled: 1, theme_id: "", status: "skipped" });
  // The request that allows the provider sends back the epoch from this answer, so the read has to
  // come first.
  const { mediaEmbedConsent } = await post(account, { proc: "mediaEmbedConsent", action: "read" });
  const { epoch } = mediaEmbedConsent;
  await post(account, { proc: "mediaEmbedConsent", action: "allow", provider: "directVideo", epoch });

  // Items carry only a level, no parent, so their order defines the tree: the links at level 2
  // have to follow the folder at level 1 directly.
  const items = [
    { type: "link", name: "Film", level: 1, link: film },
    { type: "folder", name: "Large", level: 1 },
    ...Array.from({ length: links }, (_, place) => {
      return { type: "link", name: `Link ${place}`, level: 2, link: `https://example.org/${place}` };
    }),
  ];
  // Where the next chunk continues. Each answer replaces it, because the second chunk starts with
  // links at level 2 and doesn't contain their folder.
  let position: ImportPosition = { parents: [0], orders: [1], level: 1, last_stack: 0 };
  for (let done = 0; done < items.length; ) {
    const chunk = JSON.stringify(items.slice(done, done + batch));
    const { level, last_stack, orders, parents } = position;
    const lists = { parents: JSON.stringify(parents), orders: JSON.stringify(orders) };
    const { result } = await post(account, { proc: "import_bookmarks", chunk, ...lists, level, last_stack });
    position = result;
    // Advances by what the server took, not by the batch size: if it accepts 60 of 100 items, the
    // next chunk starts with the 61st.
    done += result.accepted;
  }
  return `/${hash}`;
}

async function measureScroll(page: Page): Promise<number> {
  const longest: number[] = [];
  // An unmeasured run first, so that the rounds pass rows that are already built. A run moves down
  // by up to 100 × 400 = 40,000 pixels and ends at the top, where the next one starts.
  await page.evaluate(`(async () => { ${SCROLL} })()`);
  for (let round = 0; round < ROUNDS; round++) {
    longest.push(await longestTaskOf(page.context().browser()!, page, SCROLL));
  }
  return median(longest);
}

export async function measure(): Promise<Figure[]> {
  const [server, browser, film] = await Promise.all([
    startScratchServer(),
    chromium.launch(browserOptions()),
    readFile(new URL("samples/film.webm", import.meta.url)),
  ]);
  try {
    const page = await browser.newPage({ viewport: { width: 1280, height: 800 } });
    // Has to be registered before the film is opened. The address is then answered from the local
    // sample and no network is involved.
    await page.route(FILM, (route) => route.fulfill({ contentType: "video/webm", body: film }));
    await page.goto(`${server.address}/accounts`);
    // Playwright sends the function to the page as source text, so it can't see this module's
    // constants and gets them as an argument.
    const path = await page.evaluate(fillAccount, [LINKS, BATCH, FILM] as const);
    await page.goto(server.address + path);
    const play = page.locator('.media-controls [data-control="play"]');
    const open = async (name: string) => page.locator("#menuStack .menuItem", { hasText: name }).first().click();

    await open("Large");
    await page.locator("#menuStack > .menuList").nth(1).locator(".menuItem").first().waitFor();
    const still = await measureScroll(page);

    await open("Film");
    await play.first().click();
    // Looping keeps a short film from ending during the scrolling. Measuring starts only once the
    // video has left its paused state.
    await page.locator("video").evaluate(async (video: HTMLVideoElement) => {
      video.loop = true;
      while (video.paused) await new Promise((resolve) => setTimeout(resolve, 50));
    });
    await open("Large");
    await page.locator("#menuStack > .menuList").nth(1).locator(".menuItem").first().waitFor();
    const playing = await measureScroll(page);
    // Checked after the rounds, because a video that stopped meanwhile would make the second
    // figure meaningless.
    if (await page.locator("video").evaluate((video: HTMLVideoElement) => video.paused)) {
      throw new Error("The video has stopped.");
    }
    return [
      { name: "scrolling 10,000 links: longest task", value: still, unit: "ms" },
      { name: "the same while a film plays", value: playing, unit: "ms" },
    ];
  } finally {
    await browser.close();
    await server.close();
  }
}
