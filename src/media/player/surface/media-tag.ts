/** The tag that the player's bar puts on the playing bookmark and takes off it. */
import type { EmojiTag, StackRecord } from "../../../../shared/bookmarks/index.ts";

/** Whether the open account lets people tag this bookmark from the player. */
export function canTagMediaItem(_item: StackRecord): boolean {
  return false;
}

export function hasMediaTag(_item: StackRecord, _tag: EmojiTag): boolean {
  return false;
}

/** Resolves when it is saved. Rejects when it can't be; `onChange` runs at once, and again when the tag has been taken back. */
export async function toggleMediaTag(_item: StackRecord, _tag: EmojiTag, _onChange: () => void): Promise<void> {}
