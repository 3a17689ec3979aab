/** What the procedure handlers of all areas have in common: their type, and what they know of a request. */
import type { AnswerOf, Caller, FieldsOf, ProcedureName, procedures } from "../../shared/protocol/index.ts";
import type { Account, Asking, Collection, Passwords, Visitor } from "../access/index.ts";
import type { Log } from "../log/index.ts";
import type { Outbox } from "./outbox.ts";
import type { RawAnswer } from "./raw-answer.ts";

export interface Call extends Asking {
  readonly outbox: Outbox;
  readonly passwords: Passwords;
  /** The server's own origin, under which it serves the pages. */
  readonly address: string;
  /** The path that was posted to. */
  readonly path: string;
  /** The network that the request comes from. */
  readonly network: string;
  /** The page can protect a session token. */
  readonly native: boolean;
}

/** Where a call leads that somebody has a right to. */
export interface Entry {
  /** Whose data it concerns. */
  readonly account: Account;
  /** The id of the account that asks, or 0: also visitors of a collection may change what lies in it. */
  readonly caller: number;
  /** What the page follows. */
  readonly log: Log;
  /** The public collection that was posted to. */
  readonly visit?: Visit;
}

export interface Visit {
  readonly collection: Collection;
  readonly visitor: Visitor;
}

/** A call that concerns an account. Whoever asks has the right to it, and to the items that the fields name. */
export interface AccountCall extends Call, Entry {
  /** Finds out once more: since the call began, rights may have ended and the account may have changed. */
  readonly enterAgain: () => Entry;
  /** The name of a write that may come again, or "". */
  readonly requestId: string;
  /** Its answer mustn't be kept. */
  readonly forgets: boolean;
}

/** A call that only a collection's own page makes. */
export interface CollectionCall extends AccountCall {
  readonly visit: Visit;
}

type CallerOf<Name extends ProcedureName> = (typeof procedures)[Name]["by"][number];

/** What the handler of a procedure gets beside the fields: it hangs on who may call. */
export type CallOf<Name extends ProcedureName> = [Extract<CallerOf<Name>, "anybody" | "signedIn">] extends [never]
  ? [Exclude<CallerOf<Name>, Extract<Caller, "reader" | "writer" | "administrator">>] extends [never]
    ? CollectionCall
    : AccountCall
  : Call;

type Reply<Name extends ProcedureName> = AnswerOf<Name> | RawAnswer;

export type Handler<Name extends ProcedureName> = (
  fields: FieldsOf<Name>,
  call: CallOf<Name>,
) => Reply<Name> | Promise<Reply<Name>>;

/** One handler for each procedure. An area has those of its procedures. */
export type Handlers = { readonly [Name in ProcedureName]: Handler<Name> };
