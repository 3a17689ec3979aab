/** The picture behind the lists, which people choose among their account's display settings, and administrators for a collection. */
import type { SettingsParts } from "../../core/ui/index.ts";

export async function backgroundSettings(): Promise<SettingsParts> {
  const { pictureRow } = await import("./picture-row.ts");
  return { rows: [pictureRow] };
}
