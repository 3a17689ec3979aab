/**
 * The kinds of clients that an account has been used with: programs, extensions, and the applications of each system
 */
import { CLIENT_KINDS, type ClientKind } from "../../shared/protocol/index.ts";
import type { Database } from "../database/index.ts";

const known: ReadonlySet<string> = new Set(CLIENT_KINDS);

/** Remembers a kind for an account. Unknown kinds are ignored. */
export function rememberClient(database: Database, account: number, kind: string): void {
  if (known.has(kind)) database.run("INSERT OR IGNORE INTO client_kind (account, kind) VALUES (?, ?)", account, kind);
}

export function usedClients(database: Database, account: number): ClientKind[] {
  return database
    .all<{ kind: ClientKind }>("SELECT kind FROM client_kind WHERE account = ?", account)
    .map(({ kind }) => kind);
}
