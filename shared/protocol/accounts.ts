/** Signing in and out, the accounts of a device, and the account itself. */
import { type Answer, answers, type Refused } from "./answer.ts";
import { file, flag, oneOf, optional, text } from "./fields.ts";
import { acts, reads, writes } from "./procedure.ts";

/** The refusal of a sign-in form, with a message for each invalid field under the field's name */
export interface FormRefusal extends Answer {
  /** A message for the whole form. `failure` contains its code. */
  form?: string;
  name?: string;
  email?: string;
  pass?: string;
}

/** An account that is signed in on this device */
export interface AccountRow {
  name: string;
  email: string;
  /** The name of the account's picture, or "" */
  icon: string;
}

export interface SignedInAnswer extends Answer, AccountRow {
  success: "true";
  /**
   * A new session token, for pages that can store it safely. Empty if the device keeps its current token, and for other
   * pages, which get a cookie.
   */
  token: string;
  /** The account's hash, which has 30 characters */
  hash: string;
  confirm_email?: WaitsForCode;
}

/**
 * The password was correct, but the account also requires a code: `login_code_send` sends it by e-mail, and
 * `login_code_verify` checks it, both at the account's endpoint. Until then, the account can only be chosen, loaded
 * (which asks for the code) and signed out.
 */
export type WaitsForCode = "true";

/** The chosen account is no longer signed in on this device. The page shows `message` and loads the list again. */
export const ACCOUNT_SIGNED_OUT = "account_signed_out";

/** In the answers to sign-in requests, `failure` is a code and `message` contains the text. */
export interface SignInRefusal extends Answer {
  success: "false";
  message?: string;
}

/** Why a sign-in by e-mail has failed */
export const EMAIL_LOGIN_FAILURES = {
  /** Too many e-mails to this address. `retry_after` says when the next one can be sent. */
  throttled: "email_throttled",
  /** This isn't an e-mail address */
  invalidAddress: "email_invalid",
  /** The server can't send e-mail at the moment */
  notSent: "email_not_sent",
  /** The code or link is wrong, used or expired */
  invalidCode: "email_code_invalid",
} as const;

export interface EmailLoginRefusal extends SignInRefusal {
  /** In seconds */
  retry_after?: number;
}

/** The current password, posted as `pass`, is wrong, or there were too many wrong attempts. */
export interface PasswordRefusal extends Answer {
  success: "false";
  failure: string;
  /** The invalid field, by its posted name */
  item: "pass";
  /** The password was wrong. If absent, there were too many wrong attempts before. */
  password_incorrect?: "true";
}

/** The account was not changed. */
export interface AccountRefusal extends Refused {
  failure: string;
  /** The invalid field, by its posted name */
  item: "name" | "email" | "new_pass" | "pass";
  /** The field is part of the account's form, not of the dialog that asks for the password */
  settings?: "true";
}

/** Why no code was sent */
export const LOGIN_CODE_FAILURES = {
  /** Too many e-mails. `retry_after` says when the next one can be sent. */
  throttled: EMAIL_LOGIN_FAILURES.throttled,
  invalidAddress: EMAIL_LOGIN_FAILURES.invalidAddress,
  notSent: EMAIL_LOGIN_FAILURES.notSent,
  /** The code is only sent to the account's own address */
  otherAddress: "email_other",
  /** Another account uses this address */
  takenAddress: "email_taken",
} as const;

export interface LoginCodeAnswer extends Answer {
  /** The code was entered in another window, so the account is already signed in */
  signed_in?: "true";
  /** No other address may be entered, because the account's address is confirmed or this device is unknown to it */
  address_fixed?: "true";
  /** When the valid code was sent, as Unix time in seconds */
  sent?: number;
  /** In seconds */
  retry_after?: number;
}

export interface RevokedAnswer extends Answer {
  success: "true";
  /** The number of sessions that were ended */
  revoked_count: number;
}

/**
 * What wants to be signed in: the extension or a browser login, the command line, the launcher, or an AI application
 */
export type ApprovalKind = "extension" | "cli" | "raycast" | "mcp";

/**
 * The paths to which approvals of programs are posted, without the name of a procedure. "status" or "approve" follows.
 * For the extension, there are procedures.
 */
export const APPROVAL_PATHS = {
  cli: "/cli/auth-",
  raycast: "/raycast/auth-",
  mcp: "/mcp/auth-",
} as const satisfies Record<Exclude<ApprovalKind, "extension">, string>;

/** The sign-in request has expired or was already answered */
export const APPROVAL_CLOSED = "approval_closed";

/** The state of a sign-in request. Either one flag or `failure` is set. */
export interface ApprovalAnswer extends Answer {
  approved?: "true";
  /** The request is waiting for approval */
  pending?: "true";
  /** No account is signed in on this device */
  login_required?: "true";
  /** The chosen account is no longer signed in here, but others are */
  choose_account?: "true";
  message?: string;
}

/**
 * The path at which a GET request with the device's session returns the account to open: the one that was last opened
 * on the device, or the only one that is signed in.
 */
export const AUTO_FORWARD_PATH = "/autoforward";
export interface AutoForwardAnswer {
  /** The account's hash, which is also its path. Absent if the user has to choose an account. */
  account?: string;
}

/** The path of account pictures, followed by the account's `icon`. An item's `icon` already is a path. */
export const AVATAR_PATH = "/images/users/avatar/";

const anybody = ["anybody"] as const;

export const accounts = {
  register: acts(
    anybody,
    { name: text(), email: text(), pass: text(), newsletter: optional(flag), stay_logged_in: optional(flag) },
    answers<SignedInAnswer | FormRefusal>(),
  ),
  login: acts(
    anybody,
    { email: text(), pass: text(), stay_logged_in: optional(flag) },
    answers<SignedInAnswer | FormRefusal>(),
  ),
  accounts_get: reads(anybody, {}, answers<Answer & { users: (AccountRow & { confirm_email?: WaitsForCode })[] }>()),
  account_switch: acts(
    anybody,
    { email: text() },
    answers<Answer & { hash?: string; confirm_email?: WaitsForCode; message?: string }>(),
  ),
  /** Signs out the account at the posted address on this device. */
  logout: acts(anybody, {}, answers<Answer & { token?: string; message?: string }>()),

  /** Sends a code and a link that open the account with this address. `request` is random. */
  email_login_send: acts(
    anybody,
    { email: text(), request: text() },
    /** When the next e-mail can be sent, in seconds */
    answers<(Answer & { success: "true"; resend_in: number }) | EmailLoginRefusal>(),
  ),
  /** Signs in with the code or with the secret in the link. */
  email_login_verify: acts(
    anybody,
    { request: text(), code: optional(text()), link: optional(text()), stayLoggedIn: flag },
    answers<SignedInAnswer | EmailLoginRefusal>(),
  ),

  /**
   * Sends the code that is required to sign in, by e-mail. If a valid code was already sent, it is only sent again with
   * `resend`. `email` may only be another address if the account's own was never confirmed.
   */
  login_code_send: acts(anybody, { email: optional(text()), resend: optional(flag) }, answers<LoginCodeAnswer>()),
  /** Checks the code, and signs the account in as requested at login. */
  login_code_verify: acts(
    anybody,
    { otp: text() },
    /** "expired" means that no code is valid, so a new one has to be sent */
    answers<(SignedInAnswer & { validation: "success" }) | (Answer & { validation?: "wrong" | "expired" })>(),
  ),

  extension_auth_status: reads(anybody, { request: text() }, answers<ApprovalAnswer>()),
  /** Approves a request to sign in to the account at this address. */
  extension_auth_approve: acts(
    anybody,
    { request: text(), confirm: oneOf(["1"]), email: text() },
    answers<ApprovalAnswer>(),
  ),
  /** Starts a login that is approved in a browser. `browser-login-proof.ts` explains the texts. */
  browser_auth_start: acts(anybody, { request: text(), challenge: text() }, answers<Answer & { message?: string }>()),
  /** Signs in after the approval. */
  browser_auth_poll: acts(
    anybody,
    { request: text(), verifier: text() },
    answers<SignedInAnswer | (SignInRefusal & { pending?: "true" })>(),
  ),

  /** Signs the account out on all other devices and in all programs. */
  revoke_other_tokens: acts(["owner"], { pass: text() }, answers<RevokedAnswer | PasswordRefusal>()),
  /** Also signs the account out here. */
  revoke_all_tokens: acts(["owner"], { pass: text() }, answers<RevokedAnswer | PasswordRefusal>()),

  /**
   * Signs the account out here and deletes it, with everything that belongs to it. All later requests are answered with
   * `not_found`.
   */
  terminate: acts(["owner"], { pass: text() }, answers<(Answer & { token?: string }) | PasswordRefusal>()),

  /**
   * Changes the account's name, address or password. Everything except the name requires the current password as
   * `pass`. A new password signs the account out on all other devices. Refuses with an `AccountRefusal`. Returns what
   * has changed.
   */
  account: writes(
    ["owner"],
    { name: optional(text()), email: optional(text()), new_pass: optional(text()), pass: optional(text()) },
    answers<{ name?: string; email?: string }>(),
  ),
  /** Stores the account's picture. */
  account_icon: writes(["owner"], { file }, answers<{ icon: string }>()),
  account_icon_remove: writes(["owner"], {}),
};
