/**
 * The protocol for text documents: loading, creating and saving them, and the locks with which several people can write
 * in one document. On encrypted accounts, every `body` and title is encrypted. Documents in public collections are
 * plain text.
 */
import type { StackRecord } from "../bookmarks/index.ts";
import { type Answer, answers, type Refused } from "./answer.ts";
import { cursor, flag, folder, item, json, optional, text, whole } from "./fields.ts";
import { reads, writes } from "./procedure.ts";

/** Codes of refusals that pages handle */
export const documentCodes = {
  /** Somebody else has saved a change in the same place. Load the document, merge and save again. */
  conflict: "document_conflict",
  tooLarge: "document_too_large",
  /** The patch doesn't match the document, or one of its locks has expired. Create it again. */
  patchRejected: "document_patch_rejected",
  /** Others may write in the document now. Claim the sections, then save. */
  lockRequired: "document_lock_required",
  /** The caller can no longer access the document. */
  access: "document_access",
  /** The caller may still read the document, but no longer write. */
  readOnly: "document_read_only",
  capacity: "encrypted_capacity_invariant",
} as const;

/** The `format` of documents that are stored as rows */
export const DOCUMENT_ROWS = 2;
/** Sections that can be written in. Between them there are also cards of bookmarks, with the type "bookmark". */
export const documentSectionTypes = ["paragraph", "heading", "subheading", "quote", "list"] as const;
export const documentListStyles = ["bullet", "numbered", "checklist"] as const;
/** The types of stored rows. Pages and the server reject others. */
export const documentRowTypes: readonly unknown[] = [...documentSectionTypes, "bookmark"];
/** The maximum number of sections in a document, and of items in a list */
export const MAX_DOCUMENT_ENTRIES = 10_000;
/** The maximum number of open documents about whose changes a page is informed */
export const MAX_WATCHED_DOCUMENTS = 32;
/** The key of the lock for a document's title */
export const TITLE_LOCK = "title";

/** A row as it is posted */
export interface SealedDocumentRow {
  id: string;
  sectionId: string;
  /** The content as JSON, encrypted on encrypted accounts */
  body: string;
}

export interface StoredDocumentRow extends SealedDocumentRow {
  /** The document's revision when the row was last changed */
  revision: number;
}

interface AnyDocument {
  stack_id: number;
  /** Increased by each save */
  revision: number;
  /** The generation of the key with which the document is encrypted; 0 means not encrypted */
  ete_index: number;
  /** Others may write in the document too, so saving requires locks */
  collaboration?: true;
  /**
   * A Base64 key that encrypts references to bookmarks on the clipboard. Only sent on request, and always the same for
   * the same viewer.
   */
  clipboard_key?: string;
}

export interface RowDocument extends AnyDocument {
  format: typeof DOCUMENT_ROWS;
  nickname: string;
  /** The rows that have changed since the posted revision */
  rows: StoredDocumentRow[];
  /** The ids of all rows in order. Absent if the order hasn't changed since the posted revision. */
  order?: string[];
  /** The `revision` at which rows or sections were last added, removed or moved */
  structure_revision: number;
  /** The item's `value`, which changes with each save */
  value: string;
}

/** A document in the old format, which the first save converts */
export interface LegacyDocument extends AnyDocument {
  format: 1;
  title: string;
  /** The blocks as JSON */
  body: string;
  text_content_id: number;
}

export type LoadedDocument = RowDocument | LegacyDocument;

export interface SealedSectionPatch {
  id: string;
  /** The ids of the section's rows as the page last loaded them, or an empty list for a new section */
  base: readonly string[];
  /** The new ids of the section's rows */
  order: readonly string[];
  /** The rows that are new or have changed */
  upsert: readonly SealedDocumentRow[];
  /** The neighbors of the section. They only determine the place of a new section. */
  after?: string | null;
  before?: string | null;
  delete?: true;
}

/** The content of the JSON in `chunks` */
export interface SealedDocumentPatch {
  sections: readonly SealedSectionPatch[];
  /** The patch contains the whole document and replaces the old format */
  legacy?: true;
}

/** The tokens of locks, by section id or `TITLE_LOCK` */
export type LockProofs = Readonly<Record<string, string>>;

export const LOCK_ACTIONS = ["poll", "claim", "takeover", "release"] as const;
export type LockAction = (typeof LOCK_ACTIONS)[number];

/** The position of a caret in a document: a field and an offset in its text */
export interface DocumentCaret {
  key: string;
  offset: number;
}

/** A request to take over a lock, as it was when the request was made */
export interface TakeoverRequest {
  section: string;
  version: number;
}

/** The content of the JSON in `document_editor` of "sync" requests */
export interface DocumentLockExchange {
  /**
   * Identifies one open document in one page: a random text of at most 100 characters. It belongs to the session that
   * first uses it.
   */
  client: string;
  action: LockAction;
  /** All locks that the page holds. For "release", the locks to release. */
  proofs: LockProofs;
  /** The position of the user's caret, and its section */
  caret?: DocumentCaret & { section: string };
  /** The `revision` of the document in the page */
  revision?: number;
  /** The sections to claim, either all or none, or the one to take over */
  sections?: readonly string[];
  /** The version of the lock that the page requests */
  version?: number;
  /** The page's own request that it withdraws */
  cancel?: TakeoverRequest | null;
  /** With "release": allow one last save with the released locks */
  finish?: boolean;
}

/** The content of the JSON in `document_editor` of "text_save" requests */
export interface DocumentSaveLease {
  client: string;
  proofs: LockProofs;
  /** Locks that are being released */
  release?: LockProofs;
}

export interface SectionLock {
  /** Only sent to the page that holds the lock */
  token?: string;
  /** The name of the person who holds the lock */
  name: string;
  /** Changes whenever the lock is given to somebody */
  version: number;
  /** The name of the person who has asked for it */
  requestedBy?: string;
  /** The request is from the page that receives this answer */
  requested?: true;
  caret?: DocumentCaret & { revision: number };
}

/** The answer to a `DocumentLockExchange` */
export interface DocumentCollaboration {
  /** Others may write in the document. If not, no locks are necessary. */
  enabled: boolean;
  /** Each lock expires `LOCK_LIFE` after the last exchange of its page. */
  locks: Readonly<Record<string, SectionLock>>;
  /** The current revision of the document */
  revision: number;
}

/** How long a lock is valid after the last exchange of its page, in milliseconds */
export const LOCK_LIFE = 20_000;

/** Sent by pages of public collections, but ignored, because the session determines the user */
const document_viewer = optional(text(100));

export const documents = {
  text_load: reads(
    ["owner", "reader"],
    {
      stack_id: item,
      /** The `revision` in the page; 0 requests all rows */
      since: whole,
      /** Requests `clipboard_key` */
      document_clipboard: optional(flag),
      document_viewer,
      sync: optional(cursor),
    },
    answers<(Answer & { success: "true"; document: LoadedDocument }) | Refused>(),
  ),
  /**
   * Adds a document at the end of a folder. A repeated `creation_id` returns the same document instead of adding
   * another one.
   */
  text_create: writes(
    ["owner"],
    { parent_id: folder, nickname: text(), chunks: json, ete_index: whole, creation_id: text(100) },
    answers<{ stack: StackRecord }>(),
  ),
  /**
   * Saves a `SealedDocumentPatch` and returns all changes since `revision`. A repeated `request_id` saves nothing, but
   * returns the same.
   */
  text_save: writes(
    ["owner", "writer"],
    {
      stack_id: item,
      /** The revision on which the patch is based */
      revision: whole,
      chunks: json,
      ete_index: whole,
      /** A `DocumentSaveLease` as JSON */
      document_editor: optional(json),
      /** Only sent if it has changed */
      title: optional(text()),
      document_viewer,
    },
    answers<{ document: RowDocument }>(),
  ),
};
