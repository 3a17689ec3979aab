/** Why an item isn't added, and won't be however often it is sent. */
import { codeOf } from "../../core/errors/index.ts";
import { ProcedureError } from "../../server/requests/index.ts";

/** The server has refused the item. */
export class AddRefused extends Error {
  /** Of the server's answer, or "". */
  readonly code: string;

  constructor(message: string, cause?: unknown) {
    super(message, { cause });
    this.code = codeOf(cause);
  }
}

/** The refusal that an error stands for; the error itself when the server may still take the item. */
export function refusalOf(error: unknown): unknown {
  return error instanceof ProcedureError && error.isFinal ? new AddRefused(error.message, error) : error;
}
