/** What the procedure handlers of the area files have in common: their type, and what they know of a request. */
import type { Answer, AnswerOf, PostOf, ProcedureName } from "../shared/protocol/index.ts";
import type { Account } from "./accounts.ts";
import type { Database } from "./database.ts";
import type { Outbox } from "./outbox.ts";
import type { Passwords } from "./passwords.ts";
import type { Session } from "./sessions.ts";
import type { SiteReader } from "./site-reader.ts";

export interface Call {
  readonly database: Database;
  readonly outbox: Outbox;
  readonly passwords: Passwords;
  readonly sites: SiteReader;
  /** The time of the request, in milliseconds. */
  readonly now: number;
  /** The server's own origin, under which it serves the pages. */
  readonly address: string;
  /** The path that was posted to. */
  readonly path: string;
  /** The hash of the account whose endpoint was posted to, or "". */
  readonly hash: string;
  /** The account that it concerns, where the right to that has been checked already. */
  readonly account?: Account;
  readonly session: Session;
  /** The page can protect a session token. */
  readonly native: boolean;
  /** The file of a multipart form. */
  readonly file: File | undefined;
}

/** Posted fields as they arrive: each may be missing, and each is a text. */
export type Posted<Name extends ProcedureName> = { readonly [Field in keyof PostOf<Name>]?: string };

/** An answer that is no record: text that is JSON already, or a picture. */
export class RawAnswer {
  readonly body: string | Uint8Array<ArrayBuffer>;
  readonly type: string;

  constructor(body: string | Uint8Array<ArrayBuffer>, type: string) {
    this.body = body;
    this.type = type;
  }
}

type Reply<Name extends ProcedureName> = AnswerOf<Name> | RawAnswer;

export type Handler<Name extends ProcedureName> = (
  post: Posted<Name>,
  call: Call,
) => Reply<Name> | Promise<Reply<Name>>;

/** One handler for each procedure. An area file exports those of its procedures. */
export type Handlers = { readonly [Name in ProcedureName]: Handler<Name> };

/** Thrown by a handler to refuse a request; what its transaction has written is undone. */
export class Refusal extends Error {
  readonly answer: Answer;

  constructor(answer: Answer) {
    super(answer.error ?? "Refused");
    this.answer = { success: "false", ...answer };
  }
}

/** The refusal of a request that no page of ours sends. */
export function malformed(): Refusal {
  return new Refusal({ error: "[[Dovenix could not read this request. =mfr4q1]]", code: "malformed" });
}

/** A posted whole number, 0 or more. */
export function wholeNumber(text: string | undefined): number {
  if (!/^\d{1,15}$/.test(text ?? "")) throw malformed();
  return Number(text);
}

/** A posted JSON text's value. */
export function jsonValue(text: string | undefined): unknown {
  try {
    return JSON.parse(text ?? "");
  } catch {
    throw malformed();
  }
}
