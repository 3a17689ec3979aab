/** The manager page, at an account's hash and at the address of a public collection. */
import { beginVisit, features, startFeatures } from "../../manager/index.ts";
import { bumpRequestGeneration } from "../../server/requests/index.ts";

/** The route's action. */
export function index(): void {
  // What earlier screens have asked for is no longer wanted.
  bumpRequestGeneration();
  startFeatures(features, beginVisit());
}
