/** Copies whole sections in two formats: HTML that our editor can parse again, and text for other programs. */
import type { DocumentListBlock, DocumentTextBlock } from "../model/index.ts";
import type { ContinuousEditor } from "./continuous-editor.ts";
import { documentBlocksToText } from "./document-text.ts";
import { sameSelection } from "./editor-fields.ts";
import type { BookmarkClipboardBlock, EditorRange } from "./editor-types.ts";
import { CARD } from "./positions.ts";

export type ClipboardSectionBlock =
  | { readonly type: "title"; readonly text: string }
  | DocumentTextBlock
  | DocumentListBlock
  | (BookmarkClipboardBlock & { readonly sectionId: string });

const TAGS = { title: "h1", heading: "h2", subheading: "h3", quote: "blockquote", paragraph: "p" } as const;

const escapeText = (text: string) => text.replaceAll("&", "&amp;").replaceAll("<", "&lt;").replaceAll(">", "&gt;");
const textToHtml = (text: string) => escapeText(text).replaceAll("\n", "<br>");

function bookmarkToHtml({ reference, title, url }: BookmarkClipboardBlock): string {
  const name = textToHtml(title || url);
  const link = /^https?:\/\//i.test(url)
    ? `<a href="${escapeText(url).replaceAll('"', "&quot;")}">${name}</a>`
    : `<span>${name}</span> <span>${textToHtml(url)}</span>`;
  const mark = typeof reference === "string" && reference ? `<!--dovenix-bookmark:v1:${reference}-->` : "";
  return `<p>${link}${mark}</p>`;
}

function blockToHtml(block: ClipboardSectionBlock): string {
  if (block.type === "bookmark") return bookmarkToHtml(block);
  if (block.type !== "list") return `<${TAGS[block.type]}>${textToHtml(block.text)}</${TAGS[block.type]}>`;
  const tag = block.style === "numbered" ? "ol" : "ul";
  const box = (checked: boolean) =>
    block.style === "checklist" ? `<input type="checkbox"${checked ? " checked" : ""}>` : "";
  const items = block.items.map(({ checked, text }) => `<li>${box(checked)}${textToHtml(text)}</li>`);
  return `<${tag}>${items.join("")}</${tag}>`;
}

/** The clipboard data for sections, in both formats */
export function serializeClipboardSections(
  blocks: readonly ClipboardSectionBlock[],
): Record<"text/plain" | "text/html", string> {
  return {
    "text/plain": documentBlocksToText(blocks, { references: true }),
    "text/html": `<section data-dovenix-fragment="1">${blocks.map(blockToHtml).join("")}</section>`,
  };
}

/** The selected part of the document; empty if it is inside a single field, which the browser copies itself */
function selectedBlocks(editor: ContinuousEditor, { a, b, fields }: EditorRange): ClipboardSectionBlock[] {
  const blocks: ClipboardSectionBlock[] = [];
  let listAt = -1;
  for (let index = a.index; index <= b.index; index++) {
    const { item, key, section: at, text } = fields[index]!;
    const start = index === a.index ? a.offset : 0;
    const end = index === b.index ? b.offset : text.length;
    if (start === end && (index === a.index || index === b.index)) continue;
    const section = editor.value.sections[at];
    if (section?.type === "bookmark") {
      const card = editor.cards.get(key);
      const block = (card && editor.bookmarks?.clipboardBlock(card, section)) ?? {
        type: "bookmark",
        title: section.title,
        url: section.url,
      };
      blocks.push({ ...block, sectionId: key });
      continue;
    }
    if (a.index === b.index && end - start < text.length) return [];
    const part = text.slice(start, end);
    if (section?.type === "list") {
      const entry = { text: part, checked: section.items[item!]!.checked };
      const last = blocks.at(-1);
      if (listAt === at && last?.type === "list") {
        blocks[blocks.length - 1] = { ...last, items: [...last.items, entry] };
      } else blocks.push({ type: "list", style: section.style, items: [entry] });
      listAt = at;
    } else blocks.push({ type: section?.type ?? "title", text: part });
  }
  return blocks;
}

/**
 * The data of a drag that reaches beyond one field. The browser itself would put it on one line, and treat cards as
 * text.
 */
export function draggedForms(editor: ContinuousEditor): Record<string, string> {
  const range = editor.selectionRange();
  const blocks = range && range.a.index !== range.b.index ? selectedBlocks(editor, range) : [];
  return blocks.length ? serializeClipboardSections(blocks) : {};
}

/** Copies or cuts the selection if it is more than a part of one field. */
export function copyDocumentSelection(editor: ContinuousEditor, event: ClipboardEvent): void {
  const { clipboardData: data } = event;
  const pageSelection = editor.document.getSelection();
  if (!data || !pageSelection?.rangeCount || pageSelection.isCollapsed) return;
  const selection = editor.selection();
  const range = editor.selectionRange();
  const { commonAncestorContainer: ancestor } = pageSelection.getRangeAt(0);
  const isInCard = (ancestor instanceof Element ? ancestor : ancestor.parentElement)?.closest(CARD);
  if (!selection || !range || isInCard) return;
  const blocks = selectedBlocks(editor, range);
  const [first] = blocks;
  if (!first) return;
  event.preventDefault();

  const { value } = editor;
  const finish = () => {
    const isCurrent =
      event.type === "cut" &&
      !editor.readOnly &&
      !editor.destroyed &&
      editor.value === value &&
      sameSelection(editor.selection(), selection);
    if (!isCurrent) return;
    if (first.type === "bookmark" && blocks.every(({ type }) => type === "bookmark")) {
      editor.removeBookmark(first.sectionId, blocks.length);
    } else editor.deleteSelection();
  };

  const isPending = blocks.some((block) => block.type === "bookmark" && block.reference instanceof Promise);
  if (!isPending) {
    for (const [type, text] of Object.entries(serializeClipboardSections(blocks))) data.setData(type, text);
    // Don't remove cards that couldn't be pasted as cards again.
    if (blocks.every((block) => block.type !== "bookmark" || block.reference)) finish();
  } else if (typeof ClipboardItem === "undefined" || !navigator.clipboard?.write) {
    data.setData("text/plain", documentBlocksToText(blocks));
  } else writeSealed(blocks).then(finish, (error: unknown) => console.error("Could not copy the selection.", error));
}

/** Copies the sections once every card has its reference. */
async function writeSealed(blocks: readonly ClipboardSectionBlock[]): Promise<void> {
  const sealed = await Promise.all(
    blocks.map(async (block) => {
      if (block.type !== "bookmark") return block;
      const reference = await block.reference;
      if (!reference) throw new Error("A bookmark has no reference.");
      return { ...block, reference };
    }),
  );
  const forms = Object.entries(serializeClipboardSections(sealed));
  const blobs = forms.map(([type, text]) => [type, new Blob([text], { type })]);
  await navigator.clipboard.write([new ClipboardItem(Object.fromEntries(blobs))]);
}
