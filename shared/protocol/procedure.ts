/**
 * What one line of a table says of its procedure: who may call it, which fields it takes, what it answers, and whether it
 * reads, writes to an account or only changes who is signed in.
 */
import type { Answers, Refused, WriteAnswer } from "./answer.ts";
import type { Cursor, Fields, PostedFields } from "./fields.ts";

/**
 * Who may call. At an account's address: its "owner", who is signed in to it on this device. At a public collection's: a
 * "reader" who may see it, a "writer", an "administrator", and as a "visitor" everybody who is signed in to any account;
 * for that one the call then concerns the visitor's own account, for all others the one that the collection lies in.
 * Everywhere: "anybody", and with "signedIn" whoever is signed in to any account on this device.
 */
export type Caller = "anybody" | "signedIn" | "owner" | "reader" | "writer" | "administrator" | "visitor";

export interface Procedure<
  By extends Caller = Caller,
  Declared extends Fields = Fields,
  Post = unknown,
  Reply = unknown,
> {
  /** Each of these may call. */
  readonly by: readonly By[];
  readonly fields: Declared;
  /** Changes nothing on the server: such a request may be dropped when its page is left, and waits for no other. */
  readonly reads: boolean;
  /** Changes an account's data: it takes a cursor and a `request_id`, and its answer brings events. */
  readonly writes: boolean;
  /** One of the fields: with a yes or "read" in it, the procedure only reads. */
  readonly readsWith?: string;
  /** The answer holds what mustn't be kept: whoever repeats the request learns that it was done, and no more. */
  readonly forgets?: boolean;
  /** Never set; they exist for the compiler. */
  readonly post?: Post;
  readonly answer?: Reply;
}

/** A procedure that only reads. */
export function reads<const By extends Caller, Declared extends Fields, Reply>(
  by: readonly By[],
  fields: Declared,
  _answer: Answers<Reply>,
): Procedure<By, Declared, PostedFields<Declared>, Reply> {
  return { by, fields, reads: true, writes: false };
}

/** Posted with every write to an account, beside the fields of its own. */
interface Write {
  sync?: Cursor;
  /**
   * Names the request: random, at most 100 characters. One that comes again, because its answer was lost, changes nothing
   * and gets the first answer.
   */
  request_id?: string;
}

/** A procedure that changes an account's data, or a collection's. Its answer may have fields beside those of every write. */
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

/** A procedure that changes something else: who is signed in, who is let in. */
export function acts<const By extends Caller, Declared extends Fields, Reply>(
  by: readonly By[],
  fields: Declared,
  _answer: Answers<Reply>,
): Procedure<By, Declared, PostedFields<Declared>, Reply> {
  return { by, fields, reads: false, writes: false };
}
