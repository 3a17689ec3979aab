/** Starts the features of a visit, and tells them when the lists are there. */
import { reportCaughtError } from "../core/error-reports/index.ts";
import { codeOf, REQUEST_CANCELED } from "../core/errors/index.ts";
import { type Feature, startLongTask } from "../server/state/index.ts";

let running: readonly Feature[] = [];

/** Runs a step of a feature. Errors are reported and don't affect other features. */
async function run({ name }: Feature, step: () => unknown): Promise<void> {
  try {
    await step();
  } catch (error) {
    if (codeOf(error) === REQUEST_CANCELED) return;
    console.error(`The page continues without its ${name}.`, error);
    reportCaughtError(error);
  }
}

/** Starts features in their order, before the account is loaded. They don't wait for each other. */
export function startFeatures(features: readonly Feature[], visit: AbortSignal): void {
  running = features;
  for (const feature of features) void run(feature, () => feature.start?.(visit));
}

/** Tells all features, one after the other, that the lists are there. Stops if the visit ends. */
export async function notifyFeaturesReady(visit: AbortSignal): Promise<void> {
  const endTurn = startLongTask();
  for (const feature of running) {
    if (visit.aborted) return;
    await run(feature, () => feature.ready?.(visit));
    await endTurn();
  }
}
