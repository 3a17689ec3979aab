/** Offers the picture that a video shows as the icon of its bookmark. */
import type { StackRecord } from "../../../../shared/bookmarks/index.ts";

export interface FrameIconOffer {
  /** The player's surface */
  host: HTMLElement;
  /** What plays */
  stack: StackRecord;
  /** Whether the same session still plays it. */
  current(): boolean;
  /** Shows a message in the player. */
  onError(message: string): void;
}

/** Whether the open account lets people change this bookmark's icon from the player. */
export function frameIconAllowed(_item: StackRecord): boolean {
  return false;
}

/** Whether a picture shows that the page may read. */
export function canCaptureFrame(_host: HTMLElement): boolean {
  return false;
}

/** Shows the picture as it would look; who agrees has it as the icon. */
export async function offerFrameIcon(_offer: FrameIconOffer): Promise<void> {}
