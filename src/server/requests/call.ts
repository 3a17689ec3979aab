/** `callProcedure`, the one way to post a procedure and wait for its answer. */
import {
  type AnswerOf,
  type PostOf,
  type Procedure,
  type ProcedureName,
  procedures,
  type Refused,
} from "../../../shared/protocol/index.ts";
import { canceledRequestError, codeOf, MAINTENANCE } from "../../core/errors/index.ts";
import { AppState, type SyncAnswer } from "../state/index.ts";
import { isRefused } from "./account-request.ts";
import { makeRetryMarker, request } from "./request.ts";
import { createReadGuard } from "./request-guard.ts";
import type { AccountRequestParams, PostFields } from "./request-params.ts";
import { arequest, irequest } from "./request-runner.ts";
import { requestServices } from "./request-services.ts";

/** `sync` is the queue: what people change goes out in the order of their changes, and waits for the network. */
export interface CallOptions
  extends Pick<
    AccountRequestParams,
    "url" | "accountSave" | "sync" | "signal" | "failureCategory" | "isKept" | "stagger" | "readText"
  > {
  /**
   * It concerns the open account or collection: it goes to that one's address, ends with it, and follows what the server
   * demands of the account's pages, such as a new sign-in.
   */
  ofAccount?: boolean;
  /** Hands the answer's events to the sync engine before the call resolves. */
  takesEvents?: boolean;
  /** Posted beside the fields. */
  file?: Blob;
}

/** Why a procedure has no usable answer: the status is 0 when the server wasn't reached. */
export class ProcedureError extends Error {
  override readonly name: string = "ProcedureError";
  readonly status: number;
  /** The answer's or the failure's `code`, or "". */
  readonly code: string;

  constructor(message: string, status: number, code: string, cause?: unknown) {
    super(message, { cause });
    this.status = status;
    this.code = code;
  }

  /** The server has decided, and would answer the same again. Otherwise it may still take what was sent. */
  get isFinal(): boolean {
    return this.status >= 400 && this.status < 500;
  }
}

/** The server has refused to change an account: nothing of it is saved. */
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

/** What a call resolves with: refusals of writes to an account are none. */
export type CallAnswer<Name extends ProcedureName> = (typeof procedures)[Name]["writes"] extends true
  ? Exclude<AnswerOf<Name>, Refused>
  : AnswerOf<Name>;

/** After this time a change without an answer goes out once more, in milliseconds. */
const WAIT_FOR_SERVER = 1000;

/** Ends the calls that only read when the router leaves the screen that asked. Writes go on. */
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
 * Hands the events of a change's answer to the sync engine. The change is done even where the engine has to catch up first, which it
 * does by itself.
 */
export async function handOverEvents(answer: object): Promise<void> {
  try {
    await AppState.bookmarks.proc?.sync.generalUpdate?.(answer as SyncAnswer);
  } catch (error) {
    console.warn("The events of a change will come with the next answer.", error);
  }
}

/**
 * Posts a procedure to the server address of the current path, to the given one, or to the open account. Resolves with the
 * answer. Rejects with a `ProcedureError` when there was no usable one, and with a `WriteRefused` when the server has refused
 * to change an account. What goes out in a queue, as people's changes do, is sent once more if it gets no answer: its
 * `request_id` lets it happen only once.
 */
export function callProcedure<Name extends ProcedureName>(
  name: Name,
  post: PostOf<Name>,
  { file, ofAccount, takesEvents, ...options }: CallOptions = {},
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
      // In a browser the session is a cookie of the server's.
      cross: true,
      settleOnMaintenance: true,
      async success(answer) {
        if (typeof answer !== "object" || !answer) refuse(answer, 200);
        else if (writes && isRefused(answer)) reject(new WriteRefused(answer as Refused));
        else {
          if (takesEvents) await handOverEvents(answer);
          resolve(answer as CallAnswer<Name>);
        }
      },
      failure(answer, status, cause) {
        const mayRepeat = isOrdered && !status && !isRepeated && !codeOf(cause) && !params.signal?.aborted;
        if (!mayRepeat || visit?.isCurrent() === false) return refuse(answer, status, cause);
        isRepeated = true;
        // In its place in the queue: later changes of the same thing must not be overtaken.
        return makeRetryMarker(WAIT_FOR_SERVER, () => visit?.isCurrent() !== false);
      },
      onDiscard: () => reject(canceledRequestError()),
    };
    const send = isOrdered ? arequest : ofAccount ? irequest : request;
    // One for an account ends without a callback only when the page is led to the sign-in.
    const end = (response: Response | undefined) => {
      if (response && send !== request) reject(canceledRequestError());
    };
    send(params).then(end, reject);
  });
}
