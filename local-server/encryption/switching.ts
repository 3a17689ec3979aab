/** The procedures that change or remove an account's key, which starts its conversion */
import { randomBytes } from "node:crypto";
import { type AccountKeys, ENCRYPTION_CHANGE } from "../../shared/protocol/index.ts";
import { accountById, refusalWithoutPassword } from "../access/index.ts";
import { type Handlers, malformed, Refusal } from "../call/index.ts";
import { lastSeq } from "../log/index.ts";
import { type Change, write } from "../write/index.ts";
import type { AttachedTexts } from "./attached-texts.ts";
import { keysOf, refusal } from "./conversion.ts";

/** A salt of 16 bytes in hexadecimal digits, followed by the encrypted hash of a key */
const KEY_CHECK = /^[0-9a-f]{32}[A-Za-z0-9+/]{126}==$/;

function requireNothingPublished({ account, database }: Change): void {
  const published = database.one(
    `SELECT 1 FROM collection WHERE account = ?1 AND published
       AND (folder = 0 OR folder IN (SELECT stack_id FROM stack WHERE account = ?1))`,
    account.id,
  );
  if (!published) return;
  const error = "[[Some of your folders are public, and encrypted folders can’t be. Stop sharing them first. =enc4p2]]";
  throw new Refusal({ error, code: "folder_published" });
}

function keysNow({ account, database }: Change): AccountKeys {
  return keysOf(accountById(database, account.id)!);
}

/** Starts the conversion to a new key, or to none. */
function begin(change: Change, keyCheck: string): void {
  const { account, database } = change;
  const generation = keyCheck ? account.last_ete_index + 1 : 0;
  database.run(
    `UPDATE account SET key_check = ?, key_check_old = key_check, ete_index = ?,
       last_ete_index = max(last_ete_index, ?), converting = 1 WHERE id = ?`,
    keyCheck,
    generation,
    generation,
    account.id,
  );
  const { start } = ENCRYPTION_CHANGE;
  change.log({
    table: "users",
    event_action: keyCheck ? "add" : "remove",
    key: "encryption",
    value: keyCheck ? `${start},${generation},${keyCheck}` : start,
  });
  // Icons that still have to be encrypted count too.
  database.run(
    `INSERT OR REPLACE INTO conversion (account, id, phase, total, source_ete_index, source_key_check, switched)
     SELECT ?1, ?2, 'converting',
       count(*) FILTER (WHERE ete_index <> ?3) + count(*) FILTER (WHERE icon <> '' AND (ete_index <> ?3 OR icon LIKE '!%')),
       ?4, ?5, ?6
     FROM stack WHERE account = ?1`,
    account.id,
    randomBytes(16).toString("hex"),
    generation,
    account.ete_index,
    account.key_check,
    lastSeq(database, { of: "account", id: account.id }),
  );
}

/** Removes a key that hasn't been used yet. */
function dropUnusedKey(change: Change, attached: readonly AttachedTexts[]): void {
  const { account, database } = change;
  if (!account.key_check) return;
  const isUsed =
    database.one("SELECT 1 FROM stack WHERE account = ? AND ete_index <> 0", account.id) ||
    attached.some((kind) => kind.countRemaining(database, account.id, 0));
  if (isUsed) {
    const error = "[[Enter the password of your account to turn encryption off. =enc9w6]]";
    throw new Refusal({ error, code: "password_needed" });
  }
  database.run("UPDATE account SET key_check = '', ete_index = 0, key_changed = 0 WHERE id = ?", account.id);
  change.log({ table: "users", event_action: "remove", key: "encryption", value: ENCRYPTION_CHANGE.reload });
}

export function switchingProcedures(attached: readonly AttachedTexts[]) {
  return {
    async endToEndPassword({ password }, call) {
      const wrong = await refusalWithoutPassword(call, password);
      if (wrong) return wrong;
      const { account, database } = call;
      const losesNotes =
        !account.key_check && attached.some((kind) => kind.hasUnreachableTexts?.(database, account.id));
      return { success: "true", ...(losesNotes && { loses_notes: "true" }) };
    },

    async endToEndSwitch({ key_check = "", password, value: isOn = false }, call) {
      if (isOn && (password === undefined || !KEY_CHECK.test(key_check))) throw malformed();
      const wrong = password === undefined ? undefined : await refusalWithoutPassword(call, password);
      if (wrong) return wrong;
      return write(call, (change) => {
        const { account } = change;
        if (account.converting) {
          const error = "[[The encryption of this account is already being changed. =enc3r7]]";
          throw refusal(call, account, { error, code: "converting" });
        }
        if (isOn && !account.key_check) requireNothingPublished(change);
        if (isOn) begin(change, key_check);
        else if (password !== undefined && account.key_check) begin(change, "");
        else dropUnusedKey(change, attached);
        return keysNow(change);
      });
    },
  } satisfies Partial<Handlers>;
}
