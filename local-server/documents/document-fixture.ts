/** For tests: a page with an open document, without unsaved text of its own */
import {
  type AnswerOf,
  COLLECTION_PATH,
  type DocumentLockExchange,
  type LoadedDocument,
  type PostOf,
  type RowDocument,
  type SealedSectionPatch,
} from "../../shared/protocol/index.ts";
import type { TestDevice } from "../server/test-device.ts";

/** A row's payload in the format of pages */
export function payload(text: string): string {
  return JSON.stringify({ type: "paragraph", parts: [{ id: "text", text, checked: false, end: true }] });
}

/** A new or changed section with one row */
export function section(id: string, text: string, more: Partial<SealedSectionPatch> = {}): SealedSectionPatch {
  const row = `row-${id}`;
  return { id, base: [], order: [row], upsert: [{ id: row, sectionId: id, body: payload(text) }], ...more };
}

/** A change of an existing section */
export function changed(id: string, text: string): SealedSectionPatch {
  return section(id, text, { base: [`row-${id}`] });
}

export function removed(id: string): SealedSectionPatch {
  return { id, base: [`row-${id}`], order: [], upsert: [], delete: true };
}

/** The text of each section in a document */
export function textsOf(document: LoadedDocument): string[] {
  const { order = [], rows } = document as RowDocument;
  return order.map((id) => JSON.parse(rows.find((row) => row.id === id)!.body).parts[0].text);
}

let count = 0;

export class DocumentPage {
  readonly device: TestDevice;
  readonly path: string;
  readonly client: string;
  id = 0;

  /** `where` is an account's hash or the name of a public collection. */
  constructor(device: TestDevice, where: string) {
    this.device = device;
    this.path = where.length === 30 ? `/bookmarks/index/acc/${where}` : COLLECTION_PATH + where;
    this.client = `page-${++count}`;
  }

  /** Opens an existing document. */
  open(id: number): this {
    this.id = id;
    return this;
  }

  /** Adds a document with a section for each text: "a", "b" and so on. */
  async create(texts: readonly string[], more: Partial<PostOf<"text_create">> = {}): Promise<AnswerOf<"text_create">> {
    const sections = texts.map((text, index) => section(String.fromCharCode(97 + index), text));
    const chunks = JSON.stringify({ sections });
    const fields = { parent_id: 0, nickname: "Plan", chunks, ete_index: 0, creation_id: crypto.randomUUID(), ...more };
    const answer = await this.device.postTo(this.path, "text_create", fields);
    if ("stack" in answer) this.id = answer.stack.stack_id;
    return answer;
  }

  async load(since = 0, more: Partial<PostOf<"text_load">> = {}): Promise<LoadedDocument> {
    const answer = await this.device.postTo(this.path, "text_load", { stack_id: this.id, since, ...more });
    if (!("document" in answer)) throw new Error(JSON.stringify(answer));
    return answer.document;
  }

  save(revision: number, sections: readonly SealedSectionPatch[], more: Partial<PostOf<"text_save">> & object = {}) {
    const chunks = JSON.stringify({ sections });
    const fields = { stack_id: this.id, revision, chunks, ete_index: 0, request_id: crypto.randomUUID(), ...more };
    return this.device.postTo(this.path, "text_save", fields);
  }

  async exchange(action: DocumentLockExchange["action"], more: Partial<DocumentLockExchange> = {}) {
    const exchange: DocumentLockExchange = { client: this.client, action, proofs: {}, ...more };
    const fields = { sync: "", stack_id: this.id, document_editor: JSON.stringify(exchange) };
    return this.device.postTo(this.path, "sync", fields);
  }

  /** Claims sections, and returns the tokens received. */
  async claim(...sections: string[]): Promise<Record<string, string>> {
    const { collaboration } = await this.exchange("claim", { sections });
    const own = Object.entries(collaboration!.locks).flatMap(([key, { token }]) => (token ? [[key, token]] : []));
    return Object.fromEntries(own);
  }

  /** The locks to send with a save */
  lease(proofs: Record<string, string>): { document_editor: string } {
    return { document_editor: JSON.stringify({ client: this.client, proofs }) };
  }
}
