/** Error reports from pages. They are accepted without a session, and listed at /reports for developers. */
import type { ClientErrorPost } from "../../shared/protocol/index.ts";
import type { Database } from "../database/index.ts";

export interface ErrorReport extends Partial<ClientErrorPost> {
  /** Unix time in milliseconds */
  received: number;
}

/** A page with an endless loop would send one after the other, so only the latest are kept. */
const MAX_REPORTS = 1000;

const FIELDS: readonly (keyof ClientErrorPost)[] = [
  "kind",
  "message",
  "script_origin",
  "source",
  "line",
  "column",
  "stack",
  "app_version",
  "build_medium",
  "startup_diagnostics",
];

export function storeErrorReport(database: Database, post: Record<string, string>, now: number): void {
  const report = Object.fromEntries(FIELDS.filter((field) => post[field]).map((field) => [field, post[field]]));
  database.transaction(() => {
    const { id } = database.run(
      "INSERT INTO client_error (received, report) VALUES (?, ?)",
      now,
      JSON.stringify(report),
    );
    database.run("DELETE FROM client_error WHERE id <= ?", id - MAX_REPORTS);
  });
}

/** The last hundred reports, newest first */
export function listErrorReports(database: Database): ErrorReport[] {
  return database
    .all<{ received: number; report: string }>("SELECT received, report FROM client_error ORDER BY id DESC LIMIT 100")
    .map(({ received, report }) => ({ received, ...(JSON.parse(report) as Partial<ClientErrorPost>) }));
}
