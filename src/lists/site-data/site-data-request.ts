/** Posts procedures about the page behind a link to the open account or collection. */

import type { AnswerOf, PostOf, ProcedureName } from "../../../shared/protocol/index.ts";
import { callProcedure, WriteRefused } from "../../server/requests/index.ts";
import { account } from "../../server/state/index.ts";

/** The server answers within seconds, also about pages that don't. In milliseconds. */
const PATIENCE = 30_000;

type Accepted<Answer> = Extract<Answer, { success: "true" }>;

/** The server has said no, or nothing in time: another link may fare better. */
export class LinkRefused extends Error {
  override readonly name = "LinkRefused";
}

/** The answer to a procedure that the server has accepted. Rejects with a `LinkRefused` when the fault may be the link's. */
export async function askAboutLink<Name extends ProcedureName>(
  name: Name,
  fields: PostOf<Name>,
): Promise<Accepted<AnswerOf<Name>>> {
  const signal = AbortSignal.timeout(PATIENCE);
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
