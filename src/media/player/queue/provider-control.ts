/** Which providers a queue includes, and how far the player can control them */
import { playbackProviderKinds, type WidgetConsentState } from "../../../../shared/protocol/index.ts";
import { providerName } from "../../embeds/index.ts";
import type { ProviderChoice } from "../../types/index.ts";

/** "controlled": can be played, paused and sought. "partial": the user has to press play in the player itself. */
export type ProviderControlKind = "controlled" | "partial";

const CONTROLLED: ReadonlySet<string> = new Set(["youtube", "soundcloud", "directVideo", "hlsVideo", "dashVideo"]);

/** Null for providers that a queue doesn't include */
export function providerControlKind(provider: string): ProviderControlKind | null {
  if (CONTROLLED.has(provider)) return "controlled";
  return (playbackProviderKinds as readonly string[]).includes(provider) ? "partial" : null;
}

/** The providers that may follow, without those that the user has refused */
export function providerChoices(consent: WidgetConsentState | null): ProviderChoice[] {
  const kinds = playbackProviderKinds.filter((kind) => consent?.choices[kind] !== "deny");
  return kinds.map((value) => ({ value, label: providerName(value) || value }));
}
