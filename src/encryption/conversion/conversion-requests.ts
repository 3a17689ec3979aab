/** The requests that pages send while an account is being converted, and their errors */
import type { AnswerOf, ConversionAction, ConversionRecord, PostOf } from "../../../shared/protocol/index.ts";
import { canceledRequestError, codeOf, REQUEST_CANCELED } from "../../core/errors/index.ts";
import { callProcedure, isRefused } from "../../server/requests/index.ts";

type ConversionProcedure = "endToEndConversion" | "endToEndConvertChunk";
/** An answer that isn't a refusal */
export type Granted<Name extends ConversionProcedure> = Extract<AnswerOf<Name>, { success: "true" }>;

/** The server has refused and reported the state of the conversion. */
export class ConversionRefused extends Error {
  readonly conversion: ConversionRecord | undefined;

  constructor(message: string, conversion: ConversionRecord | undefined) {
    super(message);
    this.conversion = conversion;
  }
}

/** Conversions have their own queue, because no other changes are accepted meanwhile. */
export const QUEUE = "conversion";

/** Calls a procedure for the open account's conversion. Rejects if it is refused or gets no answer. */
export async function askConversion<Name extends ConversionProcedure>(
  name: Name,
  post: PostOf<Name>,
): Promise<Granted<Name>> {
  let answer: AnswerOf<ConversionProcedure>;
  try {
    answer = await callProcedure<ConversionProcedure>(name, post, { ofAccount: true, sync: QUEUE });
  } catch (error) {
    if (codeOf(error) === REQUEST_CANCELED) throw canceledRequestError("Account view closed.");
    throw new Error("Account conversion request failed.", { cause: error });
  }
  if (!isRefused(answer)) return answer as Granted<Name>;
  const { conversion, error } = answer as Extract<typeof answer, { success?: "false" }>;
  throw new ConversionRefused(error ?? "The server has refused a step of the conversion.", conversion);
}

/** Requests the state of a conversion, or controls it. */
export function steer(
  action: ConversionAction,
  conversionId = "",
  more: Partial<PostOf<"endToEndConversion">> = {},
): Promise<Granted<"endToEndConversion">> {
  return askConversion("endToEndConversion", { action, conversion_id: conversionId, ...more });
}
