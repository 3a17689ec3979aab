/** The rules for the draft of a new bookmark: its initial state, what it needs, and its address */
import {
  isScriptUrl,
  locateStackItem,
  parseTypedUrl,
  ROOT_ID,
  type StackEntry,
  type StackMap,
} from "../../shared/bookmarks/index.ts";
import {
  type FolderLocation,
  type FolderRecommendationDraft,
  type LocatedDraft,
  normalizeDraftUrl,
  parsableDraftUrl,
  sanitizeDraft,
  titleFromUrl,
} from "../suggestions/index.ts";

/** A typed address in the form in which it can be saved, or "" */
export function validDraftUrl(text: string): string {
  const { isUrl, value } = parseTypedUrl(text.trim());
  if (!isUrl) return "";
  return isScriptUrl(value) ? value : normalizeDraftUrl(value);
}

/** The address of the web page for a typed address if it is publicly readable, or "" */
export function previewUrl(text: string): string {
  const { isUrl, value } = parseTypedUrl(text.trim());
  return isUrl && !isScriptUrl(value) ? parsableDraftUrl(value) : "";
}

/** Only the folders above these items. With thousands of folders, the form needn't wait for a complete list. */
export function ancestorTree(ids: readonly (number | undefined)[], tree: StackMap): StackMap {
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

/** The folder of the account in which a new bookmark starts: the open one, or the nearest one above it */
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
  /** Overrides the stored draft. */
  initial?: LocatedDraft | undefined;
  stored?: Partial<FolderRecommendationDraft> | undefined;
  /** The folder for a draft that has none */
  parentId: number;
  locations: readonly FolderLocation[];
  scriptTitle: string;
}

/** The draft with which the form opens */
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
    // Old drafts don't contain which fields the user has edited.
    if (stored && !stored.customizedFields) {
      if (draft.title && draft.title !== titleFromUrl(draft.url, scriptTitle)) draft.customizedFields.push("title");
      if (draft.description) draft.customizedFields.push("description");
    }
  }
  if (!locations.some(({ id }) => id === draft.parentId)) draft.parentId = parentId;
  return draft;
}

/** Whether the draft contains anything worth keeping */
export function hasContent(draft: FolderRecommendationDraft, defaultParentId: number): boolean {
  const { description, newFolderCategoryId, newFolderName, notes, tags, title, url } = draft;
  const texts = [url, title, description, tags, notes, newFolderName, newFolderCategoryId];
  return texts.some((text) => text.trim()) || hasPlace(draft, defaultParentId) || draft.reminder !== null;
}

/** Whether there is more than an address. The form then starts with its second page. */
export function hasPageData(
  draft: FolderRecommendationDraft,
  defaultParentId: number,
  initial: LocatedDraft = {},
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

/** The draft with the names of its folder. A name that is still being typed isn't included. */
export function locateDraft(draft: FolderRecommendationDraft, locations: readonly FolderLocation[]): LocatedDraft {
  const place = locations.find(({ id }) => id === draft.parentId);
  const names = place && place.id !== ROOT_ID ? [...place.ancestorNames, place.name] : [];
  names.push(...draft.virtualFolderNames);
  return { ...draft, parentFolderName: names.at(-1) ?? "", ancestorFolderNames: names.slice(0, -1) };
}

/** The names of all folders to create for the bookmark, outermost first */
export function newFolderNames({ newFolderName, virtualFolderNames }: FolderRecommendationDraft): string[] {
  return [...virtualFolderNames, newFolderName.trim()].filter(Boolean);
}

/** Whether the user has entered more than the address. Data of the web page is then only offered as suggestions. */
export function keepsOwnTexts(draft: FolderRecommendationDraft, address: string, scriptTitle: string): boolean {
  const { description, icon, notes, tags, title } = draft;
  return Boolean(description || tags || notes || icon) || title.trim() !== titleFromUrl(address, scriptTitle);
}
