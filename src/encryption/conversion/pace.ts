/** How many items a conversion sends at a time, and how long it waits in between */

export interface Pace {
  records: number;
  /** In milliseconds, before the next chunk is sent */
  pause: number;
}

/** A conversion starts slowly, in case the server is busy. */
export const FIRST_PACE: Pace = { records: 10, pause: 2000 };

/** If an answer takes longer than this, the server is busy, in milliseconds. */
const SLOW = 5000;

/**
 * While answers arrive quickly, chunks grow up to the limit of a request, and the pauses shrink to the duration of one
 * answer.
 */
export function nextPace({ pause, records }: Pace, answerTime: number): Pace {
  return answerTime > SLOW ? FIRST_PACE : { records: records * 4, pause: Math.min(pause, answerTime) };
}
