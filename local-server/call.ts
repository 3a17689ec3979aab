/** What the procedure handlers of the area files have in common: their type, and what they know of a request. */
import type { Answer, AnswerOf, PostOf, ProcedureName } from "../src/server/procedures.ts";
import type { Database } from "./database.ts";
import type { Outbox } from "./outbox.ts";
import type { Session } from "./sessions.ts";

export interface Call {
  readonly database: Database;
  readonly outbox: Outbox;
  /** The time of the request, in milliseconds. */
  readonly now: number;
  /** The hash of the account whose endpoint was posted to, or "". */
  readonly hash: string;
  readonly session: Session;
  /** The page can protect a session token. */
  readonly native: boolean;
}

/** Posted fields as they arrive: each may be missing, and each is a text. */
export type Posted<Name extends ProcedureName> = { readonly [Field in keyof PostOf<Name>]?: string };

export type Handler<Name extends ProcedureName> = (
  post: Posted<Name>,
  call: Call,
) => AnswerOf<Name> | Promise<AnswerOf<Name>>;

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
