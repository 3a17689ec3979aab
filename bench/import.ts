/**
 * Measures how long it takes to read a file with 50,000 bookmarks and their icons, and to import it into an account.
 */
import { type Figure, median } from "../scripts/bench.ts";
import type {} from "../src/transfer/import/import-client-fixture.ts";
import { startWindows } from "../tests/sync/windows.ts";

const LINKS = 50_000;
const ROUNDS = 5;

/** Runs in the page */
async function measureReading(
  links: number,
  rounds: number,
): Promise<{ own: number[]; browser: number[]; longest: number }> {
  // The icons alone add 760 × 50,000 = 38 million characters to the file. A length divisible by
  // four needs no base64 padding.
  const icon = "A".repeat(760);
  const lines = Array.from(
    { length: links },
    (_, index) =>
      `<DT><A HREF="https://example.org/${index}?a=1&amp;b" ADD_DATE="1" ICON="data:image/png;base64,${icon}">Page &#228; ${index}</A>`,
  );
  const file = `<!DOCTYPE NETSCAPE-Bookmark-file-1>\n<DL><p>\n${lines.join("\n")}\n</DL><p>`;
  const times = { own: [] as number[], browser: [] as number[], longest: 0 };
  for (let round = 0; round < rounds; round++) {
    const start = performance.now();
    // The browser's parser gets a finished string and serves as a comparison. Its result is
    // dropped.
    new DOMParser().parseFromString(file, "text/html");
    times.browser.push(performance.now() - start);
    await new Promise((resolve) => setTimeout(resolve, 200));
    // The observer is created here but starts only after the text is encoded, so neither the
    // browser's parser nor the encoding counts as a long task of the reader.
    const observer = new PerformanceObserver((list) => {
      for (const { duration } of list.getEntries()) times.longest = Math.max(times.longest, duration);
    });
    const bytes = new TextEncoder().encode(file);
    // Ends the task that encoded the text. Otherwise observing would begin within that task, and
    // its duration could be reported too.
    await new Promise((resolve) => setTimeout(resolve, 200));
    observer.observe({ type: "longtask" });
    const begin = performance.now();
    await window.importer.read(bytes);
    times.own.push(performance.now() - begin);
    // Entries are delivered asynchronously, and disconnecting discards those still waiting. The
    // pause lets them arrive first.
    await new Promise((resolve) => setTimeout(resolve, 100));
    observer.disconnect();
  }
  return times;
}

/** Runs in the page. Returns the time of the import, and of the same requests on their own. */
async function measureImport(links: number): Promise<{ all: number; thousands: number[]; server: number }> {
  // Every hundredth link starts a new folder, so 50,000 links are spread over 500 folders of 100
  // links.
  const lines = Array.from(
    { length: links },
    (_, index) =>
      `${index % 100 ? "" : `</DL><DT><H3>Folder ${index}</H3><DL>`}<DT><A HREF="https://x.invalid/${index}">Page</A>`,
  );
  // Two accounts are used, so that the bare requests further down don't add to the account that
  // receives the import.
  const hash = await window.client.register();
  const other = await window.client.register();
  await window.client.open(hash);
  const start = performance.now();
  if (!(await window.importer.importFile(`<DL>${lines.join("")}`))) throw new Error("The import has failed.");
  const all = performance.now() - start;
  const thousands = window.importer.thousands;

  // The same address with the other account's hash in it, so the requests go to the second
  // account.
  const address = window.client.state.url().replace(hash, other);
  // Describes where the next chunk belongs. Each answer replaces it, so the requests have to run
  // one after another.
  let position = { parents: [0], orders: [1], level: 1, last_stack: 0 };
  const begin = performance.now();
  // Sends 30 links per request, which makes 1,667 requests for 50,000 links. They are all plain
  // links at one level, without folders.
  for (let index = 0; index < links; index += 30) {
    const chunk = Array.from({ length: 30 }, () => ({
      type: "link",
      name: "Page",
      link: "https://x.invalid/",
      level: 1,
    }));
    const { level, last_stack, orders, parents } = position;
    const fields = { chunk, parents, orders, level, last_stack };
    const body = new URLSearchParams({ proc: "import_bookmarks", request_id: crypto.randomUUID() });
    // Each field is JSON text of its own within the form, even the plain numbers.
    for (const [name, value] of Object.entries(fields)) body.set(name, JSON.stringify(value));
    const answer = await fetch(address, { method: "POST", body });
    position = (await answer.json()).result;
  }
  return { all, thousands, server: performance.now() - begin };
}

export async function measure(): Promise<Figure[]> {
  const windows = await startWindows({}, "src/transfer/import/import-client-fixture.ts");
  try {
    const page = await windows.open();
    // The function is inserted as source text, so it can't see this module's constants or imports.
    // Anything it needs has to be passed as an argument or be a global of the page.
    const reading = (await page.evaluate(`(${measureReading})(${LINKS}, ${ROUNDS})`)) as Awaited<
      ReturnType<typeof measureReading>
    >;
    const { all, server, thousands } = (await page.evaluate(`(${measureImport})(${LINKS})`)) as Awaited<
      ReturnType<typeof measureImport>
    >;
    return [
      { name: `Reading a file of ${LINKS} links with icons`, value: median(reading.own), unit: "ms" },
      { name: "The same text in DOMParser", value: median(reading.browser), unit: "ms" },
      { name: "Longest task while reading", value: reading.longest, unit: "ms" },
      { name: `Importing ${LINKS} links`, value: all / 1000, unit: "s" },
      { name: "The account server alone", value: server / 1000, unit: "s" },
      { name: "The first thousand", value: thousands[0]!, unit: "ms" },
      { name: "The last thousand", value: thousands.at(-1)!, unit: "ms" },
    ];
  } finally {
    await windows.close();
  }
}
