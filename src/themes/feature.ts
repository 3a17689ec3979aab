/** How themes take part in a visit of the manager page, and what they add to the settings. */
import type { SettingsParts } from "../core/ui/index.ts";
import { followCustomizing } from "./apply/index.ts";

export function startThemes(visit: AbortSignal): void {
  followCustomizing(visit);
}

export async function themeSettings(): Promise<SettingsParts> {
  const { brightnessRow } = await import("./apply/brightness-row.ts");
  return { rows: [brightnessRow] };
}
