/** The types that the handlers of all areas share */
import type { AnswerOf, Caller, FieldsOf, ProcedureName, procedures } from "../../shared/protocol/index.ts";
import type { Account, Asking, Collection, Passwords, Visitor } from "../access/index.ts";
import type { Log } from "../log/index.ts";
import type { Outbox } from "./outbox.ts";
import type { RawAnswer } from "./raw-answer.ts";

export interface Call extends Asking {
  readonly outbox: Outbox;
  readonly passwords: Passwords;
  /** The server's own origin, from which it serves the pages */
  readonly address: string;
  /** The path of the request */
  readonly path: string;
  /** The network of the request */
  readonly network: string;
  /** The page can store a session token securely. */
  readonly native: boolean;
}

/** The result of checking the caller's rights */
export interface Entry {
  /** The account that the call concerns */
  readonly account: Account;
  /** The id of the caller's account, or 0. Visitors of a collection may also change its items. */
  readonly caller: number;
  /** The log that the page follows */
  readonly log: Log;
  /** The public collection at whose address the call was made */
  readonly visit?: Visit;
}

export interface Visit {
  readonly collection: Collection;
  readonly visitor: Visitor;
}

/** A call that concerns an account. The caller's right to it, and to the items in the fields, has been checked. */
export interface AccountCall extends Call, Entry {
  /** Checks the caller's rights again, because they or the account may have changed since the call began. */
  readonly recheckRights: () => Entry;
  /** The id of a write, which may be repeated; or "" */
  readonly requestId: string;
  /** The answer must not be stored. */
  readonly forgets: boolean;
}

/** A call that only the page of a collection can make */
export interface CollectionCall extends AccountCall {
  readonly visit: Visit;
}

type CallerOf<Name extends ProcedureName> = (typeof procedures)[Name]["by"][number];

/** The second argument of a procedure's handler, which depends on who may call it */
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

/** A handler for each procedure. Each area provides those of its own procedures. */
export type Handlers = { readonly [Name in ProcedureName]: Handler<Name> };
