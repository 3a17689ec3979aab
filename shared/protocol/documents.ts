/**
 * Text documents as pages and the account server speak of them: loading, creating and saving them, and the locks by which several
 * people write in one. On an encrypted account every `body` and title is sealed; documents of public collections lie in the clear.
 */
import type { StackRecord } from "../bookmarks/index.ts";
import { type Answer, answers, type Refused } from "./answer.ts";
import { cursor, flag, folder, item, json, optional, text, whole } from "./fields.ts";
import { reads, writes } from "./procedure.ts";

/** The codes of refusals that pages act on. */
export const documentCodes = {
  /** Somebody else has saved in the same place: load, merge, save again. */
  conflict: "document_conflict",
  tooLarge: "document_too_large",
  /** The patch doesn't fit the document, or one of its locks has ended: it has to be built anew. */
  patchRejected: "document_patch_rejected",
  /** Others may write here by now: claim the sections, then save. */
  lockRequired: "document_lock_required",
  /** Whoever asks can no longer reach the document. */
  access: "document_access",
  /** They may still read it, and no longer write. */
  readOnly: "document_read_only",
  capacity: "encrypted_capacity_invariant",
} as const;

/** The `format` of documents that are stored as rows. */
export const DOCUMENT_ROWS = 2;
/** The kinds of sections that people write. Cards of bookmarks stand among them, as "bookmark". */
export const documentSectionTypes = ["paragraph", "heading", "subheading", "quote", "list"] as const;
export const documentListStyles = ["bullet", "numbered", "checklist"] as const;
/** Every kind that a stored row may have: pages and server refuse others. */
export const documentRowTypes: readonly unknown[] = [...documentSectionTypes, "bookmark"];
/** So many sections a document may have, and so many items a list. */
export const MAX_DOCUMENT_ENTRIES = 10_000;
/** Of so many open documents a page hears when others have saved them. */
export const MAX_WATCHED_DOCUMENTS = 32;
/** The key under which a document's title is locked. */
export const TITLE_LOCK = "title";

/** A row as it is posted. */
export interface SealedDocumentRow {
  id: string;
  sectionId: string;
  /** The JSON text of its payload, sealed where the account is. */
  body: string;
}

export interface StoredDocumentRow extends SealedDocumentRow {
  /** That of the document when the row was last changed. */
  revision: number;
}

interface AnyDocument {
  stack_id: number;
  /** Raised by each save. */
  revision: number;
  /** The generation of the key that has sealed it; 0 is plain. */
  ete_index: number;
  /** Others may write in it, too: saves need locks. */
  collaboration?: true;
  /** In Base64, where it was asked for: seals references to bookmarks. The same for every load by the same viewer. */
  clipboard_key?: string;
}

export interface RowDocument extends AnyDocument {
  format: typeof DOCUMENT_ROWS;
  nickname: string;
  /** Those that have changed since the posted revision. */
  rows: StoredDocumentRow[];
  /** The ids of all rows in their order, unless that is as it was at the posted revision. */
  order?: string[];
  /** The `revision` at which rows or sections have last come, gone or moved. */
  structure_revision: number;
  /** The item's `value`: another one after each save. */
  value: string;
}

/** A document of the older form, which the first save converts. */
export interface LegacyDocument extends AnyDocument {
  format: 1;
  title: string;
  /** JSON of its blocks. */
  body: string;
  text_content_id: number;
}

export type LoadedDocument = RowDocument | LegacyDocument;

export interface SealedSectionPatch {
  id: string;
  /** The ids of its rows as the page knew them; none for a new section. */
  base: readonly string[];
  /** The ids of its rows from now on. */
  order: readonly string[];
  /** Those of them that are new or say something else. */
  upsert: readonly SealedDocumentRow[];
  /** The sections beside it. Only a new one is placed by them. */
  after?: string | null;
  before?: string | null;
  delete?: true;
}

/** What `chunks` holds as JSON. */
export interface SealedDocumentPatch {
  sections: readonly SealedSectionPatch[];
  /** The patch holds the whole document, in place of its older form. */
  legacy?: true;
}

/** Locks by their section's id, or `TITLE_LOCK`; the values are tokens. */
export type LockProofs = Readonly<Record<string, string>>;

export const LOCK_ACTIONS = ["poll", "claim", "takeover", "release"] as const;
export type LockAction = (typeof LOCK_ACTIONS)[number];

/** Where a caret stands in a document: a field and a place among its characters. */
export interface DocumentCaret {
  key: string;
  offset: number;
}

/** Somebody's wish to take a lock over, as it was when they asked. */
export interface TakeoverRequest {
  section: string;
  version: number;
}

/** What `document_editor` holds as JSON in a post of "sync". */
export interface DocumentLockExchange {
  /** Names one open document in one page: random, at most 100 characters. It belongs to the session that has used it first. */
  client: string;
  action: LockAction;
  /** All that the page holds; for a release, those that it gives up. */
  proofs: LockProofs;
  /** Where the page writes, and in which section. */
  caret?: DocumentCaret & { section: string };
  /** The document's `revision` as the page has it. */
  revision?: number;
  /** What it claims, all or none, or asks to take over. */
  sections?: readonly string[];
  /** Of the lock that it asks for. */
  version?: number;
  /** Its own wish that it takes back. */
  cancel?: TakeoverRequest | null;
  /** With a release: one last save may still come, with the locks that end here. */
  finish?: boolean;
}

/** What `document_editor` holds as JSON in a post of "text_save". */
export interface DocumentSaveLease {
  client: string;
  proofs: LockProofs;
  /** Those that a release under way gives up. */
  release?: LockProofs;
}

export interface SectionLock {
  /** Only the page that holds the lock gets it. */
  token?: string;
  /** Who holds it. */
  name: string;
  /** Another one each time that somebody gets the lock. */
  version: number;
  /** Who asks for it. */
  requestedBy?: string;
  /** The page that gets this answer asks for it. */
  requested?: true;
  caret?: DocumentCaret & { revision: number };
}

/** The answer to a `DocumentLockExchange`. */
export interface DocumentCollaboration {
  /** Others may write here. Otherwise nothing needs locks. */
  enabled: boolean;
  /** Each ends `LOCK_LIFE` after its page's last exchange. */
  locks: Readonly<Record<string, SectionLock>>;
  /** The document's, by now. */
  revision: number;
}

/** How long a lock lives without a word of its page, in milliseconds. */
export const LOCK_LIFE = 20_000;

/** Posted by pages of public collections. It decides nothing: the session says who asks. */
const document_viewer = optional(text(100));

export const documents = {
  text_load: reads(
    ["owner", "reader"],
    {
      stack_id: item,
      /** The `revision` that the page has; 0 brings all rows. */
      since: whole,
      /** Asks for `clipboard_key`. */
      document_clipboard: optional(flag),
      document_viewer,
      sync: optional(cursor),
    },
    answers<(Answer & { success: "true"; document: LoadedDocument }) | Refused>(),
  ),
  /** Adds a document at the end of a folder. The same `creation_id` again answers the same document. */
  text_create: writes(
    ["owner"],
    { parent_id: folder, nickname: text(), chunks: json, ete_index: whole, creation_id: text(100) },
    answers<{ stack: StackRecord }>(),
  ),
  /**
   * Saves a `SealedDocumentPatch`, and answers everything since `revision`. The same `request_id` again saves nothing, and answers so,
   * too.
   */
  text_save: writes(
    ["owner", "writer"],
    {
      stack_id: item,
      /** The one that the patch was made from. */
      revision: whole,
      chunks: json,
      ete_index: whole,
      /** JSON: a `DocumentSaveLease`. */
      document_editor: optional(json),
      /** Only where it has changed. */
      title: optional(text()),
      document_viewer,
    },
    answers<{ document: RowDocument }>(),
  ),
};
