/** Deletes an account permanently, with everything that belongs to it. */
import { type Asking, refusalWithoutPassword, signOut } from "../access/index.ts";
import type { Handlers } from "../call/index.ts";
import type { Database } from "../database/index.ts";
import { dropUnusedPictures, picturesOf } from "../pictures/index.ts";
import { tokenForAnswer } from "./sign-in.ts";

/** Deletes an account's row, which also deletes all rows that refer to it. */
function removeAccount({ database, now, session }: Asking, account: number): void {
  const pictures = picturesOf(database, account);
  // Other accounts on this device stay signed in.
  signOut(database, session, account, now);
  database.run("DELETE FROM email_login WHERE email = (SELECT email FROM account WHERE id = ?)", account);
  database.run("DELETE FROM mail WHERE recipient = (SELECT email FROM account WHERE id = ?) COLLATE NOCASE", account);
  database.run("DELETE FROM account WHERE id = ?", account);
  database.run("INSERT INTO removal DEFAULT VALUES");
  dropUnusedPictures(database, pictures);
}

/**
 * Erases deleted accounts from unused parts of the files. If that fails or is interrupted, the next start repeats it.
 */
export async function finishRemovals(database: Database): Promise<void> {
  if (!database.one("SELECT 1 FROM removal")) return;
  try {
    await database.eraseDeletedData();
    database.run("DELETE FROM removal");
  } catch (error) {
    console.error("Data of a deleted account may still be in the database files.", error);
  }
}

export const removalProcedures = {
  async terminate({ pass }, call) {
    const refusal = await refusalWithoutPassword(call, pass);
    if (refusal) return refusal;
    const { database } = call;
    // The session may have ended while the password was being checked.
    database.transaction(() => removeAccount(call, call.recheckRights().account.id));
    void finishRemovals(database);
    return { success: "true", token: tokenForAnswer(call) };
  },
} satisfies Partial<Handlers>;
