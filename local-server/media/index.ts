/** What others may use of `local-server/media/`. */
import { mediaConsentProcedures } from "./consent.ts";
import { playbackProcedures } from "./playback.ts";

export const mediaProcedures = { ...mediaConsentProcedures, ...playbackProcedures };
