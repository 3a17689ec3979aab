/** Signing in and out, the accounts of a device, and the account itself. */
import { type Answer, answers, type Refused } from "./answer.ts";
import { file, flag, oneOf, optional, text } from "./fields.ts";
import { acts, reads, writes } from "./procedure.ts";

/** A refusal of a sign-in form: one message for each faulty input, under that input's name. */
export interface FormRefusal extends Answer {
  /** A message for the whole form; `failure` is its code. */
  form?: string;
  name?: string;
  email?: string;
  pass?: string;
}

/** One account that this device is signed in to. */
export interface AccountRow {
  name: string;
  email: string;
  /** The avatar's name, or "" for none. */
  icon: string;
}

export interface SignedInAnswer extends Answer, AccountRow {
  success: "true";
  /**
   * A new session token, for pages that can protect it. Empty when the device keeps the one that it has, and for other
   * pages: they get a cookie.
   */
  token: string;
  /** The account's 30-character hash. */
  hash: string;
  confirm_email?: WaitsForCode;
}

/**
 * The password was right, but the account wants a code as well: `login_code_send` mails it, `login_code_verify` takes it, both at the
 * account's endpoint. Until then the account may be chosen, loaded (which asks for the code) and signed out; for everything else
 * it isn't signed in here.
 */
export type WaitsForCode = "true";

/** The chosen account isn't signed in on this device any more: the page shows `message` and reads the list again. */
export const ACCOUNT_SIGNED_OUT = "account_signed_out";

/** In the answers of signing in, `failure` is a code; the text stands in `message`. */
export interface SignInRefusal extends Answer {
  success: "false";
  message?: string;
}

/** Why a sign-in by e-mail went no further. */
export const EMAIL_LOGIN_FAILURES = {
  /** Too many mails to this address; `retry_after` tells when the next one may go. */
  throttled: "email_throttled",
  /** This is no e-mail address. */
  invalidAddress: "email_invalid",
  /** The server can't send mail at the moment. */
  notSent: "email_not_sent",
  /** The code or link is wrong, used or too old. */
  invalidCode: "email_code_invalid",
} as const;

export interface EmailLoginRefusal extends SignInRefusal {
  /** In seconds. */
  retry_after?: number;
}

/** The current password, which came as `pass`, is wrong, or there were too many wrong ones. */
export interface PasswordRefusal extends Answer {
  success: "false";
  failure: string;
  /** The field at fault, under the name that it is posted with. */
  item: "pass";
  /** It was wrong; otherwise there were too many wrong ones before. */
  password_incorrect?: "true";
}

/** The account stays as it is. */
export interface AccountRefusal extends Refused {
  failure: string;
  /** The field at fault, under the name that it is posted with. */
  item: "name" | "email" | "new_pass" | "pass";
  /** It is a field of the account's form, and not the one in the dialog that asks for the password. */
  settings?: "true";
}

/** Why no code was sent. */
export const LOGIN_CODE_FAILURES = {
  /** Too many mails; `retry_after` tells when the next one may go. */
  throttled: EMAIL_LOGIN_FAILURES.throttled,
  invalidAddress: EMAIL_LOGIN_FAILURES.invalidAddress,
  notSent: EMAIL_LOGIN_FAILURES.notSent,
  /** It goes to the account's own address alone. */
  otherAddress: "email_other",
  /** Another account has the address. */
  takenAddress: "email_taken",
} as const;

export interface LoginCodeAnswer extends Answer {
  /** Another window has entered the code: nothing waits any more. */
  signed_in?: "true";
  /** No other address may be given: the account's is confirmed, or this device is strange to it. */
  address_fixed?: "true";
  /** When the code was sent that counts, as Unix time in seconds. */
  sent?: number;
  /** In seconds. */
  retry_after?: number;
}

export interface RevokedAnswer extends Answer {
  success: "true";
  /** How many sign-ins have ended. */
  revoked_count: number;
}

/** Who asks to be signed in: the extension, or a browser login; the command line; the launcher; an AI application. */
export type ApprovalKind = "extension" | "cli" | "raycast" | "mcp";

/**
 * Where the approvals of programs are posted to, below the server's address, without a procedure name: the path is followed
 * by "status" or "approve". Those of the extension have procedures.
 */
export const APPROVAL_PATHS = {
  cli: "/cli/auth-",
  raycast: "/raycast/auth-",
  mcp: "/mcp/auth-",
} as const satisfies Record<Exclude<ApprovalKind, "extension">, string>;

/** The request to be signed in has run out, or it was answered already. */
export const APPROVAL_CLOSED = "approval_closed";

/** How a request to be signed in stands. One flag is set, or `failure` is. */
export interface ApprovalAnswer extends Answer {
  approved?: "true";
  /** It waits for somebody to approve it. */
  pending?: "true";
  /** No account is signed in on this device. */
  login_required?: "true";
  /** The chosen account isn't signed in here any more, but others are. */
  choose_account?: "true";
  message?: string;
}

/**
 * Where the server says, to a GET request with the device's session, which account to open: the one that was open there
 * last, or the only one that is signed in.
 */
export const AUTO_FORWARD_PATH = "/autoforward";
export interface AutoForwardAnswer {
  /** The account's hash, which is its path; absent when the user has to choose. */
  account?: string;
}

/** Below the server's address: the pictures of accounts by their `icon`. An item's `icon` is a path already. */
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
  /** Signs the account out on this device; it is the one that the posted address names. */
  logout: acts(anybody, {}, answers<Answer & { token?: string; message?: string }>()),

  /** Sends a code and a link, by which the account of this address can be opened. `request` is random. */
  email_login_send: acts(
    anybody,
    { email: text(), request: text() },
    /** How soon the next mail may go, in seconds. */
    answers<(Answer & { success: "true"; resend_in: number }) | EmailLoginRefusal>(),
  ),
  /** Signs in with the code, or with the secret of the link. */
  email_login_verify: acts(
    anybody,
    { request: text(), code: optional(text()), link: optional(text()), stayLoggedIn: flag },
    answers<SignedInAnswer | EmailLoginRefusal>(),
  ),

  /**
   * Mails the code that the account's sign-in waits for. One that was sent before and still counts is not sent again, unless
   * `resend` asks for that. `email` may name another address only as long as nothing has confirmed the account's own.
   */
  login_code_send: acts(anybody, { email: optional(text()), resend: optional(flag) }, answers<LoginCodeAnswer>()),
  /** Takes the code, and signs the account in as its login has asked for. */
  login_code_verify: acts(
    anybody,
    { otp: text() },
    /** "expired": no code counts any more, the next one has to be sent. */
    answers<(SignedInAnswer & { validation: "success" }) | (Answer & { validation?: "wrong" | "expired" })>(),
  ),

  extension_auth_status: reads(anybody, { request: text() }, answers<ApprovalAnswer>()),
  /** Lets whoever made the request into the account of this address. */
  extension_auth_approve: acts(
    anybody,
    { request: text(), confirm: oneOf(["1"]), email: text() },
    answers<ApprovalAnswer>(),
  ),
  /** Begins a login that is approved in a browser. `browser-login-proof.ts` tells how these texts belong together. */
  browser_auth_start: acts(anybody, { request: text(), challenge: text() }, answers<Answer & { message?: string }>()),
  /** Signs in once it is approved. */
  browser_auth_poll: acts(
    anybody,
    { request: text(), verifier: text() },
    answers<SignedInAnswer | (SignInRefusal & { pending?: "true" })>(),
  ),

  /** Signs the account out on all other devices, in programs too. */
  revoke_other_tokens: acts(["owner"], { pass: text() }, answers<RevokedAnswer | PasswordRefusal>()),
  /** Signs it out here as well. */
  revoke_all_tokens: acts(["owner"], { pass: text() }, answers<RevokedAnswer | PasswordRefusal>()),

  /**
   * Signs the account out here and removes it, with everything that belongs to it. Whoever posts to it afterwards is answered
   * `not_found`.
   */
  terminate: acts(["owner"], { pass: text() }, answers<(Answer & { token?: string }) | PasswordRefusal>()),

  /**
   * Changes the account's name, its address or its password. For anything but the name alone it takes the current password as
   * `pass`, and a new one signs the account out on all other devices. Refuses with an `AccountRefusal`. Answers what has changed.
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
