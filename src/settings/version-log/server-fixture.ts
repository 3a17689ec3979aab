/** For page tests: an account whose server has these releases, and other answers set by the test */
import { vi } from "vitest";
import type { VersionLogEntry } from "../../../shared/protocol/index.ts";
import { startAccountTest } from "../../server/requests/account-fixture.ts";

export type Answer = object | Promise<object>;

/** By procedure. A function that throws simulates a failing server. */
export const answers: Record<string, (fields: Record<string, string>) => Answer> = {};

/** Starts a test in an account whose server returns `releases` like ours. */
export function startStatusTest(releases: readonly VersionLogEntry[]): void {
  startAccountTest();
  answers["version_log"] = ({ limit, offset }) => {
    const start = Number(offset);
    const end = start + Number(limit);
    return { ...releases.slice(start, end), success: "true", more: String(end < releases.length) };
  };
  vi.mocked(fetch).mockImplementation(async (_address, { body } = {}) => {
    const fields = Object.fromEntries([...(body as FormData)].map(([name, value]) => [name, `${value}`]));
    try {
      return Response.json((await answers[fields["proc"] ?? ""]?.(fields)) ?? { success: "true" });
    } catch {
      return new Response("", { status: 500 });
    }
  });
}
