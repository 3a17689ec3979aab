/** What follows from the draft of a new bookmark: where it begins, what it needs, which address it means. */
import {
  isScriptUrl,
  locateStackItem,
  parseTypedUrl,
  ROOT_ID,
  type StackEntry,
  type StackMap,
} from "../../shared/bookmarks/index.ts";
import {
  type FiledDraft,
  type FolderLocation,
  type FolderRecommendationDraft,
  normalizeDraftUrl,
  parsableDraftUrl,
  sanitizeDraft,
  titleFromUrl,
} from "../suggestions/index.ts";

/** A typed address as it can be saved, or "". */
export function validDraftUrl(text: string): string {
  const { isUrl, value } = parseTypedUrl(text.trim());
  if (!isUrl) return "";
  return isScriptUrl(value) ? value : normalizeDraftUrl(value);
}

/** The address of the page that a typed address leads to, if anybody can read it, or "". */
export function previewUrl(text: string): string {
  const { isUrl, value } = parseTypedUrl(text.trim());
  return isUrl && !isScriptUrl(value) ? parsableDraftUrl(value) : "";
}

/** The folders that lead to these items, without all others: among thousands, the form needn't wait for a list of them. */
export function treeAbove(ids: readonly (number | undefined)[], tree: StackMap): StackMap {
  const part: Record<number, Record<number, StackEntry>> = {};
  for (const id of ids) {
    let at = id === undefined ? null : locateStackItem(tree, id);
    while (at && !part[at.parentId]?.[at.item.stack_id]) {
      part[at.parentId] = { ...part[at.parentId], [at.item.stack_id]: [at.item] };
      at = locateStackItem(tree, at.parentId);
    }
  }
  return part;
}

/** The own folder in which a new bookmark begins: the open one, or the nearest above it. */
export function startFolder(openId: number, locations: readonly FolderLocation[], tree: StackMap): number {
  const own = new Set(locations.map(({ id }) => id));
  const visited = new Set<number>();
  let id = openId;
  while (!own.has(id) && !visited.has(id)) {
    visited.add(id);
    id = Number(locateStackItem(tree, id)?.item.parent_id ?? ROOT_ID);
  }
  return own.has(id) ? id : ROOT_ID;
}

interface Beginning {
  /** Wins over what is stored. */
  initial?: FiledDraft | undefined;
  stored?: Partial<FolderRecommendationDraft> | undefined;
  /** Where a draft without a folder begins. */
  parentId: number;
  locations: readonly FolderLocation[];
  scriptTitle: string;
}

/** The draft with which the form opens. */
export function beginDraft({
  initial,
  locations,
  parentId,
  scriptTitle,
  stored,
}: Beginning): FolderRecommendationDraft {
  let draft: FolderRecommendationDraft;
  if (initial && Object.keys(initial).length) {
    const title = initial.title || titleFromUrl(initial.url, scriptTitle);
    draft = sanitizeDraft({
      parentId,
      ...initial,
      title,
      folderRecommendationsDismissed: false,
      updatedAt: Date.now(),
    });
  } else {
    draft = sanitizeDraft({ parentId, ...stored });
    // Stored before it was known who has written what.
    if (stored && !stored.customizedFields) {
      if (draft.title && draft.title !== titleFromUrl(draft.url, scriptTitle)) draft.customizedFields.push("title");
      if (draft.description) draft.customizedFields.push("description");
    }
  }
  if (!locations.some(({ id }) => id === draft.parentId)) draft.parentId = parentId;
  return draft;
}

/** Whether there is anything that somebody could miss. */
export function hasContent(draft: FolderRecommendationDraft, defaultParentId: number): boolean {
  const { description, newFolderCategoryId, newFolderName, notes, tags, title, url } = draft;
  const texts = [url, title, description, tags, notes, newFolderName, newFolderCategoryId];
  return texts.some((text) => text.trim()) || hasPlace(draft, defaultParentId) || draft.reminder !== null;
}

/** Whether there is more than an address: then the form begins with its second page. */
export function hasPageData(
  draft: FolderRecommendationDraft,
  defaultParentId: number,
  initial: FiledDraft = {},
): boolean {
  const { customizedFields, description, icon, keywords, newFolderName, notes, pageWords, reminder, tags } = draft;
  return (
    Boolean(initial.title) ||
    [description, tags, notes, icon, keywords, newFolderName].some((text) => text.trim()) ||
    customizedFields.length > 0 ||
    pageWords.length > 0 ||
    reminder !== null ||
    hasPlace(draft, defaultParentId)
  );
}

function hasPlace({ parentId, virtualFolderNames }: FolderRecommendationDraft, defaultParentId: number): boolean {
  return parentId !== defaultParentId || virtualFolderNames.length > 0;
}

/** The draft with the names of the folder that is chosen for it. A name that is still being typed isn't among them. */
export function fileDraft(draft: FolderRecommendationDraft, locations: readonly FolderLocation[]): FiledDraft {
  const place = locations.find(({ id }) => id === draft.parentId);
  const names = place && place.id !== ROOT_ID ? [...place.ancestorNames, place.name] : [];
  names.push(...draft.virtualFolderNames);
  return { ...draft, parentFolderName: names.at(-1) ?? "", ancestorFolderNames: names.slice(0, -1) };
}

/** All folders to be made for the bookmark, the outermost first. */
export function newFolderNames({ newFolderName, virtualFolderNames }: FolderRecommendationDraft): string[] {
  return [...virtualFolderNames, newFolderName.trim()].filter(Boolean);
}

/** Whether the bookmark says more than its address: then its page only suggests what it says itself. */
export function keepsOwnTexts(draft: FolderRecommendationDraft, address: string, scriptTitle: string): boolean {
  const { description, icon, notes, tags, title } = draft;
  return Boolean(description || tags || notes || icon) || title.trim() !== titleFromUrl(address, scriptTitle);
}
