/** What others may use of `local-server/media/`. */
import { consentProcedures } from "./consent.ts";

export const mediaProcedures = { ...consentProcedures };
