/** Error reports from pages. */
import type { Num } from "./fields.ts";

/** The path to which pages post their error reports, form-encoded and without the name of a procedure */
export const CLIENT_ERROR_PATH = "/client-errors";

/** The fields of an error report */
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
  /** As JSON */
  startup_diagnostics?: string;
}
