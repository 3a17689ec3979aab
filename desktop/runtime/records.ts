/** Calls that change nothing on a plain Chromium, such as those for macOS or Windows alone. Tests read them here. */

export interface RecordedCall {
  name: string;
  args: unknown[];
}

const LIMIT = 1000;

export const recordedCalls: RecordedCall[] = [];

/** Remembers one call; the oldest are dropped so that a long run doesn't grow. */
export function record(name: string, ...args: unknown[]): void {
  recordedCalls.push({ name, args });
  if (recordedCalls.length > LIMIT) recordedCalls.shift();
}
