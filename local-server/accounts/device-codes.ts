/** Codes for signing in to the same account on another device without a password */
import { randomBytes } from "node:crypto";
import { DEVICE_CODE_CLOSED, DEVICE_CODE_LIFE } from "../../shared/protocol/index.ts";
import { type Account, accountById, digestOf, matchesDigest, signedInAccounts } from "../access/index.ts";
import { type Call, type Handlers, malformed } from "../call/index.ts";
import { signInAccount } from "./sign-in.ts";

interface DeviceCode {
  monitor: string;
  account: number;
  used: number;
}

/** A code that hasn't expired. Watching it also requires the second secret. */
function findCode({ database, now }: Call, code: string, monitor?: string): DeviceCode | undefined {
  const found = database.one<DeviceCode>(
    "SELECT monitor, account, used FROM device_code WHERE code = ? AND created > ?",
    digestOf(code),
    now - DEVICE_CODE_LIFE,
  );
  return found && (monitor === undefined || matchesDigest(monitor, found.monitor)) ? found : undefined;
}

const describe = ({ email, icon, name }: Account) => ({ name, email, icon });

export const deviceCodeProcedures = {
  qr_auth_start({ account: hash }, call) {
    const account = signedInAccounts(call).find((candidate) => candidate.hash === hash);
    if (!account) throw malformed();
    const { database, now } = call;
    const [code, monitor] = [randomBytes(32).toString("base64url"), randomBytes(32).toString("base64url")];
    database.transaction(() => {
      database.run("DELETE FROM device_code WHERE created <= ?", now - DEVICE_CODE_LIFE);
      database.run(
        "INSERT INTO device_code (code, monitor, account, created) VALUES (?, ?, ?, ?)",
        digestOf(code),
        digestOf(monitor),
        account.id,
        now,
      );
    });
    return { success: "true", code, monitor };
  },

  qr_auth_status({ code, monitor }, call) {
    const found = findCode(call, code, monitor);
    return { success: "true", state: !found ? "expired" : found.used ? "used" : "waiting" };
  },

  qr_auth_cancel({ code, monitor }, call) {
    if (findCode(call, code, monitor)) call.database.run("DELETE FROM device_code WHERE code = ?", digestOf(code));
    return { success: "true" };
  },

  qr_auth_login({ code, confirm }, call) {
    const { database } = call;
    return database.transaction(() => {
      const found = findCode(call, code);
      if (!found || found.used) return { success: "false", failure: DEVICE_CODE_CLOSED };
      const account = accountById(database, found.account)!;
      if (!confirm) return { success: "true", ...describe(account) };
      database.run("UPDATE device_code SET used = 1 WHERE code = ?", digestOf(code));
      return signInAccount(call, account);
    });
  },
} satisfies Partial<Handlers>;
