/**
 * Every procedure that a page posts and the account server answers, declared once: the posted fields, the answer,
 * and whether it only reads. The request path and the server import this table, so that neither can drift.
 *
 * To add a procedure: declare it here, answer it in a file of `local-server/`.
 */
import type { StackMap } from "../manager/stack-record.ts";
import type { SyncEvent } from "./sync-event.ts";

/** Flags travel as texts. A flag that is off is left out where its presence is what counts. */
export type Flag = "true" | "false";
/** Numbers may come back from a form as text. */
export type Num = number | string;

/** What every answer may hold. `error` and `failure` are texts for people, `code` is for programs. */
export interface Answer {
  success?: Flag;
  error?: string;
  failure?: string;
  code?: string;
  /** The account isn't signed in on this device. */
  redirect_to_login?: "true";
}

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
}

/** The chosen account isn't signed in on this device any more: the page shows `message` and reads the list again. */
export const ACCOUNT_SIGNED_OUT = "account_signed_out";

/** The account's settings, in groups; `_modified` holds the time of each choice in the same groups. */
export interface AccountSettings {
  config: Record<string, unknown>;
  display: Record<string, unknown>;
  ui: Record<string, unknown>;
  security: Record<string, unknown>;
  themes: Record<string, unknown>;
  media: Record<string, unknown>;
  extension: Record<string, unknown>;
  onboard: Record<string, unknown>;
  kiosk: Record<string, unknown>;
  branding: Record<string, unknown>;
  quick_bar_origin: Record<string, unknown>;
  _modified: Record<string, Record<string, unknown>>;
}

export interface LoadAnswer extends Answer {
  hash: string;
  name: string;
  email: string;
  icon: string;
  layout: "user" | "public";
  /** The last event's `seq`: the cursor from which the page goes on. */
  sync: number;
  stack: StackMap;
  settings: AccountSettings;
  key_check: string;
  ete_index: number;
  /** Unix time in seconds. */
  created: number;
  login_count: number;
}

export interface SyncAnswer extends Answer {
  updateSync: SyncEvent[];
}

/** Where pages post their error reports, below the server's address: form-encoded, without a procedure name. */
export const CLIENT_ERROR_PATH = "/client-errors";

/** The fields of an error report. */
export interface ClientErrorPost {
  kind: string;
  message: string;
  script_origin: string;
  source: string;
  line: Num;
  column: Num;
  stack: string;
  app_version: string;
  build_medium: string;
  /** A JSON text. */
  startup_diagnostics?: string;
}

/** Carries the types of a procedure beside its one run-time fact. */
export interface Procedure<Post, Reply> {
  /** Changes nothing on the server: such a request may be dropped when its page is left. */
  readonly reads: boolean;
  /** Never set; they exist for the compiler. */
  readonly post?: Post;
  readonly answer?: Reply;
}

function reads<Post, Reply>(): Procedure<Post, Reply> {
  return { reads: true };
}

function writes<Post, Reply>(): Procedure<Post, Reply> {
  return { reads: false };
}

export const procedures = {
  register: writes<
    { name: string; email: string; pass: string; newsletter?: Num; stay_logged_in?: Num },
    SignedInAnswer | FormRefusal
  >(),
  login: writes<{ email: string; pass: string; stay_logged_in?: Num }, SignedInAnswer | FormRefusal>(),
  accounts_get: reads<Record<never, never>, Answer & { users: AccountRow[] }>(),
  account_switch: writes<{ email: string }, Answer & { hash?: string; message?: string }>(),
  load: reads<{ from_extension?: Num; modality?: string }, LoadAnswer | (Answer & { not_found?: "true" })>(),
  sync: reads<{ sync: Num }, SyncAnswer>(),
};

export type ProcedureName = keyof typeof procedures;
export type PostOf<Name extends ProcedureName> = NonNullable<(typeof procedures)[Name]["post"]>;
export type AnswerOf<Name extends ProcedureName> = NonNullable<(typeof procedures)[Name]["answer"]>;

/** Whether an answer's field says yes: the server writes the text, older answers hold a boolean. */
export function isYes(value: unknown): boolean {
  return value === true || value === "true";
}
