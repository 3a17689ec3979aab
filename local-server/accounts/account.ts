/** Changes that owners make to their account itself */
import type { AccountRefusal, FieldsOf } from "../../shared/protocol/index.ts";
import {
  type Account,
  accountByEmail,
  refusalWithoutPassword,
  revokePendingSignIns,
  revokeSignIns,
} from "../access/index.ts";
import { type Handlers, Refusal } from "../call/index.ts";
import { storePicture } from "../pictures/index.ts";
import { readSetting } from "../settings/index.ts";
import { type Change, write } from "../write/index.ts";
import { emailError, emailTakenMessage, nameError, passwordError } from "./own-data.ts";

type OwnData = "name" | "email" | "icon";

/** Saves the account's own data and notifies its other windows. Unchanged values cause no event. */
export function saveOwnData({ account, database, log }: Change, data: Partial<Pick<Account, OwnData>>): void {
  for (const [key, value] of Object.entries(data) as [OwnData, string][]) {
    if (account[key] === value) continue;
    if (key === "email") {
      // Mail to the old address can no longer be used to sign in.
      revokePendingSignIns(database, account.id);
      database.run("UPDATE account SET email_confirmed = 0 WHERE id = ?", account.id);
    }
    database.run(`UPDATE account SET ${key} = ? WHERE id = ?`, value, account.id);
    log({ table: "users", event_action: "edit", key, value });
  }
}

function refusal(item: AccountRefusal["item"], failure: string): AccountRefusal {
  return { success: "false", failure, item, settings: "true" };
}

/** The errors in the form, by field; undefined if it is valid */
function formErrors(
  { email, name, new_pass }: Partial<FieldsOf<"account">>,
  takesLongOnly: boolean,
): AccountRefusal | undefined {
  const faults = {
    name: name === undefined ? undefined : nameError(name),
    email: email === undefined ? undefined : emailError(email),
    new_pass: new_pass ? passwordError(new_pass, takesLongOnly) : undefined,
  };
  for (const [item, fault] of Object.entries(faults)) {
    if (fault) return refusal(item as keyof typeof faults, fault);
  }
  return undefined;
}

export const accountProcedures = {
  async account({ new_pass, pass = "", ...texts }, call) {
    const { account, database, now, passwords, session } = call;
    const name = texts.name?.trim();
    const email = texts.email?.trim();
    const fault = formErrors({ name, email, new_pass }, readSetting(database, account.id, "strongPassword") === 1);
    if (fault) return fault;
    const isOtherAddress = email !== undefined && email !== account.email;
    const refused = new_pass || isOtherAddress ? await refusalWithoutPassword(call, pass) : undefined;
    if (refused) return refused;
    const password = new_pass && (await passwords.hash(new_pass));

    return write(call, (change) => {
      const owner = email && accountByEmail(database, email);
      if (owner && owner.id !== account.id) throw new Refusal(refusal("email", emailTakenMessage()));
      const data = { ...(name && { name }), ...(email && { email }) };
      saveOwnData(change, data);
      if (password) {
        database.run("UPDATE account SET password = ? WHERE id = ?", password, account.id);
        // The old password may have been used to sign in elsewhere.
        revokeSignIns(database, session, account.id, false, now);
      }
      return data;
    });
  },

  account_icon({ file }, call) {
    return write(call, (change) => {
      const icon = storePicture(change.database, file);
      saveOwnData(change, { icon });
      return { icon };
    });
  },

  account_icon_remove(_fields, call) {
    return write(call, (change) => {
      saveOwnData(change, { icon: "" });
      return {};
    });
  },
} satisfies Partial<Handlers>;
