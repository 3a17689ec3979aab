/** Reads the page behind an address that nobody has saved yet. */
import { webAddress } from "../../shared/bookmarks/index.ts";
import type { PageDetails } from "../../shared/protocol/index.ts";
import { callProcedure, createReadGuard } from "../server/requests/index.ts";
import { canServerReadPages } from "../server/state/index.ts";

/** The server answers within seconds, also about pages that don't. In milliseconds. */
const PATIENCE = 30_000;

/** What the page says; null when it says nothing sound, or may not be read for this account. */
export async function fetchWebsiteDetails(address: string): Promise<PageDetails | null> {
  const url = webAddress(address);
  if (!url || url.username || url.password || !canServerReadPages()) return null;
  const guard = createReadGuard();
  const signal = AbortSignal.timeout(PATIENCE);
  const answer = await callProcedure("proxy_details", { url: address }, { ofAccount: true, signal });
  if (!guard.isCurrent() || !canServerReadPages()) return null;
  return answer.success === "true" && "complete" in answer && answer.complete === "true" ? answer : null;
}
