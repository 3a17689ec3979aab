/**
 * The remaining command line requests of an account. Each request is a row. Time windows are aligned with the clock.
 */
import type { Allowance, CommandLineUsage } from "../../shared/protocol/index.ts";
import type { Database } from "../database/index.ts";

const MINUTE = 60_000;
const HOUR = 60 * MINUTE;

const WINDOWS = [
  { window: "minute", length: MINUTE, reading: 60, writing: 30 },
  { window: "hour", length: HOUR, reading: 1000, writing: 300 },
  { window: "day", length: 24 * HOUR, reading: 10_000, writing: 2000 },
] as const;

/** "2026-12-12 10:00:00" */
function timestamp(time: number): string {
  return new Date(time).toISOString().slice(0, 19).replace("T", " ");
}

export function commandLineUsage(database: Database, account: number, now: number): CommandLineUsage {
  const allowances = (kind: "reading" | "writing"): Allowance[] =>
    WINDOWS.map(({ length, window, ...allowed }) => {
      const start = now - (now % length);
      const { calls } = database.one<{ calls: number }>(
        "SELECT count(*) AS calls FROM command_line_call WHERE account = ? AND writes = ? AND at >= ?",
        account,
        Number(kind === "writing"),
        start,
      )!;
      return {
        window,
        remaining: Math.max(0, allowed[kind] - calls),
        allowed: allowed[kind],
        resets_at: timestamp(start + length),
      };
    });
  const [reading, writing] = [allowances("reading"), allowances("writing")];
  return { exhausted: [...reading, ...writing].some(({ remaining }) => remaining === 0), reading, writing };
}
