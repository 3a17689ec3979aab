/** Shows documents for tests. They are written as text, with "|" at the caret or at both ends of the selection. */
import { expect } from "vitest";
import { type DocumentSection, type DocumentValue, withSectionIds } from "../model/index.ts";
import { ContinuousEditor } from "./continuous-editor.ts";
import { documentBlocksToText, textToDocumentBlocks } from "./document-text.ts";
import { fieldsOf } from "./editor-fields.ts";
import type { ContinuousEditorOptions, EditorBookmarks, EditorPoint } from "./editor-types.ts";

export let editor: ContinuousEditor;

/** A stand-in for a reference that contains the id and is as long as an encrypted one */
const referenceOf = (bookmarkId: number) => `${bookmarkId}`.padStart(48, "0");

export const bookmarks: EditorBookmarks = {
  renderCard(card, { title }) {
    card.textContent = title;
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

function parse(text: string): { value: DocumentValue; points: EditorPoint[] } {
  let count = 0;
  const blocks = textToDocumentBlocks(text, false).filter((block) => block.type !== "clipboard-bookmark");
  const title = text.startsWith("# ") && blocks[0]?.type === "heading" ? blocks.shift() : undefined;
  if (!blocks.length) blocks.push({ type: "paragraph", text: "" });
  const points: EditorPoint[] = [];
  const take = (key: string, marked: string, isCard = false): string => {
    for (let at = marked.indexOf("|"), found = 0; at >= 0; at = marked.indexOf("|", at + 1), found++) {
      points.push({ key, offset: isCard ? Math.min(at, 1) : at - found });
    }
    return marked.replaceAll("|", "");
  };
  const titleText = take("title", title && "text" in title ? title.text : "");
  const sections = withSectionIds(blocks, () => `s${++count}`).map((section): DocumentSection => {
    if (section.type === "list") {
      return { ...section, items: section.items.map((item) => ({ ...item, text: take(item.id, item.text) })) };
    }
    if (!("text" in section)) return section;
    const link = /^\|?\[(\w+)\]\((\S+)\)\|?$/.exec(section.text);
    const plain = take(section.id, section.text, link !== null);
    if (!link) return { ...section, text: plain };
    return { id: section.id, type: "bookmark", bookmarkId: ++count, title: link[1]!, url: link[2]! };
  });
  return { value: { title: titleText, sections }, points };
}

/** Opens a document and sets the selection as marked in the text. */
export function open(text: string, options: Partial<ContinuousEditorOptions> = {}): ContinuousEditor {
  editor?.destroy();
  const { points, value } = parse(text);
  editor = new ContinuousEditor({ document, value, bookmarks, ...options });
  document.body.replaceChildren(editor.container);
  editor.element.focus();
  const [anchor, focus = anchor] = points;
  if (anchor && focus) editor.restoreSelection({ anchor, focus });
  return editor;
}

/** The content of the elements, regardless of how the text is split into nodes */
function markup(element: HTMLElement): string {
  const copy = element.cloneNode(true) as HTMLElement;
  const boxes = element.querySelectorAll("input");
  for (const [index, box] of copy.querySelectorAll("input").entries()) {
    box.toggleAttribute("checked", boxes[index]!.checked);
  }
  for (const end of copy.querySelectorAll("br:last-child")) end.remove();
  for (const card of copy.querySelectorAll("[data-bookmark-card]")) {
    for (const name of ["data-card-selected", "draggable"]) card.removeAttribute(name);
  }
  copy.normalize();
  return copy.innerHTML;
}

/**
 * The document as text, with the selection. Also checks that the elements are the same as in a newly opened document.
 */
export function shown(): string {
  const fresh = new ContinuousEditor({ document, value: editor.value, bookmarks });
  expect(markup(editor.element)).toBe(markup(fresh.element));
  fresh.destroy();
  const selection = editor.selection();
  const points = selection ? [selection.anchor, selection.focus] : [];
  const offsets = new Map<string, number[]>();
  for (const { key, offset } of points) {
    const known = offsets.get(key!) ?? [];
    if (!known.includes(offset))
      offsets.set(
        key!,
        [...known, offset].sort((a, b) => b - a),
      );
  }
  const mark = (key: string, text: string) =>
    (offsets.get(key) ?? []).reduce((marked, at) => `${marked.slice(0, at)}|${marked.slice(at)}`, text);
  expect(points.every(({ key }) => fieldsOf(editor.value).some((field) => field.key === key))).toBe(true);
  const { sections, title } = editor.value;
  const texts = sections.map((section) => {
    if (section.type === "list") {
      const items = section.items.map((item) => ({ ...item, text: mark(item.id, item.text) }));
      return documentBlocksToText([{ ...section, items }]);
    }
    if (section.type !== "bookmark")
      return documentBlocksToText([{ ...section, text: mark(section.id, section.text) }]);
    const at = offsets.get(section.id) ?? [];
    return (at.includes(0) ? "|" : "") + documentBlocksToText([section]) + (at.includes(1) ? "|" : "");
  });
  const head = mark("title", title);
  return [...(head ? [`# ${head}`] : []), ...texts].join("\n\n");
}
