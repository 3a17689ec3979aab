/** The background picture. Users choose theirs in the display settings, administrators that of a public collection. */
import type { SettingsParts } from "../../core/ui/index.ts";

export async function backgroundSettings(): Promise<SettingsParts> {
  const { pictureRow } = await import("./picture-row.ts");
  return { rows: [pictureRow] };
}
