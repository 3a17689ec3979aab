/**
 * Ways to sign in other than the login form: from another device, after forgetting the password, and from a
 * notification.
 */
import type { AccountRow, EmailLoginRefusal, SignedInAnswer, SignInRefusal } from "./accounts.ts";
import { type Answer, answers } from "./answer.ts";
import { flag, oneOf, optional, text } from "./fields.ts";
import { acts, reads } from "./procedure.ts";

/** How long a code for another device is valid, in milliseconds */
export const DEVICE_CODE_LIFE = 300_000;

/** The code was used or canceled, or has expired */
export const DEVICE_CODE_CLOSED = "device_code_closed";

/** The paths of links and of scanned codes, followed by the code */
export const DEVICE_CODE_PATHS = { link: "/login-link/", qr: "/qr-login/" } as const;

/**
 * The paths to which requests for a new password are posted, without the name of a procedure. Links in e-mails lead to
 * the second path, followed by 30 lowercase letters and digits.
 */
export const RECOVERY_PATHS = { request: "/forgot", recover: "/forgot/recover/" } as const;

/** The state of a link from an e-mail. 1 means yes. */
export interface RecoveryState extends Answer {
  success: "true";
  valid: 0 | 1;
  /** The link was already used to set a password */
  used?: 1;
  /** The account requires a long password */
  strong?: 1;
  /** The address of the account, for password managers */
  email?: string;
}

/** A notification, for anyone who has its link. Exactly one of the states applies. */
export interface NotificationAnswer extends Answer, Partial<AccountRow> {
  /** The password is required */
  card?: "true";
  /** Expired or unknown */
  expired?: "true";
  /** The item of the notification was deleted */
  gone?: "true";
  /** The account is signed in on this device */
  logged_in?: "true";
  /** No password is required */
  already_logged_in?: "true";
  /** The text of the notification */
  text?: string;
  hash?: string;
  /** Where the notification leads: a fragment of the account's address, or absent */
  target?: string;
}

const anybody = ["anybody"] as const;

export const entrance = {
  /**
   * Creates a code with which another device can sign in to the account with this hash, which has to be signed in here.
   */
  qr_auth_start: acts(
    ["signedIn"],
    { account: text(), confirm: oneOf(["1"]) },
    /** `code` is for signing in, `monitor` for watching and canceling */
    answers<Answer & { code?: string; monitor?: string }>(),
  ),
  qr_auth_status: reads(
    anybody,
    { code: text(), monitor: text() },
    answers<Answer & { state: "waiting" | "used" | "expired" }>(),
  ),
  qr_auth_cancel: acts(anybody, { code: text(), monitor: text() }, answers<Answer>()),
  /** Returns whose account the code opens, and signs in here after the confirmation. */
  qr_auth_login: acts(
    anybody,
    { code: text(), confirm: optional(oneOf(["1"])) },
    answers<(AccountRow & { success: "true"; hash?: undefined }) | SignedInAnswer | SignInRefusal>(),
  ),

  /** Sends a link with which the password of the account with this address can be set, by e-mail. */
  recovery_send: acts(anybody, { email: text() }, answers<(Answer & { success: "true" }) | EmailLoginRefusal>()),
  /** Returns the state of the link at the posted address, or uses it to set the password and to sign in. */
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

  /** Returns the text of the notification behind a link, and where it leads. */
  notify_get: reads(anybody, { notification_hash: text() }, answers<NotificationAnswer>()),
  /** Signs in with the password of the notification's account. The message of a refusal has the name of the field. */
  notify_login: acts(
    anybody,
    { notification_hash: text(), password: text() },
    answers<(SignedInAnswer & { target: string }) | (Answer & { success: "false"; password?: string })>(),
  ),
};
