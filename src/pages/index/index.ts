/** The manager page, for accounts and public collections */
import { beginVisit, features, startFeatures } from "../../manager/index.ts";
import { bumpRequestGeneration } from "../../server/requests/index.ts";

/** The route's action */
export function index(): void {
  // Requests of earlier screens are no longer needed.
  bumpRequestGeneration();
  startFeatures(features, beginVisit());
}
