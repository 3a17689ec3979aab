/** `postToAddress`, for the few procedures that the server identifies by the address to which they are posted. */
import { canceledRequestError } from "../../core/errors/index.ts";
import { ProcedureError } from "./call.ts";
import { request } from "./request.ts";
import type { PostFields } from "./request-params.ts";

/** Posts fields without the name of a procedure. Rejects with a `ProcedureError` if there is no usable answer. */
export function postToAddress<Answer>(url: string, post: PostFields, signal?: AbortSignal): Promise<Answer> {
  return new Promise((resolve, reject) => {
    request<Answer>({
      url,
      post,
      json: true,
      cross: true,
      settleOnMaintenance: true,
      ...(signal && { signal }),
      success: resolve,
      failure: (_answer, status, cause) => reject(new ProcedureError("There is no usable answer.", status, "", cause)),
      onDiscard: () => reject(canceledRequestError()),
    }).catch(reject);
  });
}
