/**
 * The editor of text documents on its own, with cards that show their reference: `npx vite tests/pages/documents`.
 * "?dim" and "?light" choose a theme, "?readonly" turns editing off, "?paragraphs=2000" shows a long document, and
 * together with "plain" the same text in a plain editable element.
 */
import "./documents.css";
import { ContinuousEditor, type EditorBookmarks } from "../../../src/documents/editor/index.ts";
import { SectionControls } from "../../../src/documents/panel/section-controls.ts";
import { SectionTypeMenu } from "../../../src/documents/panel/section-type-menu.ts";
import { documentLabels } from "../../../src/documents/store/document-labels.ts";
import { longDocument, sampleDocument } from "./sample-document.ts";

const parameters = new URLSearchParams(location.search);
for (const theme of ["dim", "light"]) {
  for (const element of [document.documentElement, document.body]) {
    element.classList.toggle(theme, parameters.has(theme));
  }
}

/** Instead of an encrypted reference, this returns the id in a text of the correct length. */
const referenceOf = (bookmarkId: number) => `${bookmarkId}`.padStart(48, "0");

const bookmarks: EditorBookmarks = {
  renderCard(card, { title, url }, remove) {
    const name = Object.assign(document.createElement("strong"), { textContent: title || url });
    const button = Object.assign(document.createElement("button"), {
      type: "button",
      textContent: "×",
      onclick: remove,
    });
    card.replaceChildren(name, ` ${url} `, ...(remove ? [button] : []));
  },
  release: () => {},
  clipboardBlock: (_card, { bookmarkId, title, url }) => {
    return { type: "bookmark", title, url, reference: referenceOf(bookmarkId) };
  },
  resolveClipboardReference: async (reference, { title, url }) => {
    return url ? { type: "bookmark", bookmarkId: Number(reference), title, url } : null;
  },
  chooseBookmark: () => undefined,
  closePicker: () => {},
};

const paragraphs = Number(parameters.get("paragraphs"));
const value = paragraphs ? longDocument(paragraphs) : sampleDocument;
const sheet = Object.assign(document.createElement("section"), { className: "menuList" });
document.querySelector("main")!.append(sheet);
const labels = documentLabels();
const editor = new ContinuousEditor({
  document,
  value,
  bookmarks,
  readOnly: parameters.has("readonly"),
  labels: { document: "Dokument", headline: "Titel", checklist: "Erledigt" },
  createControls: (core) => new SectionControls(core, new SectionTypeMenu(labels), labels),
});
sheet.append(editor.container);
if (parameters.has("plain")) {
  const plain = editor.container.cloneNode(true) as HTMLElement;
  plain.querySelector(".continuous-editor-tools")?.remove();
  editor.destroy();
  sheet.append(plain);
}
Object.assign(window, { editor });
document.body.dataset.ready = "";
