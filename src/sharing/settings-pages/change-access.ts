/** Changes the permissions for the open collection. */
import type { PostOf } from "../../../shared/protocol/index.ts";
import { codeOf, REQUEST_CANCELED } from "../../core/errors/index.ts";
import { showHardMessage } from "../../core/notices/index.ts";
import { lang } from "../../core/texts/index.ts";
import { callProcedure } from "../../server/requests/index.ts";
import { account } from "../../server/state/index.ts";

type AccessProcedure = "web_feed_access_add" | "web_feed_access_status" | "web_feed_access_remove";

/**
 * Sends a change and updates `web_feed_access`. Resolves with "unknown" if no account has this address, and with
 * undefined after an error, which was shown to the user.
 */
export async function changeAccess<Name extends AccessProcedure>(
  name: Name,
  fields: Omit<PostOf<Name>, "sync" | "request_id">,
): Promise<"done" | "unknown" | undefined> {
  try {
    const post = { ...fields, sync: () => account.sync } as unknown as PostOf<AccessProcedure>;
    const answer = await callProcedure(name as AccessProcedure, post, {
      sync: "collection access",
      appliesEvents: true,
    });
    account.web_feed_access = answer.access;
    return "not_found" in answer && answer.not_found ? "unknown" : "done";
  } catch (error) {
    if (codeOf(error) !== REQUEST_CANCELED) {
      showHardMessage(lang("[[This could not be saved. Nobody’s access has changed. Please try again. =cstacf]]"));
    }
    return undefined;
  }
}
