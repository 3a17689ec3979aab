/** What is pasted or dropped, as blocks: from its HTML if that says more than its text. */
import { hasReferences } from "./bookmark-reference.ts";
import { textToDocumentBlocks } from "./document-text.ts";
import { type ClipboardBlock, htmlToDocumentBlocks, MAX_HTML } from "./html-blocks.ts";

export interface ClipboardDocument {
  readonly blocks: readonly ClipboardBlock[];
  readonly source: "html" | "text" | "nothing";
}

/** Reads the clipboard's content; `plain` takes its text alone. */
export function readClipboardDocument(
  data: Pick<DataTransfer, "getData">,
  document: Document,
  { plain = false } = {},
): ClipboardDocument {
  const html = plain ? "" : data.getData("text/html");
  const text = data.getData("text/plain");
  if (html && (html.length <= MAX_HTML || !text)) {
    const blocks = htmlToDocumentBlocks(html.slice(0, MAX_HTML), document, true);
    // Some programs drop the marks of cards from the HTML: then the text still has them.
    const hasCards = blocks.some(({ type }) => type === "clipboard-bookmark");
    const [first] = blocks;
    // Words that go into a line keep the blanks that were copied with them.
    if (blocks.length === 1 && first?.type === "paragraph" && first.text && text.trim() === first.text) {
      if (!/[\r\n]/.test(text)) return { blocks: [{ type: "paragraph", text }], source: "html" };
    }
    if (first && (hasCards || !hasReferences(text))) return { blocks, source: "html" };
  }
  if (text) return { blocks: textToDocumentBlocks(text, true), source: "text" };
  return { blocks: [], source: "nothing" };
}
