/** How handlers refuse a request */
import type { Answer } from "../../shared/protocol/index.ts";

/** Throw this to refuse a request. Its transaction is rolled back. */
export class Refusal extends Error {
  readonly answer: Answer;

  constructor(answer: Answer) {
    super(answer.error ?? "Refused");
    this.answer = { success: "false", ...answer };
  }
}

/** Refuses a request that our own pages never send. */
export function malformed(): Refusal {
  return new Refusal({ error: "[[Dovenix could not read this request. =mfr4q1]]", code: "malformed" });
}

/** The texts are encrypted, or not, although the account now requires the opposite. */
export function encryptionChanged(): Refusal {
  const error = "[[The encryption of this account has changed. Please reload the page. =enc6r9]]";
  return new Refusal({ error, code: "encryption_changed" });
}

export function tooLong(): Refusal {
  return new Refusal({ error: "[[This text is too long to be saved. =txl7c3]]", code: "too_long" });
}

export function noSuchCollection(): Refusal {
  return new Refusal({ error: "[[This Collection no longer exists. =pbgone]]", code: "unknown_collection" });
}

export function closedCollection(): Refusal {
  return new Refusal({ error: "[[You don’t have access to this Collection. =pbshut]]", code: "unknown_collection" });
}
