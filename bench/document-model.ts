/**
 * Measures how much time a character in a long text document costs in addition to drawing it, and how much of the
 * document is sent to save it.
 */
import { type Figure, median } from "../scripts/bench.ts";
import {
  type DocumentValue,
  describeSectionChanges,
  diffDocumentRows,
  mergeDocumentValues,
  normalizeDocumentValue,
  splitDocumentRows,
  storedRowThresholds,
} from "../src/documents/model/index.ts";

/**
 * Calls the functions of the document model directly, without a page or server, and replaces the
 * middle paragraph a hundred times. Every pass times two groups of calls: those for a typed
 * letter, which compare with the previous value, and those for a save, which compare with the
 * snapshot taken at the start.
 */
const PARAGRAPHS = 2000;
const LETTERS = 100;

/**
 * Suits synchronous work only, as a promise wouldn't be awaited.
 */
function timeOf(work: () => void): number {
  const start = performance.now();
  work();
  return performance.now() - start;
}

export async function measure(): Promise<Figure[]> {
  const text = "Some words of a paragraph like any other. ".repeat(10);
  const sections = Array.from(
    { length: PARAGRAPHS },
    (_, index) => ({ id: `${index}`, type: "paragraph", text }) as const,
  );
  const stored = normalizeDocumentValue({ title: "", sections });
  const snapshot = { rows: splitDocumentRows(stored, [], storedRowThresholds), value: stored };
  let value: DocumentValue = stored;
  let rows = 0;
  const letters: number[] = [];
  const saves: number[] = [];
  for (let letter = 0; letter < LETTERS; letter++) {
    const before = value;
    // `with` copies the array and leaves `before` intact for the comparison. The number is added
    // to the original text, not to the last one, so pass 12 ends in "12".
    const typed = before.sections.with(PARAGRAPHS / 2, {
      id: `${PARAGRAPHS / 2}`,
      type: "paragraph",
      text: text + letter,
    });
    letters.push(
      timeOf(() => {
        value = normalizeDocumentValue({ title: "", sections: typed });
        describeSectionChanges(before, value);
        splitDocumentRows(value, snapshot.rows, storedRowThresholds);
      }),
    );
    saves.push(
      timeOf(() => {
        // The snapshot never advances, so each pass computes the save of one changed paragraph.
        // The count reported is that of the last pass.
        rows = diffDocumentRows(snapshot, value).sections.flatMap((section) => section.upsert).length;
        mergeDocumentValues(stored, value, stored);
      }),
    );
  }
  return [
    { name: "document of 2,000 paragraphs: the values of a letter", value: median(letters), unit: "ms" },
    { name: "document of 2,000 paragraphs: what its save computes", value: median(saves), unit: "ms" },
    { name: "document of 2,000 paragraphs: what the save of a letter sends", value: rows, unit: "rows" },
  ];
}
