/** What others may use of `local-server/media/`. */
import { playbackProcedures } from "./playback.ts";

export const mediaProcedures = { ...playbackProcedures };
