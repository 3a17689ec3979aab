/** Says who made what plays: as players report it, else by the bookmark's title. */
import type { StackRecord } from "../../../../shared/bookmarks/index.ts";
import { detectEmbed, providerName } from "../../embeds/index.ts";
import type { MediaAttribution, UpcomingTrack } from "../../types/index.ts";

/** A track as the controls name it. */
export type TrackDescriptor = Omit<UpcomingTrack, "play">;

const LIMIT = 200;

/** By address, the newest last */
const reported = new Map<string, MediaAttribution>();

/** Keeps what a player has said about the track at this address. */
export function rememberAttribution(address: string, attribution: MediaAttribution | null | undefined): void {
  if (!address || !attribution) return;
  reported.delete(address);
  reported.set(address, attribution);
  for (const oldest of reported.keys()) {
    if (reported.size <= LIMIT) break;
    reported.delete(oldest);
  }
}

/** Who made what plays at this address; the title alone where no player has said it. */
export function attributionFor(address: string, title?: string): MediaAttribution | null {
  return reported.get(address) ?? (title ? { title, creator: "", url: address } : null);
}

/** What the controls say of a bookmark. */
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
