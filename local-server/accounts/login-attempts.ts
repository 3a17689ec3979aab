/** Slows down whoever guesses passwords: after so many failures, an e-mail address has to wait. */
import type { Database } from "../database/index.ts";

export const FAILED_LOGINS = { most: 10, within: 15 * 60_000 };

/**
 * Notes a login before its password is checked, so that many at once don't get past the limit. Answers its id, or nothing
 * when the address has to wait.
 */
export function beginLogin(database: Database, email: string, now: number): number | undefined {
  return database.transaction(() => {
    database.run("DELETE FROM login_attempt WHERE at <= ?", now - FAILED_LOGINS.within);
    const failed = database.one<{ count: number }>(
      "SELECT count(*) AS count FROM login_attempt WHERE email = ?",
      email,
    );
    if (failed!.count >= FAILED_LOGINS.most) return undefined;
    return database.run("INSERT INTO login_attempt (email, at) VALUES (?, ?)", email, now).id;
  });
}

/** Forgets a login whose password was right. */
export function endLogin(database: Database, login: number): void {
  database.run("DELETE FROM login_attempt WHERE id = ?", login);
}
