/** Determines the author of the current track: as reported by the player, otherwise from the bookmark's title. */
import type { StackRecord } from "../../../../shared/bookmarks/index.ts";
import { detectEmbed, providerName } from "../../embeds/index.ts";
import type { MediaAttribution, UpcomingTrack } from "../../types/index.ts";

/** A track as the controls describe it */
export type TrackDescriptor = Omit<UpcomingTrack, "play">;

const LIMIT = 200;

/** By address, newest last */
const reported = new Map<string, MediaAttribution>();

/** Stores what a player has reported about the track at this address. */
export function rememberAttribution(address: string, attribution: MediaAttribution | null | undefined): void {
  if (!address || !attribution) return;
  reported.delete(address);
  reported.set(address, attribution);
  for (const oldest of reported.keys()) {
    if (reported.size <= LIMIT) break;
    reported.delete(oldest);
  }
}

/** The author of what plays at this address; only the title if no player has reported one. */
export function attributionFor(address: string, title?: string): MediaAttribution | null {
  return reported.get(address) ?? (title ? { title, creator: "", url: address } : null);
}

/** The description of a bookmark for the controls */
export function trackDescriptor({ nickname, stack_id, value }: StackRecord): TrackDescriptor {
  const title = nickname ?? "";
  const url = value ?? "";
  const provider = detectEmbed(url)?.provider ?? "";
  return {
    id: String(stack_id),
    title,
    url,
    provider,
    providerName: provider && providerName(provider),
    attribution: attributionFor(url, title),
  };
}
