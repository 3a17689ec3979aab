/** How a subsystem of the manager page starts with a visit and ends with it. `manager/features.ts` lists all of them. */

import type { SettingsParts } from "../../core/ui/index.ts";

export interface Feature {
  /** For messages to the makers. */
  readonly name: string;
  /** Before the account loads. What it begins ends with the signal. */
  start?(visit: AbortSignal): unknown;
  /** Once the lists are there, of an account or of a public collection. */
  ready?(visit: AbortSignal): unknown;
  /** Its pages and rows in the settings, loaded when those are first opened. */
  settings?(): Promise<SettingsParts>;
}
