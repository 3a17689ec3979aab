/** The settings of a public collection, which administrators change on its own page */
import type { SettingsParts } from "../../core/ui/index.ts";

export async function collectionSettings(): Promise<SettingsParts> {
  const { collectionPages } = await import("./pages.ts");
  return { pages: collectionPages };
}
