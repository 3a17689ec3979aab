/** The playback state of accounts, and their choices about media providers */
import { consentProcedures } from "./consent.ts";
import { playbackProcedures } from "./playback.ts";

export const mediaProcedures = { ...consentProcedures, ...playbackProcedures };
