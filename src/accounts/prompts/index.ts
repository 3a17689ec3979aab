/** Occasional questions and news. Each dialog is loaded when it is needed. */
import type { LoadAnswer, NewFeature } from "../../../shared/protocol/index.ts";
import type { RecommenderOptions, RecommenderResult } from "./extension-recommender.ts";
import { isFeedbackPromptDue } from "./feedback-schedule.ts";

export type { ExtensionBrowser } from "./extension-recommender.ts";
export { offerStartingChoices } from "./offer-starting-choices.ts";
export { promptHooks } from "./prompt-hooks.ts";

/** Prompts shown when an account opens. Each resolves when its dialog has closed. */
export const prompts = {
  isFeedbackDue: (onboard: Record<string, unknown>) => isFeedbackPromptDue(onboard),
  async askForFeedback(answer: LoadAnswer): Promise<void> {
    const { FeedbackCollector } = await import("./feedback-collector.ts");
    await FeedbackCollector.open(answer);
    await FeedbackCollector.waitForClose();
  },
  async showNewFeatures(features: readonly NewFeature[]): Promise<void> {
    const { showNewFeatures } = await import("./new-features.ts");
    await showNewFeatures(features);
  },
};

/** Recommends the browser extension. */
export async function recommendExtension(options: RecommenderOptions): Promise<RecommenderResult> {
  const { ExtensionRecommender } = await import("./extension-recommender.ts");
  await ExtensionRecommender.open(options);
  return ExtensionRecommender.waitForClose();
}
