/** Inserts pasted or dropped content into the text. */
import type { DocumentBlock } from "../model/index.ts";
import type { ContinuousEditor } from "./continuous-editor.ts";
import { sameSelection } from "./editor-fields.ts";
import type { ClipboardBookmark, EditingRange } from "./editor-types.ts";
import type { ClipboardBlock } from "./html-blocks.ts";
import { readClipboardDocument } from "./read-clipboard.ts";

const MAX_PASTED = 10_000;

/** Converts pasted cards into bookmarks if the document knows their reference, and into text otherwise. */
async function openCards(editor: ContinuousEditor, blocks: readonly ClipboardBlock[]): Promise<DocumentBlock[]> {
  const open = async (block: ClipboardBookmark): Promise<DocumentBlock> =>
    (await editor.bookmarks?.resolveClipboardReference(block.reference, block)) ?? {
      type: "paragraph",
      text: block.text,
    };
  return Promise.all(
    blocks.slice(0, MAX_PASTED).map((block) => (block.type === "clipboard-bookmark" ? open(block) : block)),
  );
}

const isPlain = (blocks: readonly ClipboardBlock[]): blocks is readonly DocumentBlock[] =>
  blocks.every(({ type }) => type !== "clipboard-bookmark");

/** Inserts pasted or dropped content, at the selection unless `place` is given. */
export async function transfer(
  editor: ContinuousEditor,
  event: Event,
  data: DataTransfer,
  place?: EditingRange,
): Promise<void> {
  event.preventDefault();
  if (editor.readOnly) return;
  try {
    const { blocks, source } = readClipboardDocument(data, editor.document);
    editor.trace("transfer", event, "read", { source, count: blocks.length });
    if (isPlain(blocks)) {
      editor.insert(blocks, place);
      return;
    }
    const { value } = editor;
    const selection = editor.selection();
    const { activeElement } = editor.document;
    const opened = await openCards(editor, blocks);
    const isCurrent =
      !editor.destroyed &&
      editor.value === value &&
      editor.document.activeElement === activeElement &&
      sameSelection(editor.selection(), selection);
    if (isCurrent) editor.insert(opened, place);
  } catch (error) {
    console.error(error);
    editor.trace("transfer", event, "blocked", { message: String(error) });
  }
}
