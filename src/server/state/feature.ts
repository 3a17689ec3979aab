/** A subsystem of the manager page, with functions for its start. `manager/features.ts` lists all of them. */
import type { SettingsParts } from "../../core/ui/index.ts";

export interface Feature {
  /** For error messages */
  readonly name: string;
  /** Called before the account loads. Everything it starts has to end with the signal. */
  start?(visit: AbortSignal): unknown;
  /** Called when the lists of an account or a public collection are there. */
  ready?(visit: AbortSignal): unknown;
  /** Its pages and rows in the settings. Called when the settings are first opened. */
  settings?(): Promise<SettingsParts>;
}
