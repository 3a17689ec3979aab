/**
 * Declares a procedure: who may call it, its fields, its answer, and whether it reads, writes to an account or only
 * changes who is signed in.
 */
import type { Answers, Refused, WriteAnswer } from "./answer.ts";
import type { Cursor, Fields, PostedFields } from "./fields.ts";

/**
 * Who may call a procedure. At an account's address: its "owner", who is signed in to it on this device. At a public
 * collection's address: a "reader", a "writer" or an "administrator", according to their rights; then the call concerns
 * the account that the collection belongs to. A "visitor" is anyone there who is signed in to any account; then it
 * concerns that account. At any address: "anybody", or everyone who is "signedIn" to some account on this device.
 */
export type Caller = "anybody" | "signedIn" | "owner" | "reader" | "writer" | "administrator" | "visitor";

export interface Procedure<
  By extends Caller = Caller,
  Declared extends Fields = Fields,
  Post = unknown,
  Reply = unknown,
> {
  /** Who may call the procedure */
  readonly by: readonly By[];
  readonly fields: Declared;
  /**
   * Changes nothing on the server. The request can be canceled when its page is closed, and doesn't wait for others.
   */
  readonly reads: boolean;
  /** Changes an account's data. The request contains a cursor and a `request_id`, and the answer contains events. */
  readonly writes: boolean;
  /** The name of a field. If its value is true or "read", the procedure only reads. */
  readonly readsWith?: string;
  /** The answer contains secrets and isn't stored. A repeated request only learns that it was successful. */
  readonly forgets?: boolean;
  /** Never set; only for type checking */
  readonly post?: Post;
  readonly answer?: Reply;
}

/** Declares a procedure that only reads. */
export function reads<const By extends Caller, Declared extends Fields, Reply>(
  by: readonly By[],
  fields: Declared,
  _answer: Answers<Reply>,
): Procedure<By, Declared, PostedFields<Declared>, Reply> {
  return { by, fields, reads: true, writes: false };
}

/** The fields that every write to an account has in addition to its own */
interface Write {
  sync?: Cursor;
  /**
   * Identifies the request: a random text of at most 100 characters. If a request is repeated because its answer was
   * lost, nothing is changed and the first answer is returned.
   */
  request_id?: string;
}

/**
 * Declares a procedure that changes the data of an account or a collection. Its answer may contain fields in addition
 * to those of every write.
 */
export function writes<
  const By extends Exclude<Caller, "anybody" | "signedIn">,
  Declared extends Fields,
  Reply = unknown,
>(
  by: readonly By[],
  fields: Declared,
  _answer?: Answers<Reply>,
  more?: Pick<Procedure, "readsWith" | "forgets">,
): Procedure<By, Declared, PostedFields<Declared> & Write, (WriteAnswer & Reply) | Refused> & {
  readonly writes: true;
} {
  return { by, fields, reads: false, writes: true, ...more };
}

/** Declares a procedure that changes something else, such as who is signed in or has access. */
export function acts<const By extends Caller, Declared extends Fields, Reply>(
  by: readonly By[],
  fields: Declared,
  _answer: Answers<Reply>,
): Procedure<By, Declared, PostedFields<Declared>, Reply> {
  return { by, fields, reads: false, writes: false };
}
