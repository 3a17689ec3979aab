/** Why an item can't be added, however often it is sent */
import { codeOf } from "../../core/errors/index.ts";
import { ProcedureError } from "../../server/requests/index.ts";

/** The server has refused the item. */
export class AddRefused extends Error {
  /** The code in the server's answer, or "" */
  readonly code: string;

  constructor(message: string, cause?: unknown) {
    super(message, { cause });
    this.code = codeOf(cause);
  }
}

/** The refusal that an error represents; the error itself if sending the item again may succeed. */
export function refusalOf(error: unknown): unknown {
  return error instanceof ProcedureError && error.isFinal ? new AddRefused(error.message, error) : error;
}
