/**
 * The manager page, at an account's hash and at the address of a public collection. `index` starts its parts in the order in
 * which they need each other; the account's lists come when the server has answered.
 */
import "../../bookmarks/bookmarks-namespace.ts";
import { installDesktopShell } from "../../desktop/index.ts";
import { definePanelStrip } from "../../lists/strip/index.ts";
import { beginVisit, bootstrapManagerPage, installListController, neighbours } from "../../manager/index.ts";
import { bumpRequestGeneration } from "../../server/requests/request-guard.ts";
import { installRequestRunner } from "../../server/requests/request-runner.ts";
import { AppState } from "../../server/state/app-state.ts";
import { installSyncEngine } from "../../server/sync/index.ts";

/** The route's action. */
export function index(): void {
  // What earlier screens have asked for is no longer wanted.
  bumpRequestGeneration();
  installDesktopShell();
  definePanelStrip();
  const visit = beginVisit();
  installRequestRunner();
  installSyncEngine();
  neighbours.installKeyboardNavigation(visit);
  installListController(visit);
  bootstrapManagerPage(visit);
  neighbours.installShareBox(visit);
  AppState.bookmarks.startNamespaces!();
}
