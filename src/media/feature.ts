/** Has films, recordings and streams play where they were saved. */
import { detailsHooks } from "../details/form/index.ts";
import { followOpenDetails, followWidgetConsent, mediaRowHooks, mountDetailsRow } from "./embeds/index.ts";

/** Starts with a visit of the manager page. What plays is loaded when somebody first opens it. */
export function startMedia(visit: AbortSignal): void {
  mediaRowHooks.loadMediaRow = async () => {
    const [row, sessions] = await Promise.all([import("./row/index.ts"), mediaRowHooks.loadSessions?.()]);
    if (sessions) mediaRowHooks.sessions = sessions;
    return row;
  };
  detailsHooks.mountMediaWidget = mountDetailsRow;
  followWidgetConsent(visit);
  followOpenDetails(visit);
}
