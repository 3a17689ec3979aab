import { expect, it, vi } from "vitest";
import { runThemeSelfChecks } from "./self-checks.ts";

vi.stubGlobal("__APP_VERSION__", "0.0.0-test");

it("passes its own checks", () => {
  const showThemeDiagnostics = vi.fn();
  const report = runThemeSelfChecks({ showThemeDiagnostics });
  const { checks } = report.diagnostics.sections.checks as { checks: { name: string; ok: boolean }[] };
  expect(checks.filter(({ ok }) => !ok)).toEqual([]);
  expect(report.ok).toBe(true);
  expect(checks.length).toBeGreaterThan(25);
});
