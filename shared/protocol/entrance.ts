/** The ways into an account beside its login: from another device, with a forgotten password, from a notification. */
import type { AccountRow, EmailLoginRefusal, SignedInAnswer, SignInRefusal } from "./accounts.ts";
import { type Answer, answers } from "./answer.ts";
import { flag, oneOf, optional, text } from "./fields.ts";
import { acts, reads } from "./procedure.ts";

/** How long a code for another device counts, in milliseconds. */
export const DEVICE_CODE_LIFE = 300_000;

/** The code is used, too old, or given up. */
export const DEVICE_CODE_CLOSED = "device_code_closed";

/** Below the server's address: where a link and a scanned code lead, followed by the code. */
export const DEVICE_CODE_PATHS = { link: "/login-link/", qr: "/qr-login/" } as const;

/**
 * Where forgotten passwords are posted to, below the server's address, without a procedure name. Mails lead to the second path,
 * followed by 30 lower-case letters and digits.
 */
export const RECOVERY_PATHS = { request: "/forgot", recover: "/forgot/recover/" } as const;

/** How a mailed link stands. 1 is yes. */
export interface RecoveryState extends Answer {
  success: "true";
  valid: 0 | 1;
  /** It has set a password already. */
  used?: 1;
  /** The account takes long passwords only. */
  strong?: 1;
  /** Whose password it is, for programs that keep passwords. */
  email?: string;
}

/** A notification, for whoever has its link. One state holds. */
export interface NotificationAnswer extends Answer, Partial<AccountRow> {
  /** The password is asked for. */
  card?: "true";
  /** Too old, or unknown. */
  expired?: "true";
  /** What it was about is deleted. */
  gone?: "true";
  /** The account is signed in on this device. */
  logged_in?: "true";
  /** Nobody has to type anything. */
  already_logged_in?: "true";
  /** What it says. */
  text?: string;
  hash?: string;
  /** Where it leads: a fragment of the account's address, or nothing. */
  target?: string;
}

const anybody = ["anybody"] as const;

export const entrance = {
  /** Makes a code by which another device gets into the account with this hash, which is signed in here. */
  qr_auth_start: acts(
    ["signedIn"],
    { account: text(), confirm: oneOf(["1"]) },
    /** `code` signs in, `monitor` watches and cancels. */
    answers<Answer & { code?: string; monitor?: string }>(),
  ),
  qr_auth_status: reads(
    anybody,
    { code: text(), monitor: text() },
    answers<Answer & { state: "waiting" | "used" | "expired" }>(),
  ),
  qr_auth_cancel: acts(anybody, { code: text(), monitor: text() }, answers<Answer>()),
  /** Says whose account the code opens, and signs it in here once that is confirmed. */
  qr_auth_login: acts(
    anybody,
    { code: text(), confirm: optional(oneOf(["1"])) },
    answers<(AccountRow & { success: "true"; hash?: undefined }) | SignedInAnswer | SignInRefusal>(),
  ),

  /** Mails a link by which the password of the account with this address can be set. */
  recovery_send: acts(anybody, { email: text() }, answers<(Answer & { success: "true" }) | EmailLoginRefusal>()),
  /** Tells how the link stands that was posted to, or sets the password by it and signs in. */
  recover: acts(
    anybody,
    {
      load: optional(flag),
      pass: optional(text()),
      stayLoggedIn: optional(flag),
      change_password: optional(flag),
    },
    answers<RecoveryState | (SignedInAnswer & { valid: 1 }) | SignInRefusal>(),
  ),

  /** What the notification behind a link says, and where it leads. */
  notify_get: reads(anybody, { notification_hash: text() }, answers<NotificationAnswer>()),
  /** Signs in with the password of the notification's account. A refusal has its message under the name of the field. */
  notify_login: acts(
    anybody,
    { notification_hash: text(), password: text() },
    answers<(SignedInAnswer & { target: string }) | (Answer & { success: "false"; password?: string })>(),
  ),
};
