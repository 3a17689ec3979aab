/** Calls procedures about the web page of a link, in the open account or collection. */
import type { AnswerOf, PostOf, ProcedureName } from "../../../shared/protocol/index.ts";
import { callProcedure, WriteRefused } from "../../server/requests/index.ts";
import { account } from "../../server/state/index.ts";

/** In milliseconds. The server responds within seconds, even if the web page doesn't. */
const TIMEOUT = 30_000;

type Accepted<Answer> = Extract<Answer, { success: "true" }>;

/** The server has refused, or hasn't responded in time. Other links may still work. */
export class LinkRefused extends Error {
  override readonly name = "LinkRefused";
}

/**
 * Resolves with the server's response if it has accepted the request. Rejects with a `LinkRefused` if the link may be
 * the cause.
 */
export async function askAboutLink<Name extends ProcedureName>(
  name: Name,
  fields: PostOf<Name>,
): Promise<Accepted<AnswerOf<Name>>> {
  const signal = AbortSignal.timeout(TIMEOUT);
  let answer: AnswerOf<Name>;
  try {
    answer = await callProcedure(name, fields, { url: account.url(), signal });
  } catch (cause) {
    if (signal.aborted) throw new LinkRefused(`No answer to "${name}" in time.`, { cause });
    if (cause instanceof WriteRefused) throw new LinkRefused(`"${name}" was refused.`, { cause });
    throw cause;
  }
  if ((answer as { success?: unknown }).success !== "true") {
    throw new LinkRefused(`"${name}" was refused.`, { cause: answer });
  }
  return answer as Accepted<AnswerOf<Name>>;
}
