/** The request for signing in by e-mail: what is stored while its code is on the way, and the content of the link */
import { base64Url } from "../../../../shared/protocol/index.ts";

const CODE_LIFE = 900_000;
/** Until the server specifies another time */
const RESEND_WAIT = 60_000;

const ID = "[\\w-]{43}";

export interface EmailLoginPending {
  email: string;
  /** Identifies the request, to which the code belongs. */
  request: string;
  /** When the code expires, in milliseconds */
  deadline: number;
  /** When the next e-mail can be requested */
  resendAt: number;
}

/** The data with which the link of an e-mail is confirmed */
export interface EmailLoginLink {
  request: string;
  link: string;
}

export function newRequest(email: string, now: number): EmailLoginPending {
  const request = base64Url(crypto.getRandomValues(new Uint8Array(32)));
  return { email, request, deadline: now + CODE_LIFE, resendAt: now + RESEND_WAIT };
}

/** Parses a stored request. An expired one is ignored. */
export function parseRequest(text: string | null, now: number): EmailLoginPending | undefined {
  let stored: Partial<EmailLoginPending> | null;
  try {
    stored = JSON.parse(text ?? "null") as typeof stored;
  } catch {
    return undefined;
  }
  const { deadline, email, request = "", resendAt } = stored ?? {};
  const isValid = typeof email === "string" && new RegExp(`^${ID}$`).test(request);
  const isOpen = Math.max(Number(deadline), Number(resendAt)) > now;
  return isValid && isOpen ? (stored as EmailLoginPending) : undefined;
}

/** Parses the fragment of an address; undefined if it doesn't belong to a link. */
export function parseLink(hash: string): EmailLoginLink | undefined {
  const [, request, link] = new RegExp(`^#(${ID})\\.(${ID})$`).exec(hash) ?? [];
  return request && link ? { request, link } : undefined;
}

/** Formats a waiting time, such as "0:42" or "1:00:00". */
export function countdownText(seconds: number): string {
  const twoDigits = (value: number) => String(value).padStart(2, "0");
  const minutes = Math.floor(seconds / 60);
  const rest = twoDigits(seconds % 60);
  return minutes < 60 ? `${minutes}:${rest}` : `${Math.floor(minutes / 60)}:${twoDigits(minutes % 60)}:${rest}`;
}
