/** `callProcedure`, by which screens post one procedure and get its typed answer. */
import { type AnswerOf, type PostOf, type ProcedureName, procedures } from "../../../shared/protocol/index.ts";
import { canceledRequestError, codeOf, MAINTENANCE } from "../../core/errors/index.ts";
import { request } from "./request.ts";
import type { RequestParams } from "./request-params.ts";
import { requestServices } from "./request-services.ts";

export type CallOptions = Pick<RequestParams, "url" | "sync" | "signal" | "failureCategory">;

/** Why a procedure has no answer: the status is 0 when the server wasn't reached. */
export class ProcedureError extends Error {
  override readonly name = "ProcedureError";
  readonly status: number;
  /** The answer's or the failure's `code`, or "". */
  readonly code: string;

  constructor(message: string, status: number, code: string, cause?: unknown) {
    super(message, { cause });
    this.status = status;
    this.code = code;
  }
}

/** Ends the calls that only read when the router leaves the screen that asked. Writes go on. */
let screen: AbortController | undefined;

function screenSignal(): AbortSignal {
  if (!screen) {
    screen = new AbortController();
    const leave = () => {
      screen?.abort(canceledRequestError());
      screen = undefined;
    };
    document.body.addEventListener("unload", leave, { once: true });
  }
  return screen.signal;
}

/**
 * Posts a procedure to the server address of the current path, or to the given one. Resolves with the answer, a refusal
 * included; rejects with a `ProcedureError` when there was no usable answer.
 */
export function callProcedure<Name extends ProcedureName>(
  name: Name,
  post: PostOf<Name>,
  options: CallOptions = {},
): Promise<AnswerOf<Name>> {
  const signals = [options.signal, procedures[name].reads ? screenSignal() : undefined];
  return new Promise((resolve, reject) => {
    const refuse = (answer: unknown, status: number, cause?: unknown) => {
      const code = codeOf(answer) || codeOf(cause);
      const error = new ProcedureError(`No usable answer to "${name}" (status ${status}).`, status, code, cause);
      if (code === MAINTENANCE) requestServices().markErrorHandled(error);
      reject(error);
    };
    request<AnswerOf<Name>>({
      ...options,
      post: { proc: name, ...post },
      signal: AbortSignal.any(signals.filter((signal) => signal !== undefined)),
      json: true,
      // In a browser the session is a cookie of the server's.
      cross: true,
      settleOnMaintenance: true,
      success: (answer) => (typeof answer === "object" && answer ? resolve(answer) : refuse(answer, 200)),
      failure: refuse,
      onDiscard: () => reject(canceledRequestError()),
    }).catch(reject);
  });
}
