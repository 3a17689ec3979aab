/**
 * `callNow`, for actions whose result the user is waiting for. Other changes are sent when the network is back, however
 * late. But nobody wants to find out hours later that all bookmarks have been deleted after all.
 */
import type { PostOf, ProcedureName } from "../../../shared/protocol/index.ts";
import { lacksNetwork } from "../../core/addresses/index.ts";
import { codeOf, REQUEST_CANCELED } from "../../core/errors/index.ts";
import { type CallAnswer, type CallOptions, callProcedure, ProcedureError } from "./call.ts";

/** In milliseconds */
const TIMEOUT = 20_000;

function noAnswer(name: ProcedureName, cause?: unknown): ProcedureError {
  return new ProcedureError(`No answer to "${name}" in time.`, 0, "", cause);
}

/**
 * Calls a procedure of the open account now or never: without a network it rejects immediately, and without an answer
 * after a while. Only in the second case may the server have carried it out.
 */
export async function callNow<Name extends ProcedureName>(
  name: Name,
  post: PostOf<Name>,
  options: Omit<CallOptions, "ofAccount" | "signal"> = {},
): Promise<CallAnswer<Name>> {
  if (lacksNetwork()) throw noAnswer(name);
  const signal = AbortSignal.timeout(TIMEOUT);
  try {
    return await callProcedure(name, post, { ...options, ofAccount: true, signal });
  } catch (error) {
    throw signal.aborted && codeOf(error) === REQUEST_CANCELED ? noAnswer(name, error) : error;
  }
}
