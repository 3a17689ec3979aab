/**
 * Exports the bookmark tree as a file that browsers and other programs can import. It also contains the texts of each
 * item exactly as stored, so that importing it here again changes nothing.
 */
import {
  FOLDER,
  QUICK_BAR_ID,
  ROOT_ID,
  type StackMap,
  type StackRecord,
  tagTokenKeys,
} from "../../../shared/bookmarks/index.ts";
import { parseServerTimestamp } from "../../core/texts/index.ts";
import { nameOf, ownItems } from "../own-items.ts";

const HEAD = `<!DOCTYPE NETSCAPE-Bookmark-file-1>
<META HTTP-EQUIV="Content-Type" CONTENT="text/html; charset=UTF-8">
<TITLE>Dovenix</TITLE>
<H1>Dovenix</H1>
`;

/** Includes line breaks, because programs read such files line by line. */
const SPECIAL = /[&<>"'\n\r\t]/g;
/** The only named references that some programs know */
const NAMED: Readonly<Record<string, string>> = { "&": "&amp;", "<": "&lt;", ">": "&gt;", '"': "&quot;" };

/** Escapes a text for use in the markup, within a line and within quotes. */
export function escapeHtml(text: string): string {
  return text.replace(SPECIAL, (character) => NAMED[character] ?? `&#${character.charCodeAt(0)};`);
}

function attribute(name: string, value: string): string {
  return value && ` ${name}="${escapeHtml(value)}"`;
}

/** The attributes that contain an item's texts exactly as stored */
export function textAttributes({
  description,
  notes,
  tags,
}: Pick<StackRecord, "description" | "notes" | "tags">): string {
  return [
    attribute("data-dovenix-description", description),
    attribute("data-dovenix-tags", tags),
    attribute("data-dovenix-notes", notes),
  ].join("");
}

function textsOf(item: StackRecord): string {
  const { created, tags } = item;
  const added = created ? parseServerTimestamp(created) : undefined;
  return [
    attribute("ADD_DATE", added ? String(Math.floor(added.getTime() / 1000)) : ""),
    attribute("TAGS", tags && tagTokenKeys(tags).join()),
    textAttributes(item),
  ].join("");
}

/** `quickBar` is the name of the folder with its shortcuts. Browsers put them into their own bar. */
export function writeBookmarkFile(tree: StackMap, quickBar: string): string {
  const lines: string[] = [];
  const addFolder = (name: string, more: string, description: string, id: number, indent: string) => {
    lines.push(`${indent}<DT><H3${more}>${escapeHtml(name)}</H3>`);
    if (description) lines.push(`${indent}<DD>${escapeHtml(description)}`);
    lines.push(`${indent}<DL><p>`);
    addItems(id, `${indent}    `);
    lines.push(`${indent}</DL><p>`);
  };
  const addItems = (folder: number, indent: string) => {
    for (const item of ownItems(tree, folder)) {
      const { description, is_url, stack_id, value } = item;
      if (is_url === FOLDER) {
        addFolder(nameOf(item), textsOf(item), description, stack_id, indent);
        continue;
      }
      lines.push(`${indent}<DT><A HREF="${escapeHtml(value)}"${textsOf(item)}>${escapeHtml(nameOf(item))}</A>`);
      if (description) lines.push(`${indent}<DD>${escapeHtml(description)}`);
    }
  };

  lines.push("<DL><p>");
  if (ownItems(tree, QUICK_BAR_ID).length) {
    addFolder(quickBar, attribute("PERSONAL_TOOLBAR_FOLDER", "true"), "", QUICK_BAR_ID, "    ");
  }
  addItems(ROOT_ID, "    ");
  lines.push("</DL><p>", "");
  return HEAD + lines.join("\n");
}
