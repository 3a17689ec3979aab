/** Calls that have no effect in a plain Chromium, such as those only for macOS or Windows. Tests can read them here. */

export interface RecordedCall {
  name: string;
  args: unknown[];
}

const LIMIT = 1000;

export const recordedCalls: RecordedCall[] = [];

/** Records a call. The oldest ones are removed to limit the memory usage. */
export function record(name: string, ...args: unknown[]): void {
  recordedCalls.push({ name, args });
  if (recordedCalls.length > LIMIT) recordedCalls.shift();
}
