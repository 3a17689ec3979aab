/**
 * `callNow`, for what somebody does and waits for at the screen. Other changes go out when the network is back, however late that
 * is. Nobody wants to find then that all bookmarks are deleted after all.
 */
import type { PostOf, ProcedureName } from "../../../shared/protocol/index.ts";
import { codeOf, REQUEST_CANCELED } from "../../core/errors/index.ts";
import { type CallAnswer, type CallOptions, callProcedure, ProcedureError } from "./call.ts";

/** How long it may take, in milliseconds. */
const PATIENCE = 20_000;

function noAnswer(name: ProcedureName, cause?: unknown): ProcedureError {
  return new ProcedureError(`No answer to "${name}" in time.`, 0, "", cause);
}

/**
 * Posts a procedure of the open account as `callProcedure` does, now or never: without a network it rejects at once, and without
 * an answer after a while. Only in the second case may the server have done it.
 */
export async function callNow<Name extends ProcedureName>(
  name: Name,
  post: PostOf<Name>,
  options: Omit<CallOptions, "ofAccount" | "signal"> = {},
): Promise<CallAnswer<Name>> {
  if (!navigator.onLine) throw noAnswer(name);
  const signal = AbortSignal.timeout(PATIENCE);
  try {
    return await callProcedure(name, post, { ...options, ofAccount: true, signal });
  } catch (error) {
    throw signal.aborted && codeOf(error) === REQUEST_CANCELED ? noAnswer(name, error) : error;
  }
}
