/** The error reports of pages. */
import type { Num } from "./fields.ts";

/** Where pages post their error reports, below the server's address: form-encoded, without a procedure name. */
export const CLIENT_ERROR_PATH = "/client-errors";

/** The fields of an error report. */
export interface ClientErrorPost {
  kind: string;
  message: string;
  script_origin: string;
  source: string;
  line: Num;
  column: Num;
  stack: string;
  app_version: string;
  build_medium: string;
  /** A JSON text. */
  startup_diagnostics?: string;
}
