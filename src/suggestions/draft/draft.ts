/** The bookmark that the user is creating, in the form in which it is stored, saved and sent to the recommender */
import { wordsFromValue } from "../engine/words.ts";
import type { CustomizableDraftField, FolderRecommendationDraft, LocatedDraft } from "../types.ts";

export const customizableDraftFields: readonly CustomizableDraftField[] = ["title", "description", "tags", "notes"];

const MAX_PAGE_WORDS = 500;

/** Data that was stored, sent or typed */
type Raw = Readonly<Record<string, unknown>>;

const text = (value: unknown) => String(value ?? "");

/** Creates a complete draft from any data. */
export function sanitizeDraft(draft: object | null = {}): FolderRecommendationDraft {
  const raw = (draft ?? {}) as Raw;
  const given = Array.isArray(raw["customizedFields"]) ? raw["customizedFields"] : [];
  const names = Array.isArray(raw["virtualFolderNames"]) ? raw["virtualFolderNames"] : [];
  return {
    version: 1,
    url: text(raw["url"]),
    protocolOmitted: raw["protocolOmitted"] === true,
    title: text(raw["title"]),
    description: text(raw["description"]),
    tags: text(raw["tags"]),
    notes: text(raw["notes"]),
    icon: text(raw["icon"]),
    keywords: text(raw["keywords"]),
    pageWords: wordsFromValue(raw["pageWords"]).slice(0, MAX_PAGE_WORDS),
    parentId: Number(raw["parentId"]) || 0,
    virtualFolderNames: names.map((name) => text(name).trim()).filter(Boolean),
    newFolderName: text(raw["newFolderName"]),
    newFolderCategoryId: text(raw["newFolderCategoryId"]),
    folderRecommendationsDismissed: raw["folderRecommendationsDismissed"] === true,
    reminder: soundReminder(raw["reminder"]),
    customizedFields: [...new Set(given)].filter((field) => customizableDraftFields.includes(field)),
    updatedAt: Number(raw["updatedAt"]) || Date.now(),
  };
}

function soundReminder(reminder: unknown): FolderRecommendationDraft["reminder"] {
  const { note, remindAt } = (reminder ?? {}) as Raw;
  const time = new Date(typeof remindAt === "number" ? remindAt : text(remindAt));
  return Number.isNaN(time.getTime()) ? null : { remindAt: time.toISOString(), note: text(note) };
}

/** Differs if the suggestions for the draft may differ. */
export function recommendationDraftSignature(draft: LocatedDraft = {}): string {
  const { ancestorFolderNames, description, folderRecommendationsDismissed, keywords, pageWords = "" } = draft;
  return JSON.stringify({
    url: text(draft.url),
    title: text(draft.title),
    description: text(description),
    tags: text(draft.tags),
    keywords: text(keywords),
    pageWords,
    parentFolderName: text(draft.parentFolderName),
    ancestorFolderNames: Array.isArray(ancestorFolderNames) ? ancestorFolderNames.map(text) : [],
    folderRecommendationsDismissed: Boolean(folderRecommendationsDismissed),
  });
}

/** Data of a web page that was read by the application, by the browser extension, or is taken from a stored bookmark */
export interface ExtractedPageData {
  url?: string;
  value?: string;
  title?: string;
  nickname?: string;
  metaDescription?: string;
  description?: string;
  /** Replaces a missing description. */
  largestText?: string;
  tags?: string;
  faviconBase64?: string;
  icon?: string;
  metaKeywords?: string;
  keywords?: string;
  text?: readonly string[] | string;
  pageWords?: readonly string[] | string;
  wordcloud?: string;
}

/** Creates the initial draft for a web page. */
export function draftFromExtractedPageData(
  page: ExtractedPageData = {},
  { parentId }: { parentId?: number | undefined } = {},
): LocatedDraft {
  return {
    url: page.url || page.value || "",
    title: page.title || page.nickname || "",
    description: page.metaDescription || page.description || page.largestText || "",
    tags: page.tags || "",
    icon: page.faviconBase64 || page.icon || "",
    keywords: page.metaKeywords || page.keywords || "",
    pageWords: firstOf(page.text, page.pageWords, page.wordcloud),
    ...(parentId === undefined ? {} : { parentId }),
  };
}

function firstOf(...words: (readonly string[] | string | undefined)[]): readonly string[] | string {
  return words.find((each) => each?.length) ?? "";
}
