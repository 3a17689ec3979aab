/** Takes a posted procedure to its handler, with the session that it was sent with, and answers what comes back. */
import type { Answer, ProcedureName } from "../shared/protocol/index.ts";
import { accountProcedures } from "./accounts.ts";
import { appDataProcedures } from "./app-data.ts";
import { approvalProcedures } from "./approvals.ts";
import { type Call, type Handlers, type RawAnswer, Refusal } from "./call.ts";
import { collectionProcedures } from "./collection-visits.ts";
import { isOfVisitor, runForVisitor } from "./collection-writes.ts";
import { emailLoginProcedures } from "./email-login.ts";
import { iconProcedures } from "./icons.ts";
import { itemProcedures } from "./items.ts";
import { loadProcedures } from "./load.ts";
import { settingProcedures } from "./settings.ts";
import { siteDataProcedures } from "./site-data.ts";

const handlers: Handlers = {
  ...accountProcedures,
  ...appDataProcedures,
  ...approvalProcedures,
  ...collectionProcedures,
  ...emailLoginProcedures,
  ...iconProcedures,
  ...itemProcedures,
  ...loadProcedures,
  ...settingProcedures,
  ...siteDataProcedures,
};

/** Pages post to the second one when they sign out. */
const ACCOUNT_ENDPOINT = /^\/(?:bookmarks|logout)\/index\/acc\/([a-z0-9]{30})\/?$/;

/** The hash of the account whose endpoint an address is, or "". */
export function accountHashOf(path: string): string {
  return path.match(ACCOUNT_ENDPOINT)?.[1] ?? "";
}

export function isProcedure(name: string | undefined): name is ProcedureName {
  return name !== undefined && Object.hasOwn(handlers, name);
}

/** Runs a procedure. The table gives every handler its own fields, which the compiler can't follow through a variable. */
export async function runProcedure(
  name: ProcedureName,
  post: Record<string, string>,
  call: Call,
): Promise<Answer | RawAnswer> {
  const handler = handlers[name] as (
    post: Readonly<Record<string, string>>,
    call: Call,
  ) => Answer | RawAnswer | Promise<Answer | RawAnswer>;
  try {
    if (isOfVisitor(name, call)) return await runForVisitor(name, post, call, async (...args) => handler(...args));
    return await handler(post, call);
  } catch (error) {
    if (error instanceof Refusal) return error.answer;
    throw error;
  }
}
