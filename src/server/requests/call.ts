/** `callProcedure`, which calls a procedure of the server and waits for its answer */
import {
  type AnswerOf,
  type PostOf,
  type Procedure,
  type ProcedureName,
  procedures,
  type Refused,
} from "../../../shared/protocol/index.ts";
import { lacksNetwork } from "../../core/addresses/index.ts";
import { canceledRequestError, codeOf, MAINTENANCE } from "../../core/errors/index.ts";
import { AppState, type SyncAnswer } from "../state/index.ts";
import { isRefused } from "./account-request.ts";
import { makeRetryMarker, request } from "./request.ts";
import { createReadGuard } from "./request-guard.ts";
import type { AccountRequestParams, PostFields } from "./request-params.ts";
import { arequest, irequest } from "./request-runner.ts";
import { requestServices } from "./request-services.ts";

/** `sync` is the name of a queue: changes are sent in order, and wait for the network. */
export interface CallOptions
  extends Pick<
    AccountRequestParams,
    "url" | "accountSave" | "sync" | "signal" | "patience" | "failureCategory" | "isKept" | "stagger" | "readText"
  > {
  /**
   * The call concerns the open account or collection: it is sent to its address, ends with it, and obeys the server's
   * demands to the account's pages, such as signing in again.
   */
  ofAccount?: boolean;
  /** Passes the events in the answer to the sync engine before the call resolves. */
  appliesEvents?: boolean;
  /** The caller repeats the change when the network is back. Until then, the user isn't told about failures. */
  isRepeatedLater?: boolean;
  /** Sent in addition to the fields */
  file?: Blob;
}

/** A procedure without a usable answer; the status is 0 if the server couldn't be reached. */
export class ProcedureError extends Error {
  override readonly name: string = "ProcedureError";
  readonly status: number;
  /** The `code` of the answer or of the error, or "" */
  readonly code: string;

  constructor(message: string, status: number, code: string, cause?: unknown) {
    super(message, { cause });
    this.status = status;
    this.code = code;
  }

  /** The server has decided, and would answer the same again. Otherwise it may still accept a repeated request. */
  get isFinal(): boolean {
    return this.status >= 400 && this.status < 500;
  }
}

/** The server has refused to change an account, and nothing was saved. */
export class WriteRefused extends ProcedureError {
  override readonly name = "WriteRefused";
  readonly answer: Refused & SyncAnswer;

  constructor(answer: Refused) {
    super(answer.error || answer.failure || "The server has refused a change.", 200, codeOf(answer));
    this.answer = answer as Refused & SyncAnswer;
  }

  override get isFinal(): boolean {
    return true;
  }
}

/** The type of the answer. For writes to an account, refusals are thrown instead. */
export type CallAnswer<Name extends ProcedureName> = (typeof procedures)[Name]["writes"] extends true
  ? Exclude<AnswerOf<Name>, Refused>
  : AnswerOf<Name>;

/** A change without an answer is repeated after this time, in milliseconds. */
const WAIT_FOR_SERVER = 1000;
/** The same while the browser reports no network. It can be wrong, so this doesn't wait for it to report one. */
const WAIT_FOR_NETWORK = 5000;

/** Aborts calls that only read when their screen is closed. Writes continue. */
let screen: AbortController | undefined;

function screenSignal(): AbortSignal {
  if (!screen) {
    screen = new AbortController();
    const leave = () => {
      screen?.abort(canceledRequestError());
      screen = undefined;
    };
    document.body.addEventListener("unload", leave, { once: true });
  }
  return screen.signal;
}

function formOf(fields: PostFields, file: Blob): FormData {
  const form = new FormData();
  for (const [name, field] of Object.entries(fields)) {
    const value = typeof field === "function" ? field() : field;
    if (value !== null && value !== undefined) form.append(name, String(value));
  }
  form.append("file", file);
  return form;
}

/**
 * Passes the events of a change to the sync engine. The change has been saved even if the engine has to recover first.
 */
export async function applyAnswerEvents(answer: object): Promise<void> {
  try {
    await AppState.bookmarks.proc?.sync.generalUpdate?.(answer as SyncAnswer);
  } catch (error) {
    console.warn("The events of a change could not be applied, and will be requested again.", error);
  }
}

/**
 * Calls a procedure at the server address of the current path, at the given one, or at that of the open account.
 * Rejects with a `ProcedureError` if there was no usable answer, and with a `WriteRefused` if the server has refused to
 * change an account. Calls in a queue, such as the user's changes, are repeated once if they get no answer, and
 * without a network until there is one: because of their `request_id`, they take effect only once.
 */
export function callProcedure<Name extends ProcedureName>(
  name: Name,
  post: PostOf<Name>,
  { file, ofAccount, appliesEvents, isRepeatedLater = false, ...options }: CallOptions = {},
): Promise<CallAnswer<Name>> {
  const { reads, writes }: Procedure = procedures[name];
  const isOrdered = writes && options.sync !== undefined;
  const fields: PostFields = { proc: name, ...(writes && { request_id: crypto.randomUUID() }), ...post };
  const signals = [options.signal, reads && !ofAccount ? screenSignal() : undefined].filter(
    (each) => each !== undefined,
  );
  const visit = ofAccount || isOrdered ? createReadGuard() : undefined;
  let isRepeated = false;

  return new Promise((resolve, reject) => {
    const refuse = (answer: unknown, status: number, cause?: unknown) => {
      const code = codeOf(answer) || codeOf(cause);
      const error = new ProcedureError(`No usable answer to "${name}" (status ${status}).`, status, code, cause);
      if (code === MAINTENANCE) requestServices().markErrorHandled(error);
      reject(error);
    };
    const params: AccountRequestParams<AnswerOf<Name>> = {
      ...options,
      ...((ofAccount || isOrdered) && { url: options.url ?? AppState.bookmarks.url!() }),
      ...(file ? { formData: formOf(fields, file) } : { post: fields }),
      ...(signals.length && { signal: AbortSignal.any(signals) }),
      json: true,
      // In browsers, the session is a cookie of the server.
      cross: true,
      settleOnMaintenance: true,
      async success(answer) {
        if (typeof answer !== "object" || !answer) refuse(answer, 200);
        else if (writes && isRefused(answer)) reject(new WriteRefused(answer as Refused));
        else {
          if (appliesEvents) await applyAnswerEvents(answer);
          resolve(answer as CallAnswer<Name>);
        }
      },
      failure(answer, status, cause) {
        // A computer that has just woken up has no network yet. With a signal, somebody is waiting for the answer.
        const waitsForNetwork = lacksNetwork() && !isRepeatedLater && !options.signal;
        const isUnanswered = isOrdered && !status && !codeOf(cause) && !params.signal?.aborted;
        if (!isUnanswered || (isRepeated && !waitsForNetwork) || visit?.isCurrent() === false) {
          if (isRepeatedLater && lacksNetwork()) requestServices().markErrorHandled(cause);
          return refuse(answer, status, cause);
        }
        isRepeated = true;
        // Repeat it in its place in the queue, so that later changes of the same thing don't overtake it.
        const delay = waitsForNetwork ? WAIT_FOR_NETWORK : WAIT_FOR_SERVER;
        return makeRetryMarker(delay, () => visit?.isCurrent() !== false);
      },
      onDiscard: () => reject(canceledRequestError()),
    };
    const send = isOrdered ? arequest : ofAccount ? irequest : request;
    // Calls for an account end without a callback only if the page is sent to the sign-in.
    const end = (response: Response | undefined) => {
      if (response && send !== request) reject(canceledRequestError());
    };
    send(params).then(end, reject);
  });
}
