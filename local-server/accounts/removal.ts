/** Removes an account for good, with everything that belongs to it. */
import { type Asking, refusalWithoutPassword, signOut } from "../access/index.ts";
import type { Handlers } from "../call/index.ts";
import type { Database } from "../database/index.ts";
import { dropUnusedPictures, picturesOf } from "../pictures/index.ts";
import { handedToken } from "./sign-in.ts";

/** Removes an account's row; that of everything else goes with it. */
function removeAccount({ database, now, session }: Asking, account: number): void {
  const pictures = picturesOf(database, account);
  // Another account here stays signed in.
  signOut(database, session, account, now);
  database.run("DELETE FROM email_login WHERE email = (SELECT email FROM account WHERE id = ?)", account);
  database.run("DELETE FROM mail WHERE recipient = (SELECT email FROM account WHERE id = ?) COLLATE NOCASE", account);
  database.run("DELETE FROM account WHERE id = ?", account);
  database.run("INSERT INTO removal DEFAULT VALUES");
  dropUnusedPictures(database, pictures);
}

/** Wipes removed accounts from places of the files that are no longer used. What fails, or is cut off, is done at the next start. */
export async function finishRemovals(database: Database): Promise<void> {
  if (!database.one("SELECT 1 FROM removal")) return;
  try {
    await database.forgetDeleted();
    database.run("DELETE FROM removal");
  } catch (error) {
    console.error("A removed account may still lie in the database's files.", error);
  }
}

export const removalProcedures = {
  async terminate({ pass }, call) {
    const refusal = await refusalWithoutPassword(call, pass);
    if (refusal) return refusal;
    const { database } = call;
    // The check takes a while, and the sign-in may have ended meanwhile.
    database.transaction(() => removeAccount(call, call.enterAgain().account.id));
    void finishRemovals(database);
    return { success: "true", token: handedToken(call) };
  },
} satisfies Partial<Handlers>;
