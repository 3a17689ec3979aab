/** What others may use of `local-server/media/`. */
import { consentProcedures } from "./consent.ts";
import { playbackProcedures } from "./playback.ts";

export const mediaProcedures = { ...consentProcedures, ...playbackProcedures };
