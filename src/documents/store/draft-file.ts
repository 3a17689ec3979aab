/** Exports a document as a file, if its text can't be saved. */
import { saveFile } from "../../core/ui/index.ts";
import { type DocumentValue, documentToBlocks } from "../model/index.ts";

/** Downloads the content of a document. */
export function downloadDraft(value: DocumentValue): void {
  const draft = { format: "dovenix-document", version: 1, ...documentToBlocks(value) };
  saveFile("dovenix-document.json", "application/json", JSON.stringify(draft, null, 2));
}
