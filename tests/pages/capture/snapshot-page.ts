/** The page for snapshots, where the application has it. */
import "../../../src/pages/snapshot-page.ts";
