/** The requests for codes that sign in another device */
import type { AnswerOf, PostOf } from "../../../shared/protocol/index.ts";
import { absoluteUrlForPath } from "../../core/routing/index.ts";
import { callProcedure } from "../../server/requests/index.ts";

type Kind = "start" | "status" | "cancel" | "login";

/** Sends one of the requests. Rejects if it was refused or has no answer. */
export async function requestQrAuth<Step extends Kind>(
  kind: Step,
  fields: PostOf<`qr_auth_${Step}`>,
): Promise<Exclude<AnswerOf<`qr_auth_${Step}`>, { success: "false" }>> {
  const name = `qr_auth_${kind}` as const;
  const answer = await callProcedure(name, fields, { url: absoluteUrlForPath("/accounts") }).catch((cause: unknown) => {
    throw new Error("QR sign-in request failed", { cause });
  });
  const { error, failure, redirect_to_login } = answer as {
    error?: string;
    failure?: string;
    redirect_to_login?: "true";
  };
  if (error || failure || redirect_to_login) throw new Error(`The server has refused the sign-in code (${kind}).`);
  return answer as Exclude<AnswerOf<`qr_auth_${Step}`>, { success: "false" }>;
}
