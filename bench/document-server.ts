/** Measures how long the server needs to save each character in a long text document. */
import { mkdtempSync, rmSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { Database } from "../local-server/database/index.ts";
import { changed, DocumentPage, section } from "../local-server/documents/document-fixture.ts";
import { TestDevice, testServer } from "../local-server/server/test-device.ts";
import type { Figure } from "../scripts/bench.ts";
import type { RowDocument } from "../shared/protocol/index.ts";

/**
 * Registers an account on a server with a temporary database, creates one long document and sends
 * a series of loads and saves through `DocumentPage`. The steps depend on their order: the
 * document has to exist first, and each save has to name the revision the previous answer
 * returned. `time` runs its requests strictly one after another, which keeps that chain intact.
 */
const PARAGRAPHS = 2000;
const TEXT = "A paragraph with some words in it, about as long as most people write them. ".repeat(4);

export async function measure(): Promise<Figure[]> {
  const folder = mkdtempSync(join(tmpdir(), "dovenix-bench-"));
  const database = new Database(join(folder, "accounts.db"));
  const server = testServer({ database, now: Date.now });
  const figures: Figure[] = [];
  const time = async (name: string, times: number, work: (index: number) => Promise<unknown>) => {
    const begin = performance.now();
    for (let index = 0; index < times; index++) await work(index);
    // The mean, not the median, so a single slow request counts: 100 saves that take 250 ms
    // together give 2.5.
    const value = (performance.now() - begin) / times;
    figures.push({ name: `${name}, ${PARAGRAPHS.toLocaleString("en")} paragraphs`, value, unit: "ms" });
  };
  try {
    const device = new TestDevice(server);
    const page = new DocumentPage(device, await device.register("ada"));
    const sections = Array.from({ length: PARAGRAPHS }, (_, index) =>
      section(`s${index}`, TEXT, { after: index ? `s${index - 1}` : null }),
    );
    let revision = 1;
    const save = async (...patch: Parameters<DocumentPage["save"]>[1][number][]) => {
      const answer = await page.save(revision, patch);
      // Without taking over the new revision, the next save would still be based on the old one.
      ({ revision } = (answer as { document: RowDocument }).document);
    };
    await time("adding a document", 1, () => page.create([], { chunks: JSON.stringify({ sections }) }));
    await time("loading it", 20, () => page.load());
    await time("saving one letter", 100, (index) => save(changed("s1000", TEXT + index)));
    // New ids keep these from replacing each other, so the document grows by a hundred paragraphs.
    await time("saving a new paragraph", 100, (index) => save(section(`n${index}`, "", { after: "s1000" })));
    // Passes the latest revision, so nothing has changed since.
    await time("asking for changes", 100, () => page.load(revision));
    return figures;
  } finally {
    server.close();
    database.close();
    rmSync(folder, { recursive: true });
  }
}
