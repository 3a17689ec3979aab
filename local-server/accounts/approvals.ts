/**
 * Signing in through an approval. Programs and other devices create a request, which the user approves for one of their
 * accounts on the accounts page of a browser.
 */
import {
  APPROVAL_CLOSED,
  APPROVAL_PATHS,
  type ApprovalAnswer,
  type ApprovalKind,
  challengeOf,
  requestIdOf,
} from "../../shared/protocol/index.ts";
import { accountById, rememberClient, signedInAccounts } from "../access/index.ts";
import { type Call, type Handlers, malformed } from "../call/index.ts";
import type { Database } from "../database/index.ts";
import { signInAccount } from "./sign-in.ts";

export const APPROVAL_LIFE = 5 * 60_000;

const REQUEST = /^[\w-]{32,160}$/;
const CLOSED: ApprovalAnswer = { success: "false", failure: APPROVAL_CLOSED };

/** Programs have their own addresses, which need no procedure name. */
const programApprovals = new Map(
  (Object.entries(APPROVAL_PATHS) as [ApprovalKind, string][]).flatMap(([kind, path]) => [
    [`${path}status`, { kind, proc: "extension_auth_status" }],
    [`${path}approve`, { kind, proc: "extension_auth_approve" }],
  ]),
);

/** The procedure for an address, if it belongs to the approval of a program */
export function approvalProcedureAt(path: string): string | undefined {
  return programApprovals.get(path)?.proc;
}

interface Approval {
  account: number | null;
  used: number;
}

/** Stores a request to be signed in. Returns false if it already exists. */
export function requestApproval(database: Database, kind: ApprovalKind, request: string, now: number): boolean {
  return database.transaction(() => {
    database.run("DELETE FROM approval WHERE created <= ?", now - APPROVAL_LIFE);
    if (database.one("SELECT 1 FROM approval WHERE request = ?", request)) return false;
    database.run("INSERT INTO approval (request, kind, created) VALUES (?, ?, ?)", request, kind, now);
    return true;
  });
}

function findApproval({ database, now, path }: Call, request: string): Approval | undefined {
  return database.one<Approval>(
    "SELECT account, used FROM approval WHERE request = ? AND kind = ? AND created > ?",
    request,
    programApprovals.get(path)?.kind ?? "extension",
    now - APPROVAL_LIFE,
  );
}

function readApproval(call: Call, request: string): ApprovalAnswer {
  const approval = findApproval(call, request);
  if (!approval) return CLOSED;
  if (approval.account !== null) return { success: "true", approved: "true" };
  return signedInAccounts(call).length ? { pending: "true" } : { login_required: "true" };
}

export const approvalProcedures = {
  extension_auth_status: ({ request }, call) => readApproval(call, request),

  extension_auth_approve({ email, request }, call) {
    return call.database.transaction(() => {
      const approval = findApproval(call, request);
      if (!approval) return CLOSED;
      const accounts = signedInAccounts(call);
      const account = accounts.find((candidate) => candidate.email === email);
      if (!account) return accounts.length ? { choose_account: "true" } : { login_required: "true" };
      // Only the first approval counts, because the other device may already be signed in to that account.
      if (approval.account !== null && approval.account !== account.id) return CLOSED;
      call.database.run("UPDATE approval SET account = ? WHERE request = ?", account.id, request);
      // An extension reports its browser itself.
      rememberClient(call.database, account.id, programApprovals.get(call.path)?.kind ?? "");
      return { success: "true", approved: "true" };
    });
  },

  async browser_auth_start({ challenge, request }, { database, now }) {
    if (!REQUEST.test(challenge) || request !== (await requestIdOf(challenge))) throw malformed();
    return { success: requestApproval(database, "extension", request, now) ? "true" : "false" };
  },

  async browser_auth_poll({ request, verifier }, call) {
    // The verifier proves that this is the device that started the login.
    if (request !== (await requestIdOf(await challengeOf(verifier)))) throw malformed();
    const { database } = call;
    return database.transaction(() => {
      const approval = findApproval(call, request);
      if (!approval || approval.used) return { success: "false" };
      if (approval.account === null) return { success: "false", pending: "true" };
      database.run("UPDATE approval SET used = 1 WHERE request = ?", request);
      return signInAccount(call, accountById(database, approval.account)!);
    });
  },
} satisfies Partial<Handlers>;
