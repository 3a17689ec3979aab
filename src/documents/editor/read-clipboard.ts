/** Converts pasted or dropped content to blocks. Uses its HTML if that contains more than its text. */
import { hasReferences } from "./bookmark-reference.ts";
import { textToDocumentBlocks } from "./document-text.ts";
import { type ClipboardBlock, htmlToDocumentBlocks, MAX_HTML } from "./html-blocks.ts";

export interface ClipboardDocument {
  readonly blocks: readonly ClipboardBlock[];
  readonly source: "html" | "text" | "nothing";
}

/** Reads the clipboard's content; with `plain`, only its text. */
export function readClipboardDocument(
  data: Pick<DataTransfer, "getData">,
  document: Document,
  { plain = false } = {},
): ClipboardDocument {
  const html = plain ? "" : data.getData("text/html");
  const text = data.getData("text/plain");
  if (html && (html.length <= MAX_HTML || !text)) {
    const blocks = htmlToDocumentBlocks(html.slice(0, MAX_HTML), document, true);
    // Some programs remove the marks of cards from the HTML, but the text still contains them.
    const hasCards = blocks.some(({ type }) => type === "clipboard-bookmark");
    const [first] = blocks;
    // Words pasted into a line keep the spaces that were copied with them.
    if (blocks.length === 1 && first?.type === "paragraph" && first.text && text.trim() === first.text) {
      if (!/[\r\n]/.test(text)) return { blocks: [{ type: "paragraph", text }], source: "html" };
    }
    if (first && (hasCards || !hasReferences(text))) return { blocks, source: "html" };
  }
  if (text) return { blocks: textToDocumentBlocks(text, true), source: "text" };
  return { blocks: [], source: "nothing" };
}
