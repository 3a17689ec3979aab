/** What pages ask the server while an account is converted, and why an answer is none. */
import type { AnswerOf, ConversionAction, ConversionRecord, PostOf } from "../../../shared/protocol/index.ts";
import { canceledRequestError, codeOf, REQUEST_CANCELED } from "../../core/errors/index.ts";
import { callProcedure, isRefused } from "../../server/requests/index.ts";

type ConversionProcedure = "endToEndConversion" | "endToEndConvertChunk";
/** An answer that grants what was asked. */
export type Granted<Name extends ConversionProcedure> = Extract<AnswerOf<Name>, { success: "true" }>;

/** The server has refused, and said how far the conversion is. */
export class ConversionRefused extends Error {
  readonly conversion: ConversionRecord | undefined;

  constructor(message: string, conversion: ConversionRecord | undefined) {
    super(message);
    this.conversion = conversion;
  }
}

/** Conversions have a queue of their own: nobody else's changes are taken meanwhile. */
export const QUEUE = "conversion";

/** Posts a procedure of the open account's conversion. Rejects when it is refused or gets no answer. */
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

/** Asks how far a conversion is, or steers it. */
export function steer(
  action: ConversionAction,
  conversionId = "",
  more: Partial<PostOf<"endToEndConversion">> = {},
): Promise<Granted<"endToEndConversion">> {
  return askConversion("endToEndConversion", { action, conversion_id: conversionId, ...more });
}
