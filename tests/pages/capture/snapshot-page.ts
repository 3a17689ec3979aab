/** The page for snapshots, at the same path as in the application. */
import "../../../src/pages/snapshot-page.ts";
