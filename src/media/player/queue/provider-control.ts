/** How far the player can drive each maker's media. */
import { playbackProviderKinds } from "../../../../shared/protocol/index.ts";

/** "controlled" players play, pause and seek when they are told to; in "partial" ones people press play themselves. */
export type ProviderControlKind = "controlled" | "partial";

const CONTROLLED: ReadonlySet<string> = new Set(["youtube", "soundcloud", "directVideo", "hlsVideo", "dashVideo"]);

/** Null for what no queue takes. */
export function providerControlKind(provider: string): ProviderControlKind | null {
  if (CONTROLLED.has(provider)) return "controlled";
  return (playbackProviderKinds as readonly string[]).includes(provider) ? "partial" : null;
}
