/** Whose media a queue takes, and how far the player can drive them. */
import { playbackProviderKinds, type WidgetConsentState } from "../../../../shared/protocol/index.ts";
import { providerName } from "../../embeds/index.ts";
import type { ProviderChoice } from "../../types/index.ts";

/** "controlled" players play, pause and seek when they are told to; in "partial" ones people press play themselves. */
export type ProviderControlKind = "controlled" | "partial";

const CONTROLLED: ReadonlySet<string> = new Set(["youtube", "soundcloud", "directVideo", "hlsVideo", "dashVideo"]);

/** Null for what no queue takes. */
export function providerControlKind(provider: string): ProviderControlKind | null {
  if (CONTROLLED.has(provider)) return "controlled";
  return (playbackProviderKinds as readonly string[]).includes(provider) ? "partial" : null;
}

/** Those whose media may follow; who has been refused isn't offered. */
export function providerChoices(consent: WidgetConsentState | null): ProviderChoice[] {
  const kinds = playbackProviderKinds.filter((kind) => consent?.choices[kind] !== "deny");
  return kinds.map((value) => ({ value, label: providerName(value) || value }));
}
