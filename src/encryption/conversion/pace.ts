/** How many items a conversion sends at a time, and how long it rests in between. */

export interface Pace {
  records: number;
  /** In milliseconds, before the next chunk goes out. */
  pause: number;
}

/** So a conversion begins: it asks little of a server that may have much to do. */
export const FIRST_PACE: Pace = { records: 10, pause: 2000 };

/** An answer that takes longer, in milliseconds, is a server that has enough to do. */
const SLOW = 5000;

/** While answers come quickly, chunks grow to what a request may hold, and the pauses shrink to the time of one answer. */
export function nextPace({ pause, records }: Pace, answerTime: number): Pace {
  return answerTime > SLOW ? FIRST_PACE : { records: records * 4, pause: Math.min(pause, answerTime) };
}
